// What the till's process and the one that reads spreadsheets exchange.

/** A number only where a workbook stores one, so its decimal point can't be taken for grouping. */
export type CellValue = string | number;

export interface Sheet {
  sheetNames: string[];
  /** Unique and never empty. */
  headers: string[];
  /** The rows below the header. Blank rows between others are kept, so row numbers stay true. */
  rows: CellValue[][];
  /** Counts the rows that were left out too. */
  totalRows: number;
  /** The number that a spreadsheet program shows for `rows[0]`. */
  firstRowNumber: number;
  /** Spreadsheet programs separate with semicolons where the comma is the decimal sign. */
  hasSemicolons: boolean;
}

export type ReadOutcome = { sheet: Sheet } | { error: string };

/** Spreadsheet programs keep 15 digits of a number and replace the others with zeros. */
export const FIRST_INEXACT_CODE = 1e15;

/** Stands in for the result of a formula that no spreadsheet program has calculated yet. */
export const NO_RESULT = '#NO RESULT';

export const TOO_LARGE =
  'That file is too large to read. Save only the rows and columns you need as a new file.';
