// Finished pages as PDFs, each on paper of the right size.
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { PAPER_MM, paperWidthMm, type ReceiptTemplate } from '../../../shared/receipt/template';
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
  /** Of its pages, in millimetres. */
  size: { width: number; height: number };
}

const MM_PER_INCH = 25.4;
const PX_PER_INCH = 96;
/** Printers feed and cut nothing shorter. */
const SHORTEST_INCHES = 3;
const ROOM_INCHES = 0.1;

export const isRoll = (paper: string): boolean => paper === 'thermal58' || paper === 'thermal80';

/** How long a page's content is, in CSS pixels. The document's scroll height would be that of the view, if longer. */
export const contentHeight = (page: HiddenPage): Promise<number> =>
  page.run<number>('Math.ceil(document.documentElement.getBoundingClientRect().height)');

/** CSS can't say "as high as it needs", so the page's height is measured. */
async function rollPdf(page: HiddenPage, widthMm: number): Promise<PdfDocument> {
  const needed = (await contentHeight(page)) / PX_PER_INCH + ROOM_INCHES;
  const height = Math.max(SHORTEST_INCHES, needed);
  const pdf = await page.pdf({ size: { width: widthMm / MM_PER_INCH, height }, margin: 0 });
  return { pdf, size: { width: widthMm, height: height * MM_PER_INCH } };
}

const SHEETS = {
  A4: { width: PAPER_MM.a4, height: 297 },
  A5: { width: PAPER_MM.a5, height: 210 },
};
/** Drawn smaller still, a bill is hard to read at the counter. */
const SMALLEST = 0.85;

/** A bill whose last lines alone would take a second sheet is drawn smaller, as wide as before. */
async function sheetPdf(page: HiddenPage, name: keyof typeof SHEETS): Promise<PdfDocument> {
  const size = SHEETS[name];
  const room = (size.height / MM_PER_INCH) * PX_PER_INCH;
  const scale = (room - 2) / (await contentHeight(page));
  if (scale < SMALLEST) {
    await page.run(`document.body.className = 'sheets'`);
  } else if (scale < 1) {
    await page.run(
      `Object.assign(document.body.style, { width: document.body.offsetWidth / ${scale} + 'px', zoom: ${scale} })`,
    );
  }
  return { pdf: await page.pdf({ size: name, margin: 0 }), size };
}

export const toPdf = (html: string, { paper, widthMm }: Paper): Promise<PdfDocument> =>
  withHiddenPage(async (page) => {
    await page.load(html);
    return isRoll(paper) ? rollPdf(page, widthMm) : sheetPdf(page, paper === 'a4' ? 'A4' : 'A5');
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
