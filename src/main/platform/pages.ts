// Hidden browser pages that lay out HTML documents and convert them to bitmaps or PDFs.
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { MM_PER_INCH, type PaperSize } from '@shared/paper';
import { userDataDir } from './app';
import { type Browser, startBrowser } from './browser';
import type { Session } from './connection';
import { type RawPicture as Pixels, readPixels } from './pictures';
import { interceptRequests, PAGE_URL } from './rules';

/** The viewport size in CSS pixels, and the device scale factor for captures. */
export interface PageView {
  width?: number;
  height?: number;
  scale?: number;
}

/** In CSS pixels of the page, from its top left corner. */
export interface Region {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface PdfOptions {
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

let browser: Browser | null = null;

interface OpenPage {
  host: Browser;
  targetId: string;
  session: Session;
}

/** Kept open for the next document: opening a page takes as long as laying out a bill. */
let idlePage: OpenPage | null = null;
const documents = new Map<string, string>();

/** One headless browser, started on first use and kept running, serves all documents. */
function hiddenBrowser(): Browser {
  if (browser) return browser;
  const started = startBrowser({
    profile: join(userDataDir(), 'browser', 'pages'),
    headless: true,
    args: ['--no-startup-window', '--hide-scrollbars'],
  });
  interceptRequests(started, async (url) => {
    const body = documents.get(url.href);
    return body === undefined ? null : { status: 200, type: 'text/html; charset=utf-8', body };
  });
  started.send('Browser.grantPermissions', { permissions: [] }).catch(() => {});
  void started.exited.then(() => {
    if (browser === started) browser = null;
  });
  browser = started;
  return started;
}

async function openPage(host: Browser): Promise<OpenPage> {
  const { targetId } = await host.send<{ targetId: string }>('Target.createTarget', {
    url: 'about:blank',
  });
  return { host, targetId, session: await host.attach(targetId) };
}

function takePage(): OpenPage | Promise<OpenPage> {
  const host = hiddenBrowser();
  const page = idlePage;
  idlePage = null;
  return page?.host === host ? page : openPage(host);
}

function closePage({ host, targetId }: OpenPage): void {
  // Fails harmlessly if the browser has already exited.
  host.send('Target.closeTarget', { targetId }).catch(() => {});
}

/** Evaluated in the page: unlike waiting for a load event, this rejects if the browser exits. */
const WAIT_UNTIL_LOADED = `(async () => {
  if (document.readyState !== 'complete') await new Promise((resolve) => addEventListener('load', resolve));
  await document.fonts.ready;
})()`;

interface Evaluation<T> {
  result: { value: T };
  exceptionDetails?: { text: string; exception?: { description?: string } };
}

function hiddenPage(session: Session, scale: number): HiddenPage {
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
        height: bands.reduce((sum, band) => sum + band.height, 0),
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

/** Runs `work` with a hidden page. The page is reused afterwards, unless `work` threw. */
export async function withHiddenPage<T>(
  work: (page: HiddenPage) => Promise<T>,
  { width = 800, height = 1200, scale = 1 }: PageView = {},
): Promise<T> {
  const page = await takePage();
  let succeeded = false;
  try {
    await page.session.send('Emulation.setDeviceMetricsOverride', {
      width,
      height,
      deviceScaleFactor: scale,
      mobile: false,
    });
    const result = await work(hiddenPage(page.session, scale));
    succeeded = true;
    return result;
  } finally {
    if (succeeded && !idlePage) idlePage = page;
    else closePage(page);
  }
}

export async function closePages(): Promise<void> {
  await browser?.close();
}
