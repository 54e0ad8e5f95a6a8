// Reads one sheet of a workbook or a delimited text file as rows of text.
import { readFile, stat } from 'node:fs/promises';
import { extname } from 'node:path';
import type { CellObject, WorkBook } from '@e965/xlsx';
import { twoDigits } from '@shared/numbers';
import { messageOf } from '@shared/values';
import { isIntactZip } from './zip';

type Library = typeof import('@e965/xlsx');

export interface Sheet {
  sheetNames: string[];
  /** Unique and never empty. */
  headers: string[];
  /** The rows below the header. Blank rows between others are kept, so row numbers stay true. */
  rows: string[][];
  /** The number that a spreadsheet program shows for `rows[0]`. */
  firstRowNumber: number;
}

const UNREADABLE = 'That file is damaged or is not a spreadsheet.';
const TEXT_EXTENSIONS = ['.csv', '.tsv', '.txt'];
const DELIMITERS = [',', '\t', ';', '|'];
const MAX_COLUMNS = 1000;
const ZIP_SIGNATURE = '504b0304';
const XLS_SIGNATURE = 'd0cf11e0';
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what marks a binary file.
const BINARY = /[\x00-\x08\x0e-\x19]/;

/** Excel writes "Unicode text" as UTF-16, and plain CSV in the Windows code page. */
function decode(bytes: Buffer): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1252').decode(bytes);
  }
}

/** The library guesses from all lines, so decimal commas make it split a semicolon file wrongly. */
function withDelimiterLine(text: string): string {
  if (/^sep=.\r?\n/.test(text)) return text;
  const header = (/\S.*/.exec(text)?.[0] ?? '').replace(/"[^"]*"/g, '');
  const count = (delimiter: string) => header.split(delimiter).length;
  const [delimiter] = DELIMITERS.toSorted((a, b) => count(b) - count(a));
  return `sep=${delimiter}\n${text}`;
}

/** The library would read all later rows into the cell whose quote is never closed. */
function hasUnclosedQuote(text: string, delimiter: string): boolean {
  for (let at = text.indexOf('"'); at >= 0; at = text.indexOf('"', at + 1)) {
    // A quote inside a cell is ordinary text, as in 12" pipe.
    if (![delimiter, '\n', '\r'].includes(text.charAt(at - 1))) continue;
    at = text.indexOf('"', at + 1);
    while (at >= 0 && text[at + 1] === '"') at = text.indexOf('"', at + 2);
    if (at < 0) return true;
  }
  return false;
}

/** Checks the file's kind first, because the library takes any bytes for a sheet of text. */
function readWorkbook({ read }: Library, bytes: Buffer, extension: string): WorkBook {
  const signature = bytes.toString('hex', 0, 4);
  if (signature === XLS_SIGNATURE || (signature === ZIP_SIGNATURE && isIntactZip(bytes))) {
    return read(bytes, { dense: true, cellNF: true, cellHTML: false, cellFormula: false });
  }
  const text = decode(bytes);
  if (BINARY.test(text)) throw new Error(UNREADABLE);
  const options = { type: 'string', dense: true, raw: true } as const;
  if (TEXT_EXTENSIONS.includes(extension)) {
    const delimited = withDelimiterLine(text);
    if (hasUnclosedQuote(delimited, delimited.charAt('sep='.length))) throw new Error(UNREADABLE);
    return read(delimited, options);
  }
  // Many accounting programs export an HTML or XML table under the name ".xls".
  if (/^\s*</.test(text) && /<table/i.test(text)) return read(text.trimStart(), options);
  throw new Error(UNREADABLE);
}

/** Drops floating-point noise: a spreadsheet keeps 15 significant digits. */
const digits = (value: number): string => String(Number(value.toPrecision(15)));

function cellText({ SSF }: Library, cell: CellObject | undefined, date1904: boolean): string {
  if (!cell || cell.t === 'e') return '';
  if (typeof cell.v !== 'number') return String(cell.w ?? cell.v ?? '');
  const format = String(cell.z ?? 'General');
  // The displayed text would turn a barcode into 8.90123E+12 and 8.875% into 8.88%.
  if (format === 'General' || format === '@') return digits(cell.v);
  if (format.replace(/"[^"]*"|\\./g, '').includes('%')) return digits(cell.v * 100);
  const date = SSF.is_date(format) && SSF.parse_date_code(cell.v, { date1904 });
  if (date) return [date.y, date.m, date.d].map(twoDigits).join('-');
  return cell.w ?? digits(cell.v);
}

function uniqueHeaders(cells: string[], width: number): string[] {
  const headers = new Set<string>();
  for (let column = 0; column < width; column++) {
    const name = cells[column]?.trim() || `Column ${column + 1}`;
    let header = name;
    for (let copy = 2; headers.has(header); copy++) header = `${name} (${copy})`;
    headers.add(header);
  }
  return [...headers];
}

const hasText = (cell: string): boolean => cell.trim() !== '';

export async function readSheet(path: string, sheetName?: string | null): Promise<Sheet> {
  const file = await stat(path).catch(() => null);
  if (!file?.isFile()) throw new Error('That file could not be found.');
  const bytes = await readFile(path).catch((cause) => {
    throw new Error('That file could not be opened. Close it in other programs first.', { cause });
  });
  // Loaded on first use, because it is large and most days nobody imports anything.
  const library = await import('@e965/xlsx');
  let workbook: WorkBook;
  try {
    workbook = readWorkbook(library, bytes, extname(path).toLowerCase());
  } catch (cause) {
    const isLocked = /password|encrypt/i.test(messageOf(cause));
    const message = isLocked ? 'That file has a password. Save a copy without one.' : UNREADABLE;
    throw new Error(message, { cause });
  }

  const sheetNames = workbook.SheetNames;
  const name = sheetName || sheetNames[0] || '';
  const sheet = sheetNames.includes(name) ? workbook.Sheets[name] : undefined;
  if (!sheet) throw new Error('That sheet is empty or could not be read.');

  const date1904 = Boolean(workbook.Workbook?.WBProps?.date1904);
  const cells: (CellObject[] | undefined)[] = sheet['!data'] ?? [];
  const lines = Array.from(cells, (row) =>
    Array.from(row ?? [], (cell) => cellText(library, cell, date1904)),
  );
  const first = lines.findIndex((line) => line.some(hasText));
  const last = lines.findLastIndex((line) => line.some(hasText));
  const width = lines.reduce((most, line) => Math.max(most, line.findLastIndex(hasText) + 1), 0);
  // An xls file has no checksums; damage shows as stray cells far to the right.
  if (width > MAX_COLUMNS) throw new Error(UNREADABLE);
  return {
    sheetNames,
    headers: uniqueHeaders(lines[first] ?? [], width),
    rows: lines.slice(first + 1, last + 1),
    firstRowNumber: first + 2,
  };
}
