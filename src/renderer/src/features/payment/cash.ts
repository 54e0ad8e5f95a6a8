// What a cashier presses instead of typing: the exact amount, and the notes it is likely paid with.
import { r2 } from '@shared/money';

const NOTES = [5, 10, 20, 50, 100];
const MOST = 4;

export function quickAmounts(payable: number): number[] {
  const exact = r2(payable);
  const rounded = NOTES.map((note) => Math.ceil(exact / note) * note);
  return [...new Set([exact, ...rounded])].sort((a, b) => a - b).slice(0, MOST);
}

/**
 * A code that was scanned into the pad and sent off by the scanner's Enter: at least eight digits,
 * and more than any banknote is worth against the bill. Speed tells nothing on a busy computer.
 */
export const isScan = (text: string, payable: number): boolean =>
  /^\d{8,}$/.test(text) && Number(text) > payable * 1000;
