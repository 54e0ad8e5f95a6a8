// Entry point of the process that reads a spreadsheet. Its arguments are those of `parseSheet`.
// In a checkout, Node runs this source without a loader, so all of its imports name whole files.
import { parseSheet } from './parse.ts';
import type { ReadOutcome } from './sheet.ts';

const [path = '', sheetName = '', maxRows] = process.argv.slice(2);
const outcome = await parseSheet(path, sheetName, Number(maxRows)).then(
  (sheet): ReadOutcome => ({ sheet }),
  (error: Error): ReadOutcome => ({ error: error.message }),
);
process.stdout.write(JSON.stringify(outcome));
