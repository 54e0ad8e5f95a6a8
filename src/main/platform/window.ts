// The main window: the browser in app mode, showing only the till's page.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { messageOf } from '@shared/values';
import type { Page } from 'playwright-core';
import type { Size } from '../../window-bridge/bridge';
import { appDir, shellOptions } from './app';
import { type Browser, startBrowser } from './browser';
import { openChannel } from './channel';
import type { Session } from './connection';
import { openExternal } from './links';
import { openProfile, releaseProfile } from './profile';
import { interceptRequests, PAGE_URL, serveWindowRequest } from './rules';

const DEFAULT_SIZE = { width: 1440, height: 900 };
const MIN_SIZE = { width: 1100, height: 700 };
const CRASH_MESSAGE = "The till's window closed unexpectedly. Start the till again.";
/**
 * Until a page has loaded, the browser titles the window with its URL's path, and no flag overrides
 * that. The `?` ends the path, which keeps the page's markup out of the title.
 */
const BLANK_PAGE_URL = `data:text/html;Pelluvo?,${encodeURIComponent('<title>Pelluvo</title><body style="background:#ECF2ED">')}`;

/**
 * The window only ever loads the till's own site and never reaches the network, so separate
 * processes for sites and for the network gain nothing, and the page would wait for each to start.
 */
const ONE_PROCESS_FLAGS = [
  '--disable-site-isolation-trials',
  '--renderer-process-limit=1',
  '--enable-features=NetworkServiceInProcess2',
];

export interface WindowOptions {
  /** Returns the open business's media folder. Called for every media request. */
  mediaDir: () => string;
  /** Handles a request from the page. A rejection rejects the page's `invoke` call. */
  onRequest: (
    route: string,
    payload: unknown,
    token: string | null,
    window: TillWindow,
  ) => Promise<unknown>;
  /** Called once when the window has closed, with an error if the browser crashed or was killed. */
  onClosed: (error?: Error) => void;
  /** The built page's files. */
  pageDir?: string;
}

export interface TillWindow {
  /** Sends an event to the page; dropped if the window has closed. */
  push(channel: string, payload: unknown): void;
  /** Restores a minimised window and brings it to the front. */
  focus(): Promise<void>;
  close(): Promise<void>;
  readonly isOpen: boolean;
  /** The window as a Playwright page, for tests. Playwright is loaded on the first call. */
  page(): Promise<Page>;
  /** The platform layer's own protocol session with the page. */
  readonly session: Session;
}

interface TargetEvent {
  targetInfo: { targetId: string; type: string; url: string };
}

/**
 * Resolves with the first page, which is the till's. Later pages are closed as they appear, and so
 * are the developer tools, which would expose PINs and session tokens.
 */
function watchTargets(browser: Browser): Promise<string> {
  return new Promise((resolve, reject) => {
    let mainTargetId: string | null = null;
    const onTarget = ({ targetInfo: { targetId, type, url } }: TargetEvent) => {
      if (type !== 'page' && !url.startsWith('devtools://')) return;
      mainTargetId ??= targetId;
      if (targetId === mainTargetId) return resolve(targetId);
      // Fails if an earlier event has already closed it.
      browser.send('Target.closeTarget', { targetId }).catch(() => {});
    };
    browser.on('Target.targetCreated', onTarget);
    // A target may be announced before it has a URL.
    browser.on('Target.targetInfoChanged', onTarget);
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
  change: (current: Bounds) => Bounds | null,
): Promise<void> {
  const { windowId, bounds } = await browser.send<{ windowId: number; bounds: Bounds }>(
    'Browser.getWindowForTarget',
    { targetId },
  );
  const next = change(bounds);
  if (next) await browser.send('Browser.setWindowBounds', { windowId, bounds: next });
}

/** On a screen that is too small, the window would open with the register's buttons cut off. */
const fillSmallScreen = (_current: Bounds, screen: Size): Bounds | null =>
  screen.width < DEFAULT_SIZE.width || screen.height < DEFAULT_SIZE.height
    ? { windowState: 'maximized' }
    : null;

/** The browser has no minimum window size, so a window made too small is resized back. */
function growToMinimum({ windowState, width = 0, height = 0 }: Bounds, screen: Size) {
  const minWidth = Math.min(MIN_SIZE.width, screen.width);
  const minHeight = Math.min(MIN_SIZE.height, screen.height);
  return windowState === 'normal' && (width < minWidth || height < minHeight)
    ? { width: Math.max(width, minWidth), height: Math.max(height, minHeight) }
    : null;
}

/** All persistent state is in this process, so a crashed page can simply be reloaded. */
function reloadAfterCrash(session: Session): void {
  const logFailure = (error: unknown) =>
    console.error(`Crash recovery failed: ${messageOf(error)}`);
  let isRecovering = false;
  session.on('Inspector.targetCrashed', () => {
    isRecovering = true;
    session.send('Page.reload').catch(logFailure);
  });
  session.on('Page.domContentEventFired', () => {
    // The new page has no keyboard focus, and asking for it before it has loaded has no effect.
    if (isRecovering) session.send('Page.bringToFront').catch(logFailure);
    isRecovering = false;
  });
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

/** Starts the browser before any `await`, because that is the slowest part of start-up. */
export async function openWindow(options: WindowOptions): Promise<TillWindow> {
  const { pageDir = join(appDir, 'out', 'renderer'), mediaDir, onRequest, onClosed } = options;
  if (!existsSync(join(pageDir, 'index.html'))) {
    throw new Error('The window has not been built yet: run "npm run build" once.');
  }
  const profile = openProfile();
  const browser = startBrowser({
    profile,
    headless: shellOptions().headless ?? false,
    args: [
      `--app=${BLANK_PAGE_URL}`,
      `--window-size=${DEFAULT_SIZE.width},${DEFAULT_SIZE.height}`,
      ...ONE_PROCESS_FLAGS,
    ],
  });
  let isOpen = false;
  void browser.exited.then(({ wasRequested }) => {
    // If the window never opened, `openWindow` rejects instead.
    if (isOpen) onClosed(wasRequested ? undefined : new Error(CRASH_MESSAGE));
    isOpen = false;
    releaseProfile(profile);
  });
  interceptRequests(browser, (url, isNavigation) =>
    serveWindowRequest({ pageDir, mediaDir }, url, isNavigation),
  );
  const permissions = { origin: PAGE_URL, permissions: ['audioCapture', 'videoCapture'] };
  // If this fails, the window still opens and the camera reports that it has no access.
  browser.send('Browser.grantPermissions', permissions).catch(() => {});

  const targetId = await watchTargets(browser);
  browser.on('Target.targetDestroyed', (gone: { targetId: string }) => {
    // Marks the exit as intended. On macOS the browser would also keep running without a window.
    if (gone.targetId === targetId) void browser.close();
  });
  const session = await browser.attach(targetId);
  let isPlaced = false;
  const push = await openChannel(session, {
    serve: (route, payload, token) => onRequest(route, payload, token, window),
    onScreen(screen) {
      const adjust = isPlaced ? growToMinimum : fillSmallScreen;
      isPlaced = true;
      // If this fails, the next resize tries again.
      changeBounds(browser, targetId, (bounds) => adjust(bounds, screen)).catch(() => {});
    },
  });
  reloadAfterCrash(session);
  // Otherwise Back (Alt+Left, a mouse button) would return to the blank first page. The browser
  // refuses to clear the history while a navigation is pending, so this waits for the load.
  session.on('Page.domContentEventFired', () => {
    session.send('Page.resetNavigationHistory').catch(() => {});
  });
  // `watchTargets` closes the new window; an https link opens in the default browser instead.
  session.on('Page.windowOpen', ({ url }: { url: string }) => {
    if (!url.startsWith('https://')) return;
    openExternal(url).catch((error: unknown) => console.error(messageOf(error)));
  });

  let playwrightPage: Promise<Page> | null = null;
  const window: TillWindow = {
    push,
    async focus() {
      try {
        await changeBounds(browser, targetId, ({ windowState }) =>
          windowState === 'minimized' ? { windowState: 'normal' } : null,
        );
        await session.send('Page.bringToFront');
      } catch (error) {
        // Ignore the failure if the window closed in the meantime.
        if (isOpen) throw error;
      }
    },
    close: () => browser.close(),
    get isOpen() {
      return isOpen;
    },
    page() {
      playwrightPage ??= attachPlaywright(browser);
      return playwrightPage;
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
  isOpen = true;
  return window;
}
