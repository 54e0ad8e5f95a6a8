// Builds a small React page and opens it in a real browser, for tests of controls and hooks.
import { fileURLToPath } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright-core';
import { build, type Rolldown } from 'vite';
import { afterAll, beforeAll, beforeEach } from 'vitest';
import { findBrowser } from '../src/main/platform/find-browser';

const BUILD_TIMEOUT_MS = 120_000;
const POLICY = "default-src 'self'; style-src 'self' 'unsafe-inline'; img-src 'self' data:";

/** Gives each test a fresh page whose clock is paused: advance it with `page.clock.runFor`. */
export function openFixtureBeforeEach(entry: URL, onOpened: (page: Page) => void): void {
  // Filled once in beforeAll and read by every test's route handler. With `write: false` the
  // bundle exists only here, never on disk.
  const files = new Map<string, string | Buffer>();
  let browser: Browser;

  beforeAll(async () => {
    const result = await build({
      logLevel: 'error',
      build: {
        write: false,
        rolldownOptions: { input: fileURLToPath(entry), output: { entryFileNames: 'page.js' } },
      },
    });
    for (const file of (result as Rolldown.RolldownOutput).output) {
      files.set(file.fileName, file.type === 'chunk' ? file.code : Buffer.from(file.source));
    }
    files.set('', '<div id="root"></div><script type="module" src="page.js"></script>');
    // Chromium won't start its sandbox as root, so it is off for user id 0. Where `getuid` doesn't
    // exist, undefined !== 0 keeps it on.
    browser = await chromium.launch({
      executablePath: findBrowser(),
      chromiumSandbox: process.getuid?.() !== 0,
    });
  }, BUILD_TIMEOUT_MS);

  afterAll(() => browser?.close());

  beforeEach(async () => {
    const page = await browser.newPage();
    // Must come before `goto`, so that the page's scripts never get hold of the real timers.
    await page.clock.install();
    await page.route('**/*', (route) => {
      const name = new URL(route.request().url()).pathname.slice(1);
      const body = files.get(name);
      // A name that the build didn't produce fails, so the page can't reach the network.
      if (body === undefined) return route.abort();
      const contentType = name.endsWith('.js') ? 'text/javascript' : 'text/html';
      return route.fulfill({ body, contentType, headers: { 'content-security-policy': POLICY } });
    });
    await page.goto('https://fixture.invalid/');
    await page.locator('#root > *').first().waitFor({ state: 'attached' });
    // Time runs until here so that React can render. `pauseAt` only jumps forward, and an hour
    // ahead is later than the page's own clock.
    await page.clock.pauseAt(Date.now() + 3_600_000);
    onOpened(page);
    // Vitest runs the returned function after the test.
    return () => page.close();
  });
}
