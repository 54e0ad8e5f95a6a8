// Reads numbers and dates from the text of spreadsheet cells.
import { dayString } from '@shared/days';
import { cleanExpiry } from '@shared/expiry';

/** "12,50" and "1.299,5", but not "1,299", where the comma groups thousands. */
function hasDecimalComma(digits: string): boolean {
  const [, whole, fraction] = /^-?([\d.]*),(\d+)$/.exec(digits) ?? [];
  if (whole === undefined || fraction === undefined) return false;
  return fraction.length !== 3 || !/^[1-9]\d{0,2}$/.test(whole);
}

/** Ignores currency symbols, units and grouping. Text without any digit, like "n/a", reads as 0. */
export function num(cell: string | undefined, fallback = 0): number {
  if (!cell) return fallback;
  const digits = cell
    // The dot of "Rs. 45" is no decimal point, and the dash of "45/-" no sign.
    .replace(/\p{L}\./gu, '')
    .replace('−', '-')
    .replace(/[^\d.,-]/g, '')
    .replace(/(?<=\d)[.,-]+$/, '');
  const isDotGrouped = /^-?\d{1,3}(\.\d{3}){2,}$/.test(digits);
  const value = Number(
    hasDecimalComma(digits) || isDotGrouped
      ? digits.replaceAll('.', '').replace(',', '.')
      : digits.replaceAll(',', ''),
  );
  return Number.isFinite(value) ? value : fallback;
}

const DAY_FIRST = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{2,4})(?:\s+\d{1,2}:.*)?$/;

/** Returns the cell's day as "YYYY-MM-DD", or null. Numeric dates are read day first. */
export function sheetDate(cell: string): string | null {
  if (/^\d{4}-\d\d-\d\d/.test(cell)) return cleanExpiry(cell);
  const [, day, month, year] = DAY_FIRST.exec(cell) ?? [];
  if (day && month && year) {
    const fullYear = year.length === 2 ? `20${year}` : year;
    return cleanExpiry(`${fullYear}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`);
  }
  const parsed = cleanExpiry(dayString(Date.parse(cell)));
  // `Date.parse` puts text without a year, like "03/27" or "Lot 5", into 2001.
  return parsed?.startsWith('2001') && !cell.includes('2001') ? null : parsed;
}
