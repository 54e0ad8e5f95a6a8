// Quick cash buttons: the exact amount, and the banknotes it is likely to be paid with.
import { r2 } from '@shared/money';

const BANKNOTES = [5, 10, 20, 50, 100];
const MAX_QUICK_AMOUNTS = 4;

export function quickAmounts(payable: number): number[] {
  const exact = r2(payable);
  const rounded = BANKNOTES.map((note) => Math.ceil(exact / note) * note);
  return [...new Set([exact, ...rounded])].sort((a, b) => a - b).slice(0, MAX_QUICK_AMOUNTS);
}

/**
 * Catches a barcode that arrived too slowly to be recognised as a scan: eight or more digits, and
 * far more than the bill.
 */
export const looksLikeBarcode = (text: string, payable: number): boolean =>
  /^\d{8,}$/.test(text) && Number(text) > payable * 1000;
