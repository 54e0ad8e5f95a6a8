// Decides what to tell a manager about products that are low on stock or near their expiry.
import type { StockAlerts } from '@shared/routes/catalog';
import { plural } from '@shared/words';
import { num } from '../../../lib/format';
import type { Notice } from './notice';

type Low = StockAlerts['lowStock'][number];
type Expiring = StockAlerts['expiring'][number];

const MAX_NAMES = 4;

function listOf(names: readonly string[], max = MAX_NAMES): string {
  const shown = names.slice(0, max).join(', ');
  return names.length > max ? `${shown} and ${names.length - max} more` : shown;
}

function lowNotice(products: readonly Low[], isFirstCheck: boolean): Notice {
  const names = products.map(({ name }) => name);
  const left = products.map(
    ({ name, stockQty, unit }) => `${name} (${num(stockQty)} ${unit} left)`,
  );
  return {
    kind: 'warn',
    title: isFirstCheck
      ? `${plural(products.length, 'product is', 'products are')} low on stock.`
      : `Low on stock: ${listOf(names, 1)}.`,
    detail: `${listOf(left)}. See Stock → Needs reorder.`,
  };
}

function expiryOf({ name, daysLeft, expiryDate }: Expiring): string {
  if (daysLeft < 0) return `${name} (expired ${expiryDate})`;
  return daysLeft === 0 ? `${name} (today)` : `${name} (in ${plural(daysLeft, 'day')})`;
}

function expiryNotice(products: readonly Expiring[]): Notice {
  const expired = products.filter(({ daysLeft }) => daysLeft < 0).length;
  const soon = products.length - expired;
  const alsoSoon = soon > 0 ? `, ${soon} expire soon` : '';
  return {
    kind: 'warn',
    title:
      expired > 0
        ? `${plural(expired, 'product has', 'products have')} expired${alsoSoon}.`
        : `${plural(soon, 'product expires', 'products expire')} soon.`,
    detail: listOf(products.map(expiryOf)),
  };
}

const lowKey = ({ id }: Low) => `low:${id}`;
const expiryKey = ({ id, daysLeft }: Expiring) => `exp:${id}:${daysLeft < 0 ? 'past' : 'soon'}`;

/** Returns a function that announces the alerts that the previous check didn't have. */
export function watchStock() {
  let seen: Set<string> | null = null;
  return ({ lowStock, expiring }: StockAlerts): Notice[] => {
    const newlyLow = lowStock.filter((product) => !seen?.has(lowKey(product)));
    const newlyExpiring = expiring.filter((product) => !seen?.has(expiryKey(product)));
    const notices: Notice[] = [];
    if (newlyLow.length > 0) notices.push(lowNotice(newlyLow, seen === null));
    if (newlyExpiring.length > 0) notices.push(expiryNotice(newlyExpiring));
    seen = new Set([...lowStock.map(lowKey), ...expiring.map(expiryKey)]);
    return notices;
  };
}
