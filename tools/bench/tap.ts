// From a tap on a product to its line on the ticket, against one frame of the screen.

import { getDb } from '../../src/main/database/store';
import { ASHA, OWNER_PIN, openBusiness, startVendor } from '../../test/online';
import { startTill } from '../../test/till';
import { median, report } from './harness';

const TAPS = 40;

const server = await startVendor();
const till = await startTill({ window: true });
await till.ask('account:signup', ASHA);
await openBusiness(till, 'Corner Pantry');
getDb().exec(`
  WITH RECURSIVE n(i) AS (SELECT 100 UNION ALL SELECT i + 1 FROM n WHERE i < 399)
  INSERT INTO products (id, sku, name, price, track_stock, created_at, updated_at)
    SELECT 'p' || i, 'SKU-' || i, 'Product ' || i, 4.5, 0, 0, 0 FROM n`);

const { page } = till;
await page.reload();
await page.getByText(ASHA.name).waitFor();
await page.keyboard.type(OWNER_PIN);
await page.getByRole('button', { name: 'Product 399' }).waitFor();

/** Runs in the page: from the tap's own time stamp to the end of the frame that shows the line. */
const watch = `(name) => {
  globalThis.shown = new Promise((resolve) => {
    const frameEnd = (then) => requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => then(performance.now());
      port2.postMessage(null);
    });
    addEventListener('click', ({ timeStamp }) => {
      const look = (now) =>
        document.querySelector('[aria-label="Quantity of ' + name + '"]')
          ? resolve(now - timeStamp)
          : frameEnd(look);
      frameEnd(look);
    }, { capture: true, once: true });
  });
}`;
const frame = `new Promise((resolve) => requestAnimationFrame((first) =>
  requestAnimationFrame((second) => resolve(second - first))))`;

const taps: number[] = [];
const frames: number[] = [];
for (let i = 0; i < TAPS; i++) {
  const name = `Product ${100 + i}`;
  const tile = page.getByRole('button', { name }).first();
  await tile.scrollIntoViewIfNeeded();
  const box = await tile.boundingBox();
  if (!box) throw new Error(`${name} is not on the screen.`);
  await page.evaluate(`(${watch})(${JSON.stringify(name)})`);
  await page.mouse.click(box.x + box.width / 2, box.y + box.height / 2);
  taps.push(await page.evaluate<number>('shown'));
  frames.push(await page.evaluate<number>(frame));
}
report({
  what: 'from a tap on a tile to its line on the ticket',
  till: median(taps),
  least: median(frames),
  unit: 'ms',
  against: 'one frame of the screen',
  reach: 2,
});
await till.stop();
await server.stop();
