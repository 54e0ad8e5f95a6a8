// Printing on Windows: raw jobs that bypass the driver, and PDFs printed through it.
import { randomUUID } from 'node:crypto';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { tempDir } from './app';
import { NO_PRINTER, type Printer, type PrintJob } from './print-job';
import { run } from './run';
import { PRINT_PDF_PS, PRINTERS_PS, RAW_PRINT_PS } from './spooler-scripts';

const powershell = (script: string, env: Record<string, string> = {}): Promise<string> =>
  run(
    'powershell.exe',
    ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-Command', script],
    { env },
  ).then((output) => output.trim());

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
    powershell(RAW_PRINT_PS, { PELLUVO_PRINTER: printer, PELLUVO_RAW_FILE: file }),
  );
  if (result === 'ok') return;
  if (result.startsWith('open')) throw new Error(unknownPrinter(printer));
  throw new Error(`The printer did not take the receipt (${result}).`);
}

export async function printPdf(pdf: Buffer, job: PrintJob): Promise<void> {
  const result = await withJobFile('.pdf', pdf, (file) =>
    powershell(PRINT_PDF_PS, {
      PELLUVO_PRINTER: job.printer ?? '',
      PELLUVO_PDF_FILE: file,
      PELLUVO_COPIES: String(job.copies),
      PELLUVO_ASK: job.showDialog ? '1' : '',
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

const DEVICE_KEY = 'HKCU\\Software\\Microsoft\\Windows NT\\CurrentVersion\\Windows';

export async function defaultPrinterName(): Promise<string | null> {
  const output = await run('reg.exe', ['query', DEVICE_KEY, '/v', 'Device'], {
    timeoutMs: 10_000,
  }).catch(() => ''); // The value doesn't exist if there is no default printer.
  const device = /^[ \t]*Device[ \t]+REG_SZ[ \t]+(.*)$/m.exec(output)?.[1] ?? '';
  return device.split(',')[0]?.trim() || null;
}
