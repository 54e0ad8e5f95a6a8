// The real window, headless: request channel, media files and network lock-down.
import { createSocket } from 'node:dgram';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import type { WindowApi } from '../../window-bridge/api';
import { configureShell } from './app';
import { pickFiles, pickFolder } from './dialogs';
import { findBrowser } from './find-browser';
import { openExternal } from './links';
import { openWindow, type TillWindow } from './window';

// Vitest hoists this above the imports, so `window.ts` also gets the stub. No link leaves the
// test, and the network test can read the recorded calls.
vi.mock('./links', () => ({ openExternal: vi.fn(async () => {}) }));
declare const api: WindowApi;

let folder: string;
let mediaDir: string;
let outside: Server;
let outsideAddress: string;
const datagrams = createSocket('udp4');
/**
 * Filled by both the HTTP server and the UDP socket, and never emptied, so the network test also
 * fails for traffic that an earlier test caused.
 */
const outsideTraffic: string[] = [];
/**
 * Shared by the main window and the windows that later tests open. Tests that open further windows
 * must therefore follow the one that expects it not to have been called yet.
 */
const onClosed = vi.fn();
let window: TillWindow;
let page: Page;

/**
 * Echoes what arrived, so a test sees the payload and token as they are after crossing the
 * channel. The route `closed` exercises the rejection path.
 */
const onRequest = vi.fn(async (route: string, payload: unknown, token: string | null) => {
  if (route === 'closed') throw new Error('The till is closing.');
  return { ok: true, data: { payload, token } };
});

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'window-'));
  // The order matters: `mkdir` isn't recursive here, so `one` must precede `one/inner`. The name
  // `one-beside` begins with `one`, which would fool a check that compares path prefixes without a
  // separator.
  for (const name of ['page', 'one', 'one/inner', 'two', 'one-beside']) {
    await mkdir(join(folder, name));
  }
  await writeFile(
    join(folder, 'page', 'index.html'),
    '<!doctype html><title>Pelluvo</title><script src="a.js"></script>',
  );
  await writeFile(join(folder, 'page', 'a.js'), 'globalThis.ownScript = true;');
  // Red and blue pictures get the same file name in two folders, so a single pixel tells which
  // folder was served.
  const picture = (background: string) =>
    sharp({ create: { width: 4, height: 4, channels: 3, background } })
      .png()
      .toBuffer();
  await writeFile(join(folder, 'one', 'tea cup.png'), await picture('#ff0000'));
  await writeFile(join(folder, 'two', 'tea cup.png'), await picture('#0000ff'));
  await writeFile(join(folder, 'one', 'inner', 'x.png'), 'x');
  await writeFile(join(folder, 'one-beside', 'x.png'), 'x');
  mediaDir = join(folder, 'one');

  outside = createServer((request, response) => {
    outsideTraffic.push(`${request.method} ${request.url}`);
    response.setHeader('Access-Control-Allow-Origin', '*').end('ok');
  });
  // Counts bare TCP connections too, so an attempt that never completes an HTTP request is still
  // noticed.
  outside.on('connection', () => outsideTraffic.push('connection'));
  await new Promise<void>((resolve) => outside.listen(0, '127.0.0.1', resolve));
  const { port } = outside.address() as AddressInfo;
  outsideAddress = `127.0.0.1:${port}`;
  datagrams.on('message', () => outsideTraffic.push('datagram'));
  // Uses the port number that the system chose for the HTTP server, so one host and port catches
  // both TCP and UDP.
  await new Promise<void>((resolve) => datagrams.bind(port, '127.0.0.1', resolve));

  // Must be written before the browser starts. Chromium's zoom level 2 means a factor of 1.2² =
  // 1.44, so `devicePixelRatio` would be 1.44 instead of 1 if this setting survived.
  const profile = join(folder, 'browser', 'window', 'Default');
  await mkdir(profile, { recursive: true });
  const zoomed = { per_host_zoom_levels: { x: { 'pelluvo.invalid': { zoom_level: 2 } } } };
  await writeFile(join(profile, 'Preferences'), JSON.stringify({ partition: zoomed }));

  configureShell({ userData: folder, headless: true });
  window = await openWindow({
    pageDir: join(folder, 'page'),
    // A function rather than a value, so that a test can switch folders by assigning `mediaDir`
    // while the window is open.
    mediaDir: () => mediaDir,
    onRequest,
    onClosed,
  });
  page = await window.page();
  // The flag is set by `a.js`, so the tests start only after the page's own script has been served
  // and run.
  await page.waitForFunction('globalThis.ownScript');
});

afterAll(async () => {
  // The optional calls let the clean-up continue if the set-up failed before these were assigned.
  // The browser is closed before its profile's folder is deleted.
  await window?.close();
  outside?.close();
  datagrams.close();
  await rm(folder, { recursive: true, force: true });
});

// The last column is what `dispatchEvent` returns: false if the page cancelled the key. The French
// case is recognisable only by `key` and the Russian ones only by `code`. Windows reports AltGr as
// Ctrl+Alt, so blocking that pair would make it impossible to type "@" on some keyboards.
it.each<[string, KeyboardEventInit, boolean]>([
  ['Cmd+W', { key: 'w', code: 'KeyW', metaKey: true }, false],
  ['Cmd+Alt+C', { key: 'c', code: 'KeyC', metaKey: true, altKey: true }, false],
  ['Ctrl+W on a French keyboard', { key: 'w', code: 'KeyZ', ctrlKey: true }, false],
  ['Ctrl+S on a Russian keyboard', { key: 'ы', code: 'KeyS', ctrlKey: true }, false],
  ['the Refresh key', { key: 'BrowserRefresh' }, false],
  ['Ctrl+V on a Russian keyboard', { key: 'м', code: 'KeyV', ctrlKey: true }, true],
  ['AltGr+Q on Windows', { key: '@', code: 'KeyQ', ctrlKey: true, altKey: true }, true],
  ['Ctrl+Shift+Left', { key: 'ArrowLeft', ctrlKey: true, shiftKey: true }, true],
  ['F11', { key: 'F11' }, true],
  ['Escape', { key: 'Escape' }, true],
])('blocks or allows %s', async (_name, keys, isAllowed) => {
  // Without `cancelable`, `preventDefault` would have no effect and every case would return true.
  // The event doesn't bubble, so listeners above the body see it only in the capture phase.
  const press = (init: object) =>
    document.body.dispatchEvent(new KeyboardEvent('keydown', { ...init, cancelable: true }));
  expect(await page.evaluate(press, keys as object)).toBe(isAllowed);
});

it('blocks the context menu outside text fields', async () => {
  const allowed = await page.evaluate(() =>
    [document.body, document.body.appendChild(document.createElement('input'))].map((target) =>
      target.dispatchEvent(new MouseEvent('contextmenu', { cancelable: true })),
    ),
  );
  expect(allowed).toEqual([false, true]);
});

it('discards the zoom level that the profile had saved', async () => {
  expect(await page.evaluate('devicePixelRatio')).toBe(1);
});

it('sends the token with requests, and rejects when the handler fails', async () => {
  // The first call has neither payload nor token, and both arrive as null. `catch(String)` turns
  // the rejection into "Error: …", because otherwise it would reject the whole evaluation and lose
  // the other replies.
  const replies = await page.evaluate(async () => {
    const first = await api.invoke('till:openDialog');
    api.setToken('t1');
    const hasToken = api.hasToken();
    const second = await api.invoke('till:openDialog', {
      name: 'Café “Ü” \u2028',
      gone: undefined,
    });
    api.setToken(null);
    return [first, hasToken, second, api.hasToken(), await api.invoke('closed').catch(String)];
  });
  expect(replies).toEqual([
    { ok: true, data: { payload: null, token: null } },
    true,
    { ok: true, data: { payload: { name: 'Café “Ü” \u2028' }, token: 't1' } },
    false,
    'Error: The till is closing.',
  ]);
});

it('delivers a push to every active subscription of its channel', async () => {
  await page.evaluate(() => {
    const received: unknown[] = [];
    const listener = (payload: unknown) => received.push(payload);
    api.on('sync:changed', () => {
      throw new Error('a faulty listener');
    });
    // The same function is subscribed twice and removed once, so exactly one delivery must remain.
    // Two would mean that unsubscribing did nothing, and none that it removed both. The faulty
    // listener comes first, to show that its exception doesn't stop the others.
    api.on('sync:changed', listener);
    const unsubscribe = api.on('sync:changed', listener);
    api.on('terminal:changed', listener);
    unsubscribe();
    // The pushes are sent after this evaluation has returned, so the array must outlive it as a
    // global.
    Object.assign(globalThis, { received });
  });
  window.push('sync:changed', { pending: 2 });
  window.push('terminal:changed', 'ready');
  // Waits for two or more, so that a surplus delivery fails the exact comparison below.
  await page.waitForFunction('received.length >= 2');
  expect(await page.evaluate('received')).toEqual([{ pending: 2 }, 'ready']);
  expect(await page.evaluate("try { api.on('orders', () => {}) } catch (e) { e.message }")).toBe(
    'Channel "orders" is not subscribable.',
  );
});

it('gives the page an object that the page cannot alter', async () => {
  const changed = await page.evaluate(() => {
    const own = api.invoke;
    const tries = [
      () => Object.assign(api, { invoke: null }),
      () => Object.defineProperty(globalThis, 'api', { value: null }),
      () => Reflect.deleteProperty(globalThis, 'api'),
    ];
    for (const attempt of tries) {
      try {
        attempt();
      } catch {
        // Whether the attempt throws or is ignored, only the result matters.
      }
    }
    // If an attempt had replaced `api` with null or deleted it, this line would throw and the test
    // would fail as well.
    return api.invoke !== own;
  });
  expect(changed).toBe(false);
});

it('shows the open business’s pictures, whose pixels the page can read', async () => {
  const readImages = () =>
    page.evaluate(async () => {
      // Loads the same picture through the page's media address and through the `media:` scheme,
      // whose host is arbitrary. Reading pixels throws if the canvas was drawn from an image of a
      // foreign origin, so only the first one is drawn. The result is the second one's width, then
      // red, green, blue and alpha.
      const [own, scheme] = await Promise.all(
        [`${api.mediaBase}tea%20cup.png`, 'media://anywhere/tea%20cup.png'].map(async (src) => {
          const image = Object.assign(new Image(), { src });
          await image.decode();
          return image;
        }),
      );
      const canvas = document.createElement('canvas').getContext('2d');
      canvas?.drawImage(own as HTMLImageElement, 0, 0);
      return [scheme?.naturalWidth, ...(canvas?.getImageData(0, 0, 1, 1).data ?? [])];
    });
  expect(await readImages()).toEqual([4, 255, 0, 0, 255]);
  // The address stays the same while the folder changes, so blue instead of red shows that the
  // folder is looked up again and no cached picture is used.
  mediaDir = join(folder, 'two');
  await page.reload();
  expect(await readImages()).toEqual([4, 0, 0, 255, 255]);
  // The media name cases below rely on the files in `one`.
  mediaDir = join(folder, 'one');
});

it.each([
  ['', 'Forbidden'],
  ['inner%2Fx.png', 'Forbidden'],
  ['inner/x.png', 'Forbidden'],
  ['inner%5Cx.png', 'Forbidden'],
  ['%2E%2E%2Fone-beside%2Fx.png', 'Forbidden'],
  ['..%2F..%2Fpage%2Findex.html', 'Forbidden'],
  ['missing.png', 'failed'],
  ['%zz', 'failed'],
])('responds to the media name "%s" with %s', async (name, expected) => {
  // `fetch` resolves for a 403 but rejects when the request itself fails, which keeps a refused
  // name apart from a missing or undecodable one. `inner/x.png` and `one-beside/x.png` do exist,
  // so their refusal can't come from a missing file.
  const outcome = await page.evaluate(
    (address) =>
      fetch(address).then(
        async (reply) => `${reply.status} ${await reply.text()}`,
        () => 'failed',
      ),
    `https://pelluvo.invalid/media/${name}`,
  );
  expect(outcome).toBe(expected === 'Forbidden' ? '403 Forbidden' : expected);
});

it('blocks all network access and navigation', async () => {
  const address = page.url();
  await page.evaluate(async (host) => {
    // Starting from a resolved promise turns a synchronous exception, such as one from a
    // constructor, into a rejection that is ignored too.
    const ignoringErrors = (attempt: () => unknown) =>
      Promise.resolve()
        .then(attempt)
        .catch(() => {});
    const link = Object.assign(document.createElement('a'), {
      href: `https://${host}/link`,
      target: '_blank',
    });
    await ignoringErrors(() => fetch(`http://${host}/fetch`, { mode: 'no-cors' }));
    await ignoringErrors(() =>
      Object.assign(new Image(), { src: `http://${host}/image` }).decode(),
    );
    await ignoringErrors(() => new WebSocket(`ws://${host}/socket`));
    await ignoringErrors(() => navigator.sendBeacon(`http://${host}/beacon`));
    await ignoringErrors(() => open(`http://${host}/open`));
    await ignoringErrors(() => link.click());
    // Comes last, because a navigation that succeeded would destroy the page that runs the other
    // attempts.
    await ignoringErrors(() => {
      location.href = `http://${host}/away`;
    });
  }, outsideAddress);
  // WebSockets and WebRTC aren't intercepted: the browser must block them even without the policy.
  await window.session.send('Page.setBypassCSP', { enabled: true });
  // The blocked navigation may still be in progress and abort the first reload.
  await vi.waitFor(() => page.reload(), { timeout: 60_000 });
  await page.evaluate(async (host) => {
    await new Promise((done) => {
      const socket = new WebSocket(`ws://${host}/bare`);
      // Either outcome ends the wait; whether anything got out is decided by `outsideTraffic`.
      socket.onerror = socket.onopen = done;
    });
    const call = new RTCPeerConnection({ iceServers: [{ urls: `stun:${host}` }] });
    // Without a data channel or media, the offer would give the browser no reason to gather
    // candidates and contact the STUN address. A null candidate marks the end of gathering.
    call.createDataChannel('x');
    const gathered = new Promise<void>((done) => {
      call.onicecandidate = ({ candidate }) => candidate ?? done();
    });
    await call.setLocalDescription(await call.createOffer());
    await gathered;
  }, outsideAddress);
  await window.session.send('Page.setBypassCSP', { enabled: false });
  await page.reload();

  expect(outsideTraffic).toEqual([]);
  expect(page.url()).toBe(address);
  // Polled, because `watchTargets` closes additional pages only after they have appeared.
  await expect.poll(() => page.context().pages()).toHaveLength(1);
  // Only the https link is passed on; the `open` call used http, which `openWindow` ignores.
  expect(vi.mocked(openExternal).mock.calls).toEqual([[`https://${outsideAddress}/link`]]);
});

it('grants the camera and the microphone, and nothing else', async () => {
  const states = await page.evaluate(() =>
    Promise.all(
      ['camera', 'microphone', 'geolocation', 'notifications'].map(
        async (name) => (await navigator.permissions.query({ name: name as 'geolocation' })).state,
      ),
    ),
  );
  expect(states).toEqual(['granted', 'granted', 'denied', 'denied']);
});

it('returns the paths of files and folders from the browser’s own chooser', async () => {
  const withChooser = async <T>(
    openDialog: () => Promise<T>,
    paths: string | string[],
  ): Promise<T> => {
    // The wait must begin before the dialog is opened, or the event could be missed. The dialog's
    // result is awaited only after the files are set, since it depends on them.
    const chooser = page.waitForEvent('filechooser');
    // A round trip ensures that the chooser interception is active.
    await page.title();
    const result = openDialog();
    await (await chooser).setFiles(paths);
    return result;
  };
  const filters = [{ name: 'Images', extensions: ['png'] }];
  const both = [join(folder, 'one', 'tea cup.png'), join(folder, 'two', 'tea cup.png')];
  expect(await withChooser(() => pickFiles({ filters, multiple: true, window }), both)).toEqual(
    both,
  );
  // Choosing nothing gives an empty list rather than an error.
  expect(await withChooser(() => pickFiles({ filters, window }), [])).toEqual([]);
  const inner = join(folder, 'one');
  expect(await withChooser(() => pickFolder({ title: 'Photographs', window }), inner)).toBe(inner);
});

it('restores its minimum size when it is made smaller', async () => {
  const getWindow = () =>
    window.session.send<{ windowId: number; bounds: object }>('Browser.getWindowForTarget');
  const { windowId } = await getWindow();
  // Only the width is below the minimum of 1100 × 700, so `growToMinimum` raises 640 to 1100 and
  // keeps the height of 800.
  const bounds = { width: 640, height: 800 };
  await window.session.send('Browser.setWindowBounds', { windowId, bounds });
  await expect.poll(getWindow).toMatchObject({ bounds: { width: 1100, height: 800 } });
});

it('reloads a crashed page', async () => {
  // A marker that a reload erases: `typeof before` is "boolean" in the old page and "undefined" in
  // the new one, while `api` must be there again.
  await page.evaluate('globalThis.before = true');
  // Not awaited, because the crashing page may never answer.
  window.session.send('Page.crash').catch(() => {});
  await vi.waitFor(
    async () => {
      // Uses the platform layer's session, as Playwright considers a crashed page unusable. Tests
      // from here on must not use `page`.
      const { result } = await window.session.send<{ result: { value: string } }>(
        'Runtime.evaluate',
        { expression: 'typeof before + typeof api' },
      );
      expect(result.value).toBe('undefinedobject');
    },
    { timeout: 60_000 },
  );
});

it('calls onClosed once, and drops later pushes', async () => {
  expect(onClosed).not.toHaveBeenCalled();
  // Destroying the page's target makes `openWindow` close the browser itself. The exit thus counts
  // as requested, and `onClosed` receives undefined instead of the crash error.
  await window.session.send('Page.close');
  await expect.poll(() => window.isOpen).toBe(false);
  window.push('sync:changed', 'late');
  // Closing a second time must neither fail nor call `onClosed` again. The shared window is gone
  // from here on, so later tests open their own.
  await window.close();
  expect(onClosed.mock.calls).toEqual([[undefined]]);
});

/** Creates a program that stands in for the browser, and makes the till use it. */
async function useBrowser(script: string): Promise<void> {
  const program = join(folder, 'browser.sh');
  await writeFile(program, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  vi.stubEnv('PELLUVO_BROWSER', program);
  onTestFinished(() => void vi.unstubAllEnvs());
}

const open = (built = 'page') =>
  openWindow({ pageDir: join(folder, built), mediaDir: () => mediaDir, onRequest, onClosed });

it('fills a screen that is too small for it', async () => {
  // `findBrowser()` is evaluated before `useBrowser` changes the variable, so it finds the real
  // browser and not this script. A screen of 1366 × 768 is smaller than the default 1440 × 900,
  // which makes `fillSmallScreen` maximise the window.
  await useBrowser(`exec "${findBrowser()}" "$@" "--screen-info={1366x768}"`);
  const small = await open();
  const getWindow = () => small.session.send('Browser.getWindowForTarget');
  await expect.poll(getWindow).toMatchObject({ bounds: { windowState: 'maximized' } });
  await small.close();
});

it.each([
  ['page-not-built', '', 'has not been built yet'],
  ['page', '/nowhere/browser', 'PELLUVO_BROWSER names "/nowhere/browser"'],
  ['page', process.execPath, 'The browser could not be started: '],
])('rejects with the reason when it cannot open: %s %s', async (built, browser, reason) => {
  // An empty string in the table unsets the variable. `process.execPath` is Node, a program that
  // exists but isn't a browser.
  vi.stubEnv('PELLUVO_BROWSER', browser || undefined);
  // Windows closed by earlier tests have already called it.
  onClosed.mockClear();
  await expect(open(built)).rejects.toThrow(reason);
  expect(onClosed).not.toHaveBeenCalled();
  vi.unstubAllEnvs();
});

it.runIf(process.platform === 'linux')(
  'asks for an update of a browser that is too old',
  async () => {
    // Responds to the first command, and then to nothing else, as the end of that browser is awaited.
    const version = '{"id":1,"result":{"product":"Edg/92.0.902.67"}}';
    await useBrowser(`printf '${version}\\0' >&4\nexec sleep 60`);
    await expect(open()).rejects.toThrow(/too old for Pelluvo \(version 92\)/);
  },
);

it('says so when the browser does not let it use the window', async () => {
  const refusal = 'allow "remote debugging"';
  await useBrowser(
    'echo "DevTools remote debugging is disallowed by the system admin." >&2\nexec sleep 60',
  );
  await expect(open()).rejects.toThrow(refusal);

  // Edge may not give the reason.
  await useBrowser('exec sleep 60');
  // Only these two are faked, so the child process and its streams keep working in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // The expectation is attached before the clock moves; otherwise the promise could reject while
  // nothing handles it.
  const refused = expect(open()).rejects.toThrow(refusal);
  await vi.advanceTimersByTimeAsync(60_000);
  await refused;
});
