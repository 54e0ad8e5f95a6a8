// Payloads that ignore their types: each is refused with a plain message and stores nothing.
import { INVALID_NUMBER } from '@shared/money';
import type { RouteName } from '@shared/routes';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { openShop } from '../../test/shop';
import { startTill, type TestTill } from '../../test/till';
import { closeDb, getDb } from './database/store';
import { downloadsDir } from './platform/app';
import { loginVerifiedOwner, provisionOwner } from './services/accounts/override';

/**
 * The reply for errors that have no message of their own; the real cause goes to the log instead.
 */
const GENERIC = 'Something went wrong.';
const line = { name: 'Tea', qty: 1, unitPrice: 3 };
const cart = { businessType: 'retail', mode: 'retail', lines: [line] } as const;
const tea = { id: 'tea', name: 'Tea', price: 3 };
/**
 * `bill` is the order saved in `beforeAll`, so a refused payment is due to its bad field and not
 * to a missing order.
 */
const payment = { orderId: 'bill', method: 'cash', amount: 1 };

let till: TestTill;
let owner: string;

// An owner passes the rank checks, so the refusals below come from the handlers.
beforeAll(async () => {
  till = await startTill();
  await openShop(till);
  const result = loginVerifiedOwner(provisionOwner({ id: 'o', name: 'Ora', email: 'o@shop.test' }));
  if (result.ok) owner = result.session.token;
  await till.ask('catalog:saveProduct', tea, owner);
  await till.ask('orders:save', { ...cart, id: 'bill' }, owner);
});
afterAll(() => till.stop());

/**
 * Whole rows are compared, so a changed column shows up as well as an added or removed row.
 */
const snapshot = () =>
  ['users', 'products', 'inventory_moves', 'orders', 'order_items', 'payments', 'settings'].map(
    (table) => getDb().prepare(`SELECT * FROM ${table}`).all(),
  );

// Most rows spoil one field of a valid payload. Others pass values that look fine alone: 1e7 × 1e7
// makes a line of 1e14. The two `sys:showItem` paths both begin with the Downloads path, yet one
// is a sibling folder with a longer name and the other climbs out through `..`, so comparing the
// start of the text would not be enough.
it.each<[RouteName, unknown, string]>([
  ['catalog:saveProduct', null, 'A product needs a name.'],
  ['catalog:saveProduct', { ...tea, name: {} }, 'A product needs a name.'],
  ['catalog:saveProduct', { ...tea, description: ['a'] }, GENERIC],
  ['catalog:saveProduct', { ...tea, cost: 'junk' }, INVALID_NUMBER],
  ['catalog:saveProduct', { ...tea, id: 'new', price: 1e12 }, INVALID_NUMBER],
  ['catalog:saveProduct', { ...tea, taxRate: Number.NaN }, INVALID_NUMBER],
  ['stock:adjust', { productId: 'tea', delta: -1e308, reason: 'waste' }, INVALID_NUMBER],
  ['orders:save', { ...cart, lines: 5 }, GENERIC],
  ['orders:save', { ...cart, mode: null }, GENERIC],
  ['orders:save', { ...cart, id: '' }, GENERIC],
  ['orders:save', { ...cart, lines: [{ ...line, qty: 1e7, unitPrice: 1e7 }] }, INVALID_NUMBER],
  ['orders:save', { ...cart, lines: [{ ...line, seat: 'junk' }] }, INVALID_NUMBER],
  [
    'orders:save',
    { ...cart, lines: [{ ...line, modifiers: [{ name: {}, priceDelta: 1 }] }] },
    GENERIC,
  ],
  ['orders:tender', { ...payment, amount: 1e300 }, INVALID_NUMBER],
  ['orders:tender', { ...payment, tip: Number.POSITIVE_INFINITY }, INVALID_NUMBER],
  ['orders:tender', { ...payment, tip: -1 }, 'A tip cannot be negative.'],
  ['orders:tender', { ...payment, meta: 'junk' }, GENERIC],
  ['settings:set', 'junk', GENERIC],
  ['sys:openExternal', { url: 'junk' }, 'Invalid URL'],
  ['sys:openExternal', { url: 'http://shop.test' }, 'Refusing to open a non-HTTPS link.'],
  ['sys:showItem', { path: `${downloadsDir()}-old/bill.pdf` }, 'That file is not in Downloads.'],
  ['sys:showItem', { path: `${downloadsDir()}/../bill.pdf` }, 'That file is not in Downloads.'],
  ['staff:delete', { id: ['owner_o'] }, GENERIC],
])('refuses %s with %j', async (name, payload, error) => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Spying again on a method that is already spied on returns the same spy, so calls from the
  // previous case must be cleared.
  log.mockClear();
  const before = snapshot();
  // The exact match also rules out a `code`, which `dispatch` adds when it refuses access itself.
  expect(await till.invoke(name, payload as never, owner)).toEqual({ ok: false, error });
  expect(snapshot()).toEqual(before);
  // An unexpected error is logged once for the maintainer; a refusal with its own message is not
  // logged.
  expect(log).toHaveBeenCalledTimes(error === GENERIC ? 1 : 0);
});

// Must stay last, because it removes a trigger and damages the product that the cases above rely
// on.
it('still sells a product whose row already holds a bad number', async () => {
  // The trigger has to go first, as it guards updates of this table.
  getDb().exec(`DROP TRIGGER guard_products_update; UPDATE products SET cost = 'junk'`);
  // Makes the sale run on a newly opened database that already contains the bad row.
  closeDb();
  const sale = { ...cart, lines: [{ ...line, productId: 'tea' }] };
  const { id } = await till.ask('orders:save', sale, owner);
  await till.ask('orders:tender', { orderId: id, method: 'cash', amount: 5 }, owner);
  // The product was saved without stock and the adjustment above was refused, so selling 1 takes
  // it from 0 to -1.
  expect(await till.ask('catalog:product', { id: 'tea' }, owner)).toMatchObject({ stockQty: -1 });
});
