// Hidden pages: documents are laid out, measured, photographed and turned into PDF here.
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { MM_PER_INCH, type PaperSize } from '@shared/paper';
import { userDataDir } from './app';
import { type Browser, startBrowser } from './browser';
import type { Session } from './connection';
import { type RawPicture as Pixels, readPixels } from './pictures';
import { interceptRequests, PAGE_URL } from './rules';

/** The page's size in CSS pixels, and how many dots each of them becomes in a capture. */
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
  /** false leaves the browser's usual margins out. */
  margins?: boolean;
}

export interface HiddenPage {
  /** Loads an HTML text and waits until its pictures and fonts are there. */
  load(html: string): Promise<void>;
  /** Runs an expression in the page and answers its value; a promise is waited for. */
  run<T>(script: string): Promise<T>;
  capture(region: Region): Promise<Pixels>;
  pdf(options: PdfOptions): Promise<Buffer>;
}

/** Rows to a capture: taller pictures come back from the browser with parts missing. */
const TALLEST_CAPTURE = 2000;

let browser: Browser | null = null;

interface OpenPage {
  host: Browser;
  targetId: string;
  session: Session;
}

/** Opening a page takes as long as laying out a bill, so one stays for the next document. */
let spare: OpenPage | null = null;
const documents = new Map<string, string>();

/** One browser without a window serves all documents; it stays, as the next bill comes soon. */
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
  const page = spare;
  spare = null;
  return page?.host === host ? page : openPage(host);
}

function closePage({ host, targetId }: OpenPage): void {
  // It may have gone with the browser.
  host.send('Target.closeTarget', { targetId }).catch(() => {});
}

/** By calls alone: unlike an event, a call fails when the browser goes away. */
const COMPLETE = `(async () => {
  if (document.readyState !== 'complete') await new Promise((go) => addEventListener('load', go));
  await document.fonts.ready;
})()`;

interface Evaluation<T> {
  result: { value: T };
  exceptionDetails?: { text: string; exception?: { description?: string } };
}

function hiddenPage(session: Session, scale: number): HiddenPage {
  const address = `${PAGE_URL}document/${randomUUID()}`;

  async function run<T>(expression: string): Promise<T> {
    const { result, exceptionDetails: fault } = await session.send<Evaluation<T>>(
      'Runtime.evaluate',
      { expression, awaitPromise: true, returnByValue: true },
    );
    if (fault) throw new Error(fault.exception?.description ?? fault.text);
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
      documents.set(address, html);
      try {
        const { errorText } = await session.send<{ errorText?: string }>('Page.navigate', {
          url: address,
        });
        if (errorText) throw new Error(`The document could not be laid out: ${errorText}`);
        await run(COMPLETE);
      } finally {
        documents.delete(address);
      }
    },
    async capture({ x, y, width, height }) {
      const bands: Pixels[] = [];
      // As high as a few widths, a band ends between two dots, never within one.
      const step = width * Math.max(1, Math.floor(TALLEST_CAPTURE / (width * scale)));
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

/** A hidden page for one piece of work; one whose work failed is not used again. */
export async function withHiddenPage<T>(
  work: (page: HiddenPage) => Promise<T>,
  { width = 800, height = 1200, scale = 1 }: PageView = {},
): Promise<T> {
  const page = await takePage();
  let worked = false;
  try {
    await page.session.send('Emulation.setDeviceMetricsOverride', {
      width,
      height,
      deviceScaleFactor: scale,
      mobile: false,
    });
    const result = await work(hiddenPage(page.session, scale));
    worked = true;
    return result;
  } finally {
    if (worked && !spare) spare = page;
    else closePage(page);
  }
}

export async function closePages(): Promise<void> {
  await browser?.close();
}
