// Tests hidden pages: screenshots, PDFs, and isolation from scripts and the network.
import { readdirSync, readFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { configureShell } from './app';
import { closePages, withOffscreen } from './pages';

/**
 * These tests run real documents through `withOffscreen` in a headless browser that starts on
 * first use and is then shared. Its profile lies in a temporary folder, so `configureShell` must
 * run before the first page is requested. At the end the browser is closed before that folder is
 * deleted.
 */
let folder: string;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'pages-'));
  configureShell({ userData: folder, headless: true });
});

afterAll(async () => {
  await closePages();
  await rm(folder, { recursive: true, force: true });
});

it('captures every row of a tall document at the requested scale', async () => {
  const stripes = ['#000', '#fff', '#f00']
    .map((colour) => `<div style="height:3000px;background:${colour}"></div>`)
    .join('');
  const { data, width, height } = await withOffscreen(
    async (page) => {
      await page.load(`<body style="margin:0">${stripes}`);
      const tall = await page.run<number>('Promise.resolve(document.body.scrollHeight)');
      return page.capture({ x: 0, y: 0, width: 220, height: tall });
    },
    { width: 220, scale: 384 / 220 },
  );
  // The three stripes are 9000 CSS pixels tall, and 9000 × 384 / 220 = 15709.09, so 15709 rows of
  // 384 pixels with four bytes each.
  expect([width, height, data.length]).toEqual([384, 15709, 384 * 15709 * 4]);
  const middleOf = (stripe: number) => {
    // Sampling mid-stripe (rows 2618, 7855 and 13091) avoids blended edges and reveals rows that
    // are missing, repeated or shifted.
    const row = Math.round((stripe + 0.5) * 3000 * (384 / 220));
    return [...data.subarray(row * width * 4, row * width * 4 + 4)];
  };
  expect([0, 1, 2].map(middleOf)).toEqual([
    [0, 0, 0, 255],
    [255, 255, 255, 255],
    [255, 0, 0, 255],
  ]);
});

it('creates a PDF of the requested size', async () => {
  const pdf = await withOffscreen(async (page) => {
    await page.load('<p>Total 12.00</p>');
    return page.pdf({ size: { width: 80, height: 127 }, margins: false });
  });
  // The size is in millimetres and the MediaBox in points: 80 mm is about 226.8 and 127 mm is
  // exactly 360. Latin-1 maps each byte to one character, so binary content can't break the match.
  expect(pdf.toString('latin1')).toMatch(/^%PDF-[\s\S]*\/MediaBox \[0 0 22[67][.\d]* 360\]/);
});

it('blocks scripts in the document and network requests', async () => {
  const requests: string[] = [];
  // The server really listens, so a request that slipped through would be recorded rather than
  // fail unnoticed.
  const server = createServer((request, response) => {
    requests.push(request.url ?? '');
    response.end();
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const title = await withOffscreen(async (page) => {
    await page.load(`<title>bill</title><script>document.title = 'changed'</script>
      <img src="${address}/image"><link rel="stylesheet" href="${address}/style">`);
    return page.run('document.title');
  });
  server.close();
  expect(title).toBe('bill');
  expect(requests).toEqual([]);
});

it('rethrows an error from the page, and restarts the browser after it was closed', async () => {
  // The work runs twice, because any failure is retried once; the second attempt's error is the
  // one that arrives here.
  await expect(withOffscreen((page) => page.run('nothing.here'))).rejects.toThrow(
    'nothing is not defined',
  );
  await closePages();
  expect(await withOffscreen((page) => page.run('1 + 1'))).toBe(2);
});

describe.runIf(process.platform === 'linux')('recovery', () => {
  afterEach(() => vi.useRealTimers());

  /** Kills the page processes of this test's browser, which are recognised by its profile folder. */
  function killPageProcesses(): void {
    for (const pid of readdirSync('/proc').filter((name) => /^\d+$/.test(name))) {
      try {
        const command = readFileSync(`/proc/${pid}/cmdline`, 'utf8');
        // Only renderers are killed. The browser process survives, so the crash must be noticed
        // through the page's own event.
        if (command.includes('--type=renderer') && command.includes(folder)) {
          process.kill(Number(pid), 'SIGKILL');
        }
      } catch {
        // The process exited after it was listed.
      }
    }
  }

  /** Work that never finishes on its first `failures` attempts, during which `disrupt` is called. */
  function runDisrupted(failures: number, disrupt: () => unknown) {
    // Counted outside the work, so that the number survives the retry.
    let attempts = 0;
    return withOffscreen(async (page) => {
      await page.load('<p>Total 12.00</p>');
      if (++attempts > failures)
        return `${await page.run('document.body.innerText')} on attempt ${attempts}`;
      // Storing `resolve` on the window keeps the promise from being garbage collected, which
      // would end the command early.
      const pending = page.run('new Promise((resolve) => { window.keep = resolve })');
      disrupt();
      return pending;
    });
  }

  it.each([
    ['crashes', killPageProcesses],
    ['hangs', () => vi.advanceTimersByTime(120_000)],
  ])('lays the document out once more when the page %s, then gives up', async (_, disrupt) => {
    // With the clock stopped, the timeout can't hide a crash that went unnoticed.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    expect(await runDisrupted(1, disrupt)).toBe('Total 12.00 on attempt 2');
    await expect(runDisrupted(2, disrupt)).rejects.toThrow(
      'could not be laid out. Please try again.',
    );
  });

  it('does not restart the browser for work that was interrupted by shutdown', async () => {
    // `closePages` raises its counter before closing the browser, so the failure is rethrown. A
    // retry would succeed as attempt 2, and this expectation would fail.
    await expect(runDisrupted(1, closePages)).rejects.toThrow();
  });
});
