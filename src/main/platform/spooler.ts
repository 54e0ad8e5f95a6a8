// Printing on Windows: raw jobs that bypass the driver, and PDFs printed through it.
import { randomUUID } from 'node:crypto';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { tempDir } from './app';
import { NO_PRINTER, type Printer, type PrintJob } from './print-job';
import { type RunOptions, run } from './run';
import {
  DEFAULT_PRINTER_PS,
  PRINT_PDF_PS,
  PRINTERS_PS,
  RAW_PRINT_PS,
  VIRTUAL_PRINTER,
} from './spooler-scripts';

const POWERSHELL_FLAGS = [
  '-NoProfile',
  '-NonInteractive',
  '-ExecutionPolicy',
  'Bypass',
  '-Command',
];

function userMessage({ message, cause }: Error): string {
  const failure = cause as (NodeJS.ErrnoException & { killed?: boolean }) | undefined;
  if (failure?.killed) return 'Windows did not answer in time: check the printer and print again.';
  // Without error output the message is Node's own, which quotes the command line.
  if (/^(Command failed|spawn)\b/.test(message)) {
    return 'Windows PowerShell, which the till prints with, could not be run.';
  }
  const [firstSentence = ''] = message.split(/[\r\n]|\. /);
  return `Windows could not print: ${firstSentence.replace(/[.:\s]+$/, '')}.`;
}

/** Resolves with the script's trimmed output, or rejects with one sentence for the user. */
async function powershell(script: string, options?: RunOptions): Promise<string> {
  try {
    return (await run('powershell.exe', [...POWERSHELL_FLAGS, script], options)).trim();
  } catch (error) {
    throw new Error(userMessage(error as Error), { cause: error });
  }
}

/** Writes the bytes to a temporary file, which is deleted when `work` settles. */
async function withJobFile<T>(
  extension: string,
  bytes: Uint8Array,
  work: (file: string) => Promise<T>,
): Promise<T> {
  const folder = join(tempDir(), 'orvane-print');
  await mkdir(folder, { recursive: true });
  const file = join(folder, `${randomUUID()}${extension}`);
  try {
    await writeFile(file, bytes);
    return await work(file);
  } finally {
    await rm(file, { force: true }).catch(() => {
      // A virus scanner may still have it open. `rm` only retries when `recursive` is set.
      rm(file, { force: true, recursive: true, maxRetries: 5, retryDelay: 500 }).catch(() => {});
    });
  }
}

const unknownPrinter = (name: string): string => `Windows cannot find the printer "${name}".`;

export async function sendRaw(printer: string, bytes: Uint8Array): Promise<void> {
  const result = await withJobFile('.bin', bytes, (file) =>
    powershell(RAW_PRINT_PS, { env: { PELLUVO_PRINTER: printer, PELLUVO_RAW_FILE: file } }),
  );
  if (result === 'ok') return;
  if (result.startsWith('open')) throw new Error(unknownPrinter(printer));
  throw new Error(`The printer did not take the receipt (${result}).`);
}

export async function printPdf(pdf: Buffer, job: PrintJob): Promise<void> {
  const result = await withJobFile('.pdf', pdf, (file) =>
    powershell(PRINT_PDF_PS, {
      env: {
        PELLUVO_PRINTER: job.printer ?? '',
        PELLUVO_PDF_FILE: file,
        PELLUVO_COPIES: String(job.copies),
        PELLUVO_ASK: job.showDialog ? '1' : '',
        PELLUVO_FIT: job.fitToPrintable ? '1' : '',
      },
    }),
  );
  if (result === 'ok') return;
  if (result === 'cancelled') throw new Error('Printing was cancelled.');
  throw new Error(job.printer ? unknownPrinter(job.printer) : NO_PRINTER);
}

export async function listPrinters(): Promise<Printer[]> {
  const names = (await powershell(PRINTERS_PS)).split(/\r?\n/).filter(Boolean);
  return names.map((name) => ({ name, displayName: name }));
}

/**
 * Null if it can't be read, or is a virtual one: every sale would open a save dialog. Not through
 * reg.exe, which garbles non-ASCII names.
 */
export async function defaultPrinterName(): Promise<string | null> {
  const device = await powershell(DEFAULT_PRINTER_PS).catch(() => '');
  const name = device.split(',')[0]?.trim() ?? '';
  return name && !new RegExp(VIRTUAL_PRINTER, 'i').test(name) ? name : null;
}
