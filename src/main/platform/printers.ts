// The computer's printers, whatever the operating system calls its print service.
import * as cups from './cups';
import type { Printer, PrintJob } from './print-job';
import * as spooler from './spooler';

export { NO_PRINTER } from './print-job';

const onWindows = (): boolean => process.platform === 'win32';

/** Whether a receipt printer can be sent its own commands, past its driver. */
export const takesRawJobs = onWindows;

export const listPrinters = (): Promise<Printer[]> =>
  onWindows() ? spooler.listPrinters() : cups.listPrinters();

/** The Windows default printer; null anywhere else, where the print service knows its own. */
export const defaultPrinterName = async (): Promise<string | null> =>
  onWindows() ? spooler.defaultPrinterName() : null;

/** Prints a PDF as it is, without margins of its own. A refusal is a sentence for the person at the till. */
export const printPdf = (pdf: Buffer, job: PrintJob): Promise<void> =>
  onWindows() ? spooler.printPdf(pdf, job) : cups.printPdf(pdf, job);

/** Hands bytes to the printer as they are. */
export async function sendRaw(printer: string, bytes: Uint8Array): Promise<void> {
  if (!onWindows()) throw new Error('Direct printing is for Windows.');
  await spooler.sendRaw(printer, bytes);
}
