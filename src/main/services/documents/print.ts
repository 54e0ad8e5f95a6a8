// Sends a finished page to paper: past the driver on a Windows receipt printer, through it anywhere else.
import { normalizeTemplate } from '@shared/receipt/template';
import type { PayloadOf } from '@shared/routes';
import type { PrinterInfo, PrintOptions, PrintResult } from '@shared/routes/print';
import {
  defaultPrinterName,
  listPrinters as installedPrinters,
  NO_PRINTER,
  printPdf,
  takesRawJobs,
} from '../../platform/printers';
import { audit } from '../core/audit';
import { pinBusiness } from '../core/pin-business';
import { getSetting } from '../core/settings';
import { requireHead } from '../sales/orders';
import { previewHtml, receiptHtml } from './bill';
import { designOf, getTemplate } from './design';
import { asFileName, isRoll, type Paper, paperOf, saveToDownloads, toPdf } from './pdf';
import { printDirect } from './raster';

interface PrintJob extends Paper {
  deviceName?: string | null;
  copies?: number;
  silent?: boolean;
}

const MOST_COPIES = 3;

const copiesOf = (wanted: unknown): number =>
  Math.min(MOST_COPIES, Math.max(1, Math.trunc(Number(wanted)) || 1));

const outcome = (print: Promise<void>): Promise<PrintResult> =>
  print.then(
    () => ({ ok: true }),
    ({ message }: Error) => ({ ok: false, error: message }),
  );

async function printOnRoll(html: string, job: PrintJob, chosen: string | null): Promise<void> {
  const printer = chosen ?? (await defaultPrinterName());
  if (!printer) throw new Error(NO_PRINTER);
  await printDirect(html, { printer, widthMm: job.widthMm, copies: job.copies ?? 1 });
}

/** `printed` runs once the job is out of hand: after any try through the driver, but only a good one past it. */
export async function printHtml(
  html: string,
  job: PrintJob,
  printed: () => void = () => {},
): Promise<PrintResult> {
  const printer = job.deviceName || getSetting('receiptPrinter') || null;
  if (takesRawJobs() && isRoll(job.paper) && getSetting('printMode') !== 'driver') {
    const result = await outcome(printOnRoll(html, job, printer));
    if (result.ok) printed();
    return result;
  }
  const { pdf, size } = await toPdf(html, job);
  const { copies = 1, silent = true } = job;
  const result = await outcome(printPdf(pdf, { printer, copies, paper: size, ask: !silent }));
  printed();
  return result;
}

export async function printReceipt(
  orderId: string,
  options: PrintOptions,
  userId: string | null,
): Promise<PrintResult> {
  const { copy = 'customer', deviceName, silent } = options;
  const design = designOf(options.template);
  const copies = copy === 'kitchen' ? 1 : copiesOf(design.copies);
  const job = { ...paperOf(design), copies, deviceName, silent };
  const business = pinBusiness();
  return printHtml(receiptHtml(orderId, options), job, () => {
    // Another business may have been opened while the printer was at work.
    if (business.isOpen()) audit(userId, 'receipt.printed', 'order', orderId, { copy, copies });
  });
}

/** The bill as a PDF, for a file or an e-mail. */
export async function receiptPdfBuffer(
  orderId: string,
  options: PrintOptions = {},
): Promise<Buffer> {
  const paper = paperOf(designOf(options.template));
  return (await toPdf(receiptHtml(orderId, options), paper)).pdf;
}

export async function receiptPdf(orderId: string, options: PrintOptions = {}): Promise<string> {
  const { orderNo } = requireHead(orderId);
  const pdf = await receiptPdfBuffer(orderId, options);
  return saveToDownloads(`receipt-${asFileName(orderNo)}.pdf`, pdf);
}

/** Prints a design that need not be saved, on a real sale or on a made-up one. */
export async function printTestBill(
  { orderId, template, deviceName }: PayloadOf<'print:testBill'>,
  userId: string,
): Promise<PrintResult> {
  const design = normalizeTemplate(template);
  const html = orderId ? receiptHtml(orderId, { template: design }) : previewHtml(design);
  const business = pinBusiness();
  const result = await printHtml(html, { ...paperOf(design), deviceName });
  if (business.isOpen()) {
    audit(userId, 'receipt.test_printed', 'settings', null, { ok: result.ok });
  }
  return result;
}

export async function listPrinters(): Promise<PrinterInfo[]> {
  const [printers, preferred] = await Promise.all([installedPrinters(), defaultPrinterName()]);
  return printers.map((printer) => ({ ...printer, isDefault: printer.name === preferred }));
}

/** Lays out a bill that nobody prints: the day's first one then comes as fast as the others. */
export async function preparePrinting(): Promise<void> {
  try {
    const design = getTemplate();
    await toPdf(previewHtml(design), paperOf(design));
  } catch {
    // It fails again at the first print, and there somebody is told.
  }
}
