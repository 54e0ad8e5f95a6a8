// The operations on one hidden page: loading a document, measuring it, screenshots and PDFs.
import { randomUUID } from 'node:crypto';
import { sumOf } from '@shared/numbers';
import { MM_PER_INCH, type PaperSize } from '@shared/paper';
import type { Session } from './connection';
import { type RawPicture as Pixels, readPixels } from './pictures';
import { PAGE_URL } from './rules';

/** In CSS pixels of the page, from its top left corner. */
interface Region {
  x: number;
  y: number;
  width: number;
  height: number;
}

interface PdfOptions {
  size: PaperSize;
  /** false removes the browser's default page margins. */
  margins?: boolean;
}

export interface HiddenPage {
  /** Resolves once the document's images and fonts have loaded. */
  load(html: string): Promise<void>;
  /** Evaluates an expression in the page and returns its value, awaiting it if it is a promise. */
  run<T>(script: string): Promise<T>;
  capture(region: Region): Promise<Pixels>;
  pdf(options: PdfOptions): Promise<Buffer>;
}

/** Taller screenshots come back from the browser with parts missing. */
const MAX_CAPTURE_ROWS = 2000;

/** The HTML of the documents that are being loaded, by URL. */
const documents = new Map<string, string>();

export const getDocument = (url: URL): string | undefined => documents.get(url.href);

/** Evaluated in the page: unlike waiting for a load event, this rejects if the browser exits. */
const WAIT_UNTIL_LOADED = `(async () => {
  if (document.readyState !== 'complete') await new Promise((resolve) => addEventListener('load', resolve));
  await document.fonts.ready;
})()`;

interface Evaluation<T> {
  result: { value: T };
  exceptionDetails?: { text: string; exception?: { description?: string } };
}

export function hiddenPage(session: Session, scale: number): HiddenPage {
  const url = `${PAGE_URL}document/${randomUUID()}`;

  async function run<T>(expression: string): Promise<T> {
    const { result, exceptionDetails: thrown } = await session.send<Evaluation<T>>(
      'Runtime.evaluate',
      { expression, awaitPromise: true, returnByValue: true },
    );
    if (thrown) throw new Error(thrown.exception?.description ?? thrown.text);
    return result.value;
  }

  async function captureBand(clip: Region): Promise<Pixels> {
    const { data } = await session.send<{ data: string }>('Page.captureScreenshot', {
      format: 'png',
      clip: { ...clip, scale: 1 },
      captureBeyondViewport: true,
      optimizeForSpeed: true,
    });
    return readPixels(Buffer.from(data, 'base64'));
  }

  return {
    run,
    async load(html) {
      documents.set(url, html);
      try {
        const { errorText } = await session.send<{ errorText?: string }>('Page.navigate', {
          url,
        });
        if (errorText) throw new Error(`The document could not be laid out: ${errorText}`);
        await run(WAIT_UNTIL_LOADED);
      } finally {
        documents.delete(url);
      }
    },
    async capture({ x, y, width, height }) {
      const bands: Pixels[] = [];
      // The width maps to a whole number of dots, so a multiple of it ends each band on a dot boundary.
      const step = width * Math.max(1, Math.floor(MAX_CAPTURE_ROWS / (width * scale)));
      for (let top = 0; top < height; top += step) {
        const band = { x, y: y + top, width, height: Math.min(step, height - top) };
        bands.push(await captureBand(band));
      }
      return {
        data: Buffer.concat(bands.map(({ data }) => data)),
        width: bands[0]?.width ?? 0,
        height: sumOf(bands, (band) => band.height),
      };
    },
    async pdf({ size, margins = true }) {
      const margin = margins ? undefined : 0;
      const { data } = await session.send<{ data: string }>('Page.printToPDF', {
        printBackground: true,
        paperWidth: size.width / MM_PER_INCH,
        paperHeight: size.height / MM_PER_INCH,
        marginTop: margin,
        marginRight: margin,
        marginBottom: margin,
        marginLeft: margin,
      });
      return Buffer.from(data, 'base64');
    },
  };
}
