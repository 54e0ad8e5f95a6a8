// Time from a tap on a product to its line on the ticket, against one display frame.

import { getDb } from '../../src/main/database/store';
import { ASHA, OWNER_PIN, openBusiness, startVendor } from '../../test/online';
import { startTill } from '../../test/till';
import { median, report } from './harness';

/**
 * Taps 40 product tiles in the till's real window and compares the mean duration of a tap with the
 * length of a display frame. For each tap, `watch` is installed in the page first, then the mouse
 * clicks, then the stored promise `shown` is read. A tap whose line is missing from the next frame
 * stops the bench. The products are written straight to the database, so the page is reloaded and
 * signed in again before the first tap.
 */
const TAPS = 40;

const server = await startVendor();
const till = await startTill({ window: true });
await till.ask('account:signup', ASHA);
await openBusiness(till, 'Corner Pantry');
// Creates Product 100 to 399. With three digits throughout, no name is the beginning of another,
// which matters because role look-ups by name match substrings.
getDb().exec(`
  WITH RECURSIVE n(i) AS (SELECT 100 UNION ALL SELECT i + 1 FROM n WHERE i < 399)
  INSERT INTO products (id, sku, name, price, track_stock, created_at, updated_at)
    SELECT 'p' || i, 'SKU-' || i, 'Product ' || i, 4.5, 0, 0, 0 FROM n`);

const { page } = till;
await page.reload();
await page.getByText(ASHA.name).waitFor();
await page.keyboard.type(OWNER_PIN);
await page.getByRole('button', { name: 'Product 399' }).waitFor();

/** Runs in the page: measures the tap's duration and checks that the next frame shows the line. */
const watch = `(name) => {
  globalThis.shown = Promise.all([
    new Promise((resolve) => {
      new PerformanceObserver((list, observer) => {
        const tap = list.getEntries().find((entry) => entry.name === 'click');
        if (!tap) return;
        observer.disconnect();
        resolve(tap.duration);
      }).observe({ type: 'event', durationThreshold: 16 });
      // The browser doesn't report events shorter than 16 ms.
      setTimeout(resolve, 1000, 16);
    }),
    new Promise((resolve) => {
      addEventListener('click', () => requestAnimationFrame(() =>
        resolve(document.querySelector('[aria-label="Quantity of ' + name + '"]') !== null)
      ), { once: true });
    }),
  ]);
}`;
/**
 * Subtracts the timestamps of two successive frames, about 16.7 ms on a 60 Hz display.
 */
const frame = `new Promise((resolve) => requestAnimationFrame((first) =>
  requestAnimationFrame((second) => resolve(second - first))))`;

const taps: number[] = [];
const frames: number[] = [];
for (let i = 0; i < TAPS; i++) {
  // A different product for each tap, so the line looked for can't be left over from an earlier
  // one.
  const name = `Product ${100 + i}`;
  const tile = page.getByRole('button', { name }).first();
  await tile.scrollIntoViewIfNeeded();
  // Read after scrolling, since the box is relative to the viewport and scrolling would move the
  // tile away from it.
  const box = await tile.boundingBox();
  if (!box) throw new Error(`${name} is not on the screen.`);
  // `watch` stores its promise instead of returning it. Otherwise `evaluate` would wait here for a
  // click that comes later.
  await page.evaluate(`(${watch})(${JSON.stringify(name)})`);
  // Goes through the browser's input handling, because a click dispatched by script creates no
  // event timing entry.
  await page.mouse.click(box.x + box.width / 2, box.y + box.height / 2);
  const [duration, isShown] = await page.evaluate<[number, boolean]>('shown');
  if (!isShown) throw new Error(`The first frame after the tap did not show ${name}.`);
  taps.push(duration);
  frames.push(await page.evaluate<number>(frame));
}
// With 28 taps of 16 ms and 12 of 24 ms, the mean is 18.4 ms, where the median would say 16.
report({
  what: 'from a tap on a tile to its line on the ticket',
  // Durations are rounded to 8 ms, so the mean is more precise than the median.
  till: taps.reduce((sum, tap) => sum + tap, 0) / TAPS,
  baseline: median(frames),
  unit: 'ms',
  against: 'one frame of the screen',
  target: 2,
});
await till.stop();
await server.stop();
