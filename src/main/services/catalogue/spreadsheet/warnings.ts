// Collects the products of an import that the shop should look at, though their rows have no error.
import type { ImportResult, ImportWarnings } from '@shared/routes/import';
import { getSetting } from '../../core/settings';
import type { StoredProduct } from './import-row';
import type { Row } from './row';

export function addWarning(result: ImportResult, reason: keyof ImportWarnings, text: string): void {
  result.warnings ??= {};
  result.warnings[reason] ??= [];
  result.warnings[reason].push(text);
}

/** `stored` is the product as it was before the import, or null for a new one. */
export function checkRow(
  result: ImportResult,
  row: Row,
  stored: StoredProduct | null,
  isExport: boolean,
): void {
  const { name, price, stockQty } = row;
  // A till's export has 0 for all goods at the shop's rate.
  const hadShopRate = stored ? stored.taxRate === 0 : isExport;
  if (row.isUntaxed && !hadShopRate && getSetting('taxRate') > 0) {
    addWarning(result, 'untaxed', name);
  }
  if (!stored) {
    if (!price) addWarning(result, 'unpriced', name);
    return;
  }
  if (stored.name.toLowerCase() !== name.toLowerCase()) {
    addWarning(result, 'renamed', `${stored.name} → ${name}`);
  }
  const hasNewStock = stockQty !== undefined && stockQty !== stored.stockQty;
  if (hasNewStock && !stored.isCounted) addWarning(result, 'uncounted', name);
}
