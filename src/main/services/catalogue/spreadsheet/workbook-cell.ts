// Converts a workbook's cells to the text and numbers that its user sees.
import { type CellObject, SSF } from '@e965/xlsx';
import { type CellValue, FIRST_INEXACT_CODE, NO_RESULT } from './sheet.ts';

/** Drops floating-point noise: a spreadsheet keeps 15 significant digits. */
const exact = (value: number): number => Number(value.toPrecision(15));

/** A price shown as 13.49 is imported as that, even if its formula gives 13.4865. */
function shownNumber(value: number, shown = ''): number {
  const figure = /\d[\d,]*(?:\.\d+)?/.exec(shown)?.[0].replaceAll(',', '');
  const isRounded = Math.abs(Number(figure) - Math.abs(value)) <= 0.5;
  // Other formats show something else: 12500 as "12.5k", or 0 as "-".
  return isRounded ? Math.sign(value) * Number(figure) : exact(value);
}

export function cellValue(cell: CellObject | undefined, date1904: boolean): CellValue {
  if (!cell) return '';
  if (cell.t === 'z' || cell.v === undefined) return cell.f === undefined ? '' : NO_RESULT;
  // The library misreads a text format that names a language, and shows "00417" as "$00417".
  if (cell.t === 's') return String(cell.v);
  if (typeof cell.v !== 'number' || cell.t === 'e') return String(cell.w ?? cell.v);
  const format = String(cell.z ?? 'General');
  // Without literal text, and without colours and currencies such as [$SEK].
  const pattern = format.replace(/"[^"]*"|\\.|\[[^\]]*\]/g, '');
  if (pattern.includes('%')) return exact(cell.v * 100);
  const date = SSF.is_date(format) && SSF.parse_date_code(cell.v, { date1904 });
  if (date) {
    const shown = /d/i.test(pattern) ? [date.y, date.m, date.d] : [date.y, date.m];
    return shown.map((part) => String(part).padStart(2, '0')).join('-');
  }
  // Codes are padded with zeros, as in "00042".
  if (/^[^.]*00/.test(pattern) && cell.v < FIRST_INEXACT_CODE) return cell.w ?? exact(cell.v);
  // The displayed text would turn a barcode into 8.90123E+12, and 1.5 into "1 1/2".
  if (/General|@|E|\//.test(pattern)) return exact(cell.v);
  return shownNumber(cell.v, cell.w);
}
