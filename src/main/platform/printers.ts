// Lists printers and prints, through the Windows spooler or CUPS depending on the platform.
import * as cups from './cups';
import type { Printer, PrintJob } from './print-job';
import * as spooler from './spooler';

export { NO_PRINTER } from './print-job';

const isWindows = (): boolean => process.platform === 'win32';

/** Whether ESC/POS commands can be sent to a printer directly, bypassing its driver. */
export const supportsRawPrinting = isWindows;

export const listPrinters = (): Promise<Printer[]> =>
  isWindows() ? spooler.listPrinters() : cups.listPrinters();

/** The Windows default printer. Null on other platforms, where `printPdf` asks CUPS for it. */
export const defaultPrinterName = async (): Promise<string | null> =>
  isWindows() ? spooler.defaultPrinterName() : null;

/** Prints a PDF without adding margins. Rejects with a message that can be shown to the user. */
export const printPdf = (pdf: Buffer, job: PrintJob): Promise<void> =>
  isWindows() ? spooler.printPdf(pdf, job) : cups.printPdf(pdf, job);

/** Sends bytes to the printer unmodified. */
export async function sendRaw(printer: string, bytes: Uint8Array): Promise<void> {
  if (!isWindows()) throw new Error('Direct printing is for Windows.');
  await spooler.sendRaw(printer, bytes);
}
