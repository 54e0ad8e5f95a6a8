// The till's one window: the browser in application mode, showing the till's page alone.
import {
  accessSync,
  constants,
  existsSync,
  mkdirSync,
  mkdtempSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { appDir, shellOptions, tempDir, userDataDir } from './app';
import { type Browser, startBrowser } from './browser';
import { openChannel } from './channel';
import type { Session } from './connection';
import { openExternal } from './links';
import { answerRequests, PAGE_URL, windowAnswer } from './rules';

const SIZE = { width: 1440, height: 900 };
const SMALLEST = { width: 1100, height: 700 };
const FIRST_PAINT = `data:text/html,${encodeURIComponent('<title>Pelluvo</title><body style="background:#ECF2ED">')}`;

/**
 * Browsers give each site a process of its own, to keep sites apart. This window only ever loads one,
 * the till's, and a second process for it would take a tenth of the start.
 */
const ONE_PROCESS = ['--disable-site-isolation-trials', '--renderer-process-limit=1'];

export interface WindowOptions {
  /** The open business's media folder, asked for at every picture. */
  mediaDir: () => string;
  /** Serves one request of the page; a rejection reaches the page as a failure of the channel. */
  onRequest: (
    route: string,
    payload: unknown,
    token: string | null,
    window: TillWindow,
  ) => Promise<unknown>;
  /** The window is gone, whoever closed it. */
  onClosed: () => void;
  /** The built page's files. */
  pageDir?: string;
}

export interface TillWindow {
  /** Sends news to the page; dropped when the window is gone. */
  push(channel: string, payload: unknown): void;
  /** Restores a minimised window and brings it to the front. */
  focus(): Promise<void>;
  close(): Promise<void>;
  readonly isOpen: boolean;
  /** The window as a Playwright page, for tests: loaded and attached at the first call. */
  page(): Promise<Page>;
  /** The shell's own line to the page. */
  readonly session: Session;
}

/** A shared till must not offer to remember a colleague's password or what was typed into a field. */
const PREFERENCES = JSON.stringify({
  autofill: { credit_card_enabled: false, profile_enabled: false },
  browser: { enable_spellchecking: false },
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
});

function prepareProfile(profile: string): void {
  const folder = join(profile, 'Default');
  mkdirSync(folder, { recursive: true });
  // The browser keeps a lock beside its data, and fails without a word to the person at the till.
  accessSync(profile, constants.W_OK);
  const preferences = join(folder, 'Preferences');
  // A full disk may have left it empty.
  if (!statSync(preferences, { throwIfNoEntry: false })?.size)
    writeFileSync(preferences, PREFERENCES);
}

const usualProfile = (): string => join(userDataDir(), 'browser', 'window');

/** A full or write-protected disk must not keep the window from telling of it. */
function findProfile(): string {
  try {
    prepareProfile(usualProfile());
    return usualProfile();
  } catch {
    const spare = mkdtempSync(join(tempDir(), 'pelluvo-window-'));
    prepareProfile(spare);
    return spare;
  }
}

interface TargetInfo {
  targetId: string;
  type: string;
}

/** The first page is the till's. Any other, however it was asked for, is closed again. */
function soleTarget(browser: Browser): Promise<string> {
  return new Promise((resolve, reject) => {
    let own: string | null = null;
    browser.on('Target.targetCreated', ({ targetInfo }: { targetInfo: TargetInfo }) => {
      const { targetId, type } = targetInfo;
      if (type !== 'page' || targetId === own) return;
      if (own) void browser.send('Target.closeTarget', { targetId }).catch(() => {});
      own ??= targetId;
      resolve(own);
    });
    browser.send('Target.setDiscoverTargets', { discover: true }).catch(reject);
  });
}

interface Bounds {
  windowState?: 'normal' | 'minimized' | 'maximized' | 'fullscreen';
  width?: number;
  height?: number;
}

async function changeBounds(
  browser: Browser,
  targetId: string,
  change: (now: Bounds) => Bounds | null,
): Promise<void> {
  const { windowId, bounds } = await browser.send<{ windowId: number; bounds: Bounds }>(
    'Browser.getWindowForTarget',
    { targetId },
  );
  const next = change(bounds);
  if (next) await browser.send('Browser.setWindowBounds', { windowId, bounds: next });
}

async function attachPlaywright(browser: Browser): Promise<Page> {
  const { chromium } = await import('playwright-core');
  const driver = await chromium.connectOverCDP(browser.share(), {
    noDefaults: true,
    isLocal: true,
  });
  const [page] = driver.contexts().flatMap((context) => context.pages());
  if (!page) throw new Error('The window is closed.');
  return page;
}

/** Nothing is waited for before the browser starts: it is what takes longest. */
export async function openWindow(options: WindowOptions): Promise<TillWindow> {
  const { pageDir = join(appDir, 'out', 'renderer'), mediaDir, onRequest, onClosed } = options;
  if (!existsSync(join(pageDir, 'index.html'))) {
    throw new Error('The window has not been built yet: run "npm run build" once.');
  }
  const profile = findProfile();
  const browser = startBrowser({
    profile,
    headless: shellOptions().headless ?? false,
    args: [`--app=${FIRST_PAINT}`, `--window-size=${SIZE.width},${SIZE.height}`, ...ONE_PROCESS],
  });
  let isOpen = false;
  void browser.exited.then(() => {
    // One that never opened is told of by the error instead.
    if (isOpen) onClosed();
    isOpen = false;
    // A spare one lies in the system's temporary folder: what is left of it there does no harm.
    if (profile !== usualProfile()) rm(profile, { recursive: true, maxRetries: 3 }).catch(() => {});
  });
  answerRequests(browser, (url, isNavigation) =>
    windowAnswer({ pageDir, mediaDir }, url, isNavigation),
  );
  const permissions = { origin: PAGE_URL, permissions: ['audioCapture', 'videoCapture'] };
  browser.send('Browser.grantPermissions', permissions).catch(() => {});

  const targetId = await soleTarget(browser);
  browser.on('Target.targetDestroyed', (gone: { targetId: string }) => {
    // On macOS the browser would live on without a window.
    if (gone.targetId === targetId) void browser.close();
  });
  const session = await browser.attach(targetId);
  const push = await openChannel(session, {
    serve: (route, payload, token) => onRequest(route, payload, token, window),
    // The browser knows no smallest size for a window: one drawn too small grows back at once.
    onResize({ width, height }, screen) {
      const least = {
        width: Math.min(SMALLEST.width, screen.width),
        height: Math.min(SMALLEST.height, screen.height),
      };
      if (width >= least.width && height >= least.height) return;
      changeBounds(browser, targetId, ({ windowState }) =>
        windowState === 'normal'
          ? { width: Math.max(width, least.width), height: Math.max(height, least.height) }
          : null,
      ).catch(() => {});
    },
  });
  // Everything lasting is in this process: a page that crashed starts anew.
  session.on('Inspector.targetCrashed', () => {
    session.send('Page.reload').catch(() => {});
  });
  // A new window that the page asks for is closed by `soleTarget`; a safe link opens where links do.
  session.on('Page.windowOpen', ({ url }: { url: string }) => {
    if (!url.startsWith('https://')) return;
    openExternal(url).catch((error: Error) => console.error(error.message));
  });

  let driven: Promise<Page> | null = null;
  const window: TillWindow = {
    push,
    async focus() {
      try {
        await changeBounds(browser, targetId, ({ windowState }) =>
          windowState === 'minimized' ? { windowState: 'normal' } : null,
        );
        await session.send('Page.bringToFront');
      } catch (error) {
        // One that is just closing has no front to come to.
        if (isOpen) throw error;
      }
    },
    close: () => browser.close(),
    get isOpen() {
      return isOpen;
    },
    page() {
      driven ??= attachPlaywright(browser);
      return driven;
    },
    session,
  };
  const { errorText } = await session.send<{ errorText?: string }>('Page.navigate', {
    url: PAGE_URL,
  });
  if (errorText) {
    await browser.close();
    throw new Error(`The window's page could not be loaded: ${errorText}`);
  }
  // "Back" on a mouse or a keyboard would lead to the empty first page, and the till be gone.
  session.send('Page.resetNavigationHistory').catch(() => {});
  isOpen = true;
  return window;
}
