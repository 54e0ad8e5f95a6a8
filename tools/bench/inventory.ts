// Opening the stock page with 20,000 products, against the same page with 500, which fill its list.
import { getDb } from '../../src/main/database/store';
import { ASHA, OWNER_PIN, openBusiness, startVendor } from '../../test/online';
import { startTill } from '../../test/till';
import { median, report } from './harness';

const ROUNDS = 9;

const server = await startVendor();
const till = await startTill({ window: true });
await till.ask('account:signup', ASHA);
await openBusiness(till, 'Corner Pantry');
const { page } = till;
await page.reload();
await page.getByText(ASHA.name).waitFor();
await page.keyboard.type(OWNER_PIN);
await page.getByText('No products in this category').waitFor();

const addProducts = (from: number, to: number) =>
  getDb().exec(`
    WITH RECURSIVE n(i) AS (SELECT ${from} UNION ALL SELECT i + 1 FROM n WHERE i < ${to})
    INSERT INTO products (id, sku, name, price, cost, stock_qty, created_at, updated_at)
      SELECT 'p' || i, 'SKU-' || i, 'Product ' || i, 4.5, 2, i % 40, 0, 0 FROM n`);

/** Runs `action` in the page and returns the time until a frame shows `text`. */
const timeUntil = (action: string, text: string) =>
  page.evaluate<number>(`new Promise((resolve) => {
    const start = performance.now();
    ${action};
    const poll = () => requestAnimationFrame(document.body.textContent.includes('${text}')
      ? () => resolve(performance.now() - start) : poll);
    poll();
  })`);

const SEARCH = `document.querySelector('[type=search]').focus();
  document.execCommand('insertText', false, 'duct 77')`;

async function measure(): Promise<{ opening: number; searching: number }> {
  const opening: number[] = [];
  const searching: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await timeUntil(`location.hash = '#/inventory/import'`, 'Choose a spreadsheet');
    opening.push(await timeUntil(`location.hash = '#/inventory'`, 'Product 1'));
    searching.push(await timeUntil(SEARCH, 'Product 77'));
  }
  return { opening: median(opening), searching: median(searching) };
}

// The searched product starts outside the first rows, so that it appears only as a result.
addProducts(1, 500);
const small = await measure();
addProducts(501, 20_000);
const large = await measure();
for (const step of ['opening', 'searching'] as const) {
  report({
    what: `${step} the stock page with 20,000 products`,
    till: large[step],
    baseline: small[step],
    unit: 'ms',
    against: 'the same with 500 products',
    target: 2,
  });
}
await till.stop();
await server.stop();
