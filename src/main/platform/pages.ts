// Provides hidden browser pages for laying out documents, and recovers when one crashes or hangs.
import { join } from 'node:path';
import { userDataDir } from './app';
import { type Browser, startBrowser } from './browser';
import type { Session } from './connection';
import { getDocument, type HiddenPage, hiddenPage } from './hidden-page';
import { interceptRequests } from './rules';

/** The viewport size in CSS pixels, and the device scale factor for captures. */
export interface PageView {
  width?: number;
  height?: number;
  scale?: number;
}

type PageWork<T> = (page: HiddenPage) => Promise<T>;

const WORK_TIMEOUT_MS = 30_000;
/** For the second attempt, so that a computer that is only slow prints all the same. */
const LAST_TIMEOUT_MS = 120_000;
const LAYOUT_FAILED = 'The document could not be laid out. Please try again.';

let browser: Browser | null = null;
/** Lets work in progress notice that it failed because of `closePages`. */
let closeCount = 0;

interface OpenPage {
  host: Browser;
  targetId: string;
  session: Session;
  /** Called if the page's process dies. Its pending commands never get a response after that. */
  onCrash?: () => void;
}

/** Kept open for the next document: opening a page takes as long as laying out a bill. */
let idlePage: OpenPage | null = null;

/** One headless browser, started on first use and kept running, serves all documents. */
function hiddenBrowser(): Browser {
  if (browser) return browser;
  const started = startBrowser({
    profile: join(userDataDir(), 'browser', 'pages'),
    headless: true,
    args: ['--no-startup-window', '--hide-scrollbars'],
  });
  interceptRequests(started, async (url) => {
    const body = getDocument(url);
    return body === undefined ? null : { status: 200, type: 'text/html; charset=utf-8', body };
  });
  // An empty list denies every permission. A failed start is reported by the first page.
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
  const page: OpenPage = { host, targetId, session: await host.attach(targetId) };
  page.session.on('Inspector.targetCrashed', () => {
    if (idlePage === page) {
      idlePage = null;
      closePage(page);
    }
    page.onCrash?.();
  });
  return page;
}

function takePage(host: Browser): OpenPage | Promise<OpenPage> {
  const page = idlePage;
  idlePage = null;
  return page?.host === host ? page : openPage(host);
}

function closePage({ host, targetId }: OpenPage): void {
  // Fails harmlessly if the browser has already exited.
  host.send('Target.closeTarget', { targetId }).catch(() => {});
}

/** The page is kept for reuse if `work` succeeds, and closed otherwise. */
async function workOnPage<T>(host: Browser, work: PageWork<T>, view: PageView): Promise<T> {
  const { width = 800, height = 1200, scale = 1 } = view;
  const page = await takePage(host);
  let succeeded = false;
  try {
    const result = await new Promise<T>((resolve, reject) => {
      page.onCrash = () => reject(new Error(LAYOUT_FAILED));
      const metrics = { width, height, deviceScaleFactor: scale, mobile: false };
      page.session
        .send('Emulation.setDeviceMetricsOverride', metrics)
        .then(() => work(hiddenPage(page.session, scale)))
        .then(resolve, reject);
    });
    succeeded = true;
    return result;
  } finally {
    // The crash listener outlives a closed page, and would keep the whole document in memory.
    page.onCrash = undefined;
    if (succeeded && !idlePage) idlePage = page;
    else closePage(page);
  }
}

async function workWithTimeout<T>(
  work: PageWork<T>,
  view: PageView,
  timeoutMs: number,
): Promise<T> {
  const host = hiddenBrowser();
  let timedOut = false;
  const timer = setTimeout(() => {
    timedOut = true;
    // The browser itself may be stuck, not just the page. Closing it rejects the pending commands.
    void host.close();
  }, timeoutMs);
  try {
    return await workOnPage(host, work, view);
  } catch (error) {
    throw timedOut ? new Error(LAYOUT_FAILED, { cause: error }) : error;
  } finally {
    clearTimeout(timer);
  }
}

/**
 * Runs `work` with a hidden page. If it fails, the page crashes or 30 seconds pass, it runs once more
 * on another page, so it must have no side effects: print or save its result afterwards.
 */
export async function withOffscreen<T>(work: PageWork<T>, view: PageView = {}): Promise<T> {
  const closeCountAtStart = closeCount;
  try {
    return await workWithTimeout(work, view, WORK_TIMEOUT_MS);
  } catch (error) {
    // Retrying during shutdown would start a browser that nobody closes.
    if (closeCount !== closeCountAtStart) throw error;
    console.warn('Laying out a document failed; retrying.', error);
    return workWithTimeout(work, view, LAST_TIMEOUT_MS);
  }
}

export async function closePages(): Promise<void> {
  closeCount++;
  await browser?.close();
}
