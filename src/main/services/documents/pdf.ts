// Finished pages as PDFs, each on paper of the right size.
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { MM_PER_INCH, type PaperSize, PX_PER_MM, SHEETS } from '@shared/paper';
import { paperWidthMm, type ReceiptTemplate } from '@shared/receipt/template';
import { downloadsDir } from '../../platform/app';
import { type HiddenPage, withHiddenPage } from '../../platform/pages';

export interface Paper {
  /** As a bill design names it. */
  paper: string;
  widthMm: number;
}

export const paperOf = (design: ReceiptTemplate): Paper => ({
  paper: design.paper,
  widthMm: paperWidthMm(design),
});

export interface PdfDocument {
  pdf: Buffer;
  /** Of its pages. */
  size: PaperSize;
}

/** Printers feed and cut nothing shorter. */
const SHORTEST_MM = 3 * MM_PER_INCH;
const ROOM_MM = 0.1 * MM_PER_INCH;

export const isRoll = (paper: string): boolean => paper === 'thermal58' || paper === 'thermal80';

/** How long a page's content is, in CSS pixels. The document's scroll height would be that of the view, if longer. */
export const contentHeight = (page: HiddenPage): Promise<number> =>
  page.run<number>('Math.ceil(document.documentElement.getBoundingClientRect().height)');

/** CSS can't say "as high as it needs", so the page's height is measured. */
async function rollPdf(page: HiddenPage, width: number): Promise<PdfDocument> {
  const needed = (await contentHeight(page)) / PX_PER_MM + ROOM_MM;
  const size = { width, height: Math.max(SHORTEST_MM, needed) };
  return { pdf: await page.pdf({ size, margins: false }), size };
}

/** Drawn smaller still, a bill is hard to read at the counter. */
const SMALLEST = 0.85;

/** A bill whose last lines alone would take a second sheet is drawn smaller, as wide as before. */
async function sheetPdf(page: HiddenPage, size: PaperSize): Promise<PdfDocument> {
  const room = size.height * PX_PER_MM;
  const scale = (room - 2) / (await contentHeight(page));
  if (scale < SMALLEST) {
    await page.run(`document.body.className = 'sheets'`);
  } else if (scale < 1) {
    await page.run(
      `Object.assign(document.body.style, { width: document.body.offsetWidth / ${scale} + 'px', zoom: ${scale} })`,
    );
  }
  return { pdf: await page.pdf({ size, margins: false }), size };
}

export const toPdf = (html: string, { paper, widthMm }: Paper): Promise<PdfDocument> =>
  withHiddenPage(async (page) => {
    await page.load(html);
    return isRoll(paper)
      ? rollPdf(page, widthMm)
      : sheetPdf(page, paper === 'a4' ? SHEETS.a4 : SHEETS.a5);
  });

/** A text as part of a file's name on every system. */
export const asFileName = (text: string): string => text.replace(/[^A-Za-z0-9_-]+/g, '-');

/** Answers the saved file's path; a file of that name is replaced. */
export async function saveToDownloads(name: string, bytes: Uint8Array): Promise<string> {
  const file = join(downloadsDir(), name);
  await mkdir(downloadsDir(), { recursive: true });
  await writeFile(file, bytes);
  return file;
}
