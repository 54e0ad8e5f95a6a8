// What a cashier presses instead of typing: the exact amount, and the notes it is likely paid with.
import { r2 } from '../../../../shared/money';

const NOTES = [5, 10, 20, 50, 100];
const MOST = 4;

export function quickAmounts(payable: number): number[] {
  const exact = r2(payable);
  const rounded = NOTES.map((note) => Math.ceil(exact / note) * note);
  return [...new Set([exact, ...rounded])].sort((a, b) => a - b).slice(0, MOST);
}

/** No hand types eight digits in this time; a barcode scanner does. */
const SCAN_MS = 500;
const SCAN_DIGITS = 8;

/** Tells a code that was scanned into the pad from an amount. */
export function scanWatch() {
  const presses: number[] = [];
  return {
    press(at: number) {
      presses.push(at);
      presses.splice(0, presses.length - SCAN_DIGITS);
    },
    isScan(text: string): boolean {
      const [first = 0] = presses;
      const last = presses.at(-1) ?? 0;
      return /^\d{8,}$/.test(text) && presses.length === SCAN_DIGITS && last - first < SCAN_MS;
    },
  };
}
