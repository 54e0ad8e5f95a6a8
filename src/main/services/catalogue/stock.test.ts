import { isoDay } from '@shared/days';
import type { ProductInput } from '@shared/routes/catalog';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openShop, type ShopTokens } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { sql } from '../../database/sql';
import { loginVerifiedOwner, provisionOwner } from '../accounts/override';

let till: TestTill;
let shop: ShopTokens;
/** The owner's sessions in the two branches. */
let main: string;
let north: string;
let northId: string;

beforeAll(async () => {
  till = await startTill();
  shop = await openShop(till);
  const owner = provisionOwner({ id: 'o1', name: 'Ora', email: 'o@shop.test' });
  const signInAt = (branchId?: string) => {
    const result = loginVerifiedOwner(owner, branchId);
    if (!result.ok) throw new Error(result.error);
    return result.session.token;
  };
  main = signInAt();
  northId = (await till.ask('branches:create', { name: 'North' }, main)).id;
  north = signInAt(northId);
});
afterAll(() => till.stop());

const save = (input: Partial<ProductInput>, at = main) =>
  till.ask('catalog:saveProduct', { name: 'Thing', price: 1, ...input }, at);
const adjust = (productId: string, delta: number, reason: string, rest: object = {}, at = main) =>
  till.ask('stock:adjust', { productId, delta, reason, ...rest }, at);
const read = (id: string, at = main) => till.ask('catalog:product', { id }, at);
const moves = async (productId: string, at = main) =>
  (await till.ask('stock:history', { productId }, at)).map(({ reason, delta }) => [reason, delta]);
const batches = async (productId: string, at = main) =>
  (await till.ask('stock:batches', { productId }, at)).map(({ qtyLeft, expiryDate }) => [
    qtyLeft,
    expiryDate,
  ]);

it('keeps stock and moves separate per branch', async () => {
  const { id } = await save({ stockQty: 5 }, north);
  const both = async () => [(await read(id, main))?.stockQty, (await read(id, north))?.stockQty];
  expect(await both()).toEqual([0, 5]);
  await adjust(id, 4, 'delivery', {}, main);
  await save({ id, stockQty: 3 }, north);
  await adjust(id, -6, 'waste', {}, north);
  expect(await both()).toEqual([4, -3]);
  await till.ask('stock:set', { productId: id, qty: 2, reason: 'count' }, north);
  expect(await both()).toEqual([4, 2]);
  expect(await moves(id, main)).toEqual([['delivery', 4]]);
  expect(await moves(id, north)).toEqual([
    ['count', 5],
    ['waste', -6],
    ['edit', -2],
    ['opening', 5],
  ]);
  expect([await batches(id, main), await batches(id, north)]).toEqual([[[4, null]], [[2, null]]]);

  const sees = async (at: string) =>
    (await till.ask('catalog:products', { search: 'Only north' }, at)).total;
  await save({ name: 'Only north', sharedAllBranches: false }, north);
  expect([await sees(main), await sees(north)]).toEqual([0, 1]);
});

it('sells the earliest expiry first and refills that batch on a refund', async () => {
  const { id } = await save({});
  await adjust(id, 4, 'delivery', { expiry: null });
  await adjust(id, 6, 'delivery', { expiry: '2030-01-10' });
  expect((await read(id))?.expiryDate).toBe('2030-01-10');
  await adjust(id, -7, 'sale');
  expect(await batches(id)).toEqual([[3, null]]);
  expect((await read(id))?.expiryDate).toBeNull();
  await adjust(id, 2, 'refund');
  await adjust(id, 5, 'delivery', { expiry: '2031-02-30' });
  expect(await batches(id)).toEqual([
    [2, '2030-01-10'],
    [3, null],
    [5, null],
  ]);
  await adjust(id, 1, 'delivery', { expiry: '2029-12-01' }, north);
  await adjust(id, -13, 'sale');
  await adjust(id, 5, 'delivery');
  expect(await batches(id), 'the shortfall of 3 is covered first').toEqual([[2, null]]);
});

it('warns each branch of its own goods that expire', async () => {
  const expired = isoDay(-1);
  const { id } = await save({ name: 'Syrup', stockQty: 3, expiryDate: expired });
  const storedExpiry = () => sql('SELECT expiry_date FROM products WHERE id = ?').pluck().get(id);
  const shownAt = async (at: string) => {
    const { expiring } = await till.ask('catalog:alerts', null, at);
    return [(await read(id, at))?.expiryDate, expiring.some((product) => product.id === id)];
  };
  expect(await shownAt(north), 'has none').toEqual([null, false]);
  sql('INSERT INTO branch_stock VALUES (?, ?, 2)').run(id, northId);
  expect(await shownAt(north), 'not in batches yet').toEqual([expired, true]);
  sql('DELETE FROM branch_stock WHERE product_id = ?').run(id);
  await adjust(id, 5, 'delivery', { expiry: '2031-01-31' }, north);
  expect(await shownAt(north)).toEqual(['2031-01-31', false]);
  expect(await shownAt(main)).toEqual([expired, true]);

  await save({ id, name: 'Cough syrup', expiryDate: '2031-01-31' }, north);
  expect([await batches(id), storedExpiry()]).toEqual([[[3, expired]], expired]);
  await save({ id, trackStock: false, expiryDate: '2031-01-31' }, north);
  expect(storedExpiry(), 'no longer counted').toBe(expired);
  await save({ id, trackStock: false, expiryDate: null }, north);
  expect(storedExpiry(), 'cleared by hand').toBeNull();
});

it('applies an expiry saved with a product to the right batch', async () => {
  const { id } = await save({ trackStock: false, stockQty: 12, expiryDate: '2030-05-01' });
  expect(await batches(id)).toEqual([]);
  await save({ id });
  expect(await till.ask('stock:batches', { productId: id }, main)).toMatchObject([
    { number: 1, qtyIn: 12, expiryDate: '2030-05-01', note: 'Stock on hand when batches started' },
  ]);
  await save({ id, expiryDate: '2030-06-01' });
  expect(await batches(id)).toEqual([[12, '2030-06-01']]);
  await save({ id, stockQty: 15, expiryDate: '2031-01-31' });
  await save({ id, expiryDate: '2032-01-01' });
  const [first, second] = await till.ask('stock:batches', { productId: id }, main);
  expect([first, second]).toMatchObject([
    { qtyLeft: 12, expiryDate: '2030-06-01' },
    { qtyLeft: 3, expiryDate: '2031-01-31', receivedBy: 'Ora' },
  ]);
  await save({ id, trackStock: false, expiryDate: null });
  await save({ id });
  expect((await read(id))?.expiryDate, 'tracked again').toBe('2030-06-01');
  await till.ask('stock:batchExpiry', { batchId: first?.id ?? '', expiry: '' }, shop.manager);
  await save({ id, expiryDate: '2033-01-01' }, north);
  expect((await read(id))?.expiryDate, 'the north branch has no stock of it').toBe('2031-01-31');
  const gone = await till.invoke('stock:batchExpiry', { batchId: 'gone' }, shop.manager);
  expect(gone).toMatchObject({ error: 'That batch no longer has stock.' });
});

it('writes nothing when adjusting the stock of an unknown product', async () => {
  const rows = () =>
    sql('SELECT (SELECT count(*) FROM inventory_moves), (SELECT count(*) FROM branch_stock)').get();
  const before = rows();
  expect(await adjust('gone', 2, 'refund', {}, north)).toBeNull();
  const counted = { productId: 'gone', qty: 2, reason: 'count' };
  expect(await till.invoke('stock:set', counted, north)).toMatchObject({
    error: 'Product not found.',
  });
  expect(rows()).toEqual(before);
});

it('takes goods that one branch alone sells from its stock, and back, wherever the bill is', async () => {
  const onlyNorth = { sharedAllBranches: false, stockQty: 9 };
  const milk = await save({ name: 'North milk', ...onlyNorth }, north);
  const latte = await save({ name: 'Latte', recipe: [{ productId: milk.id, qty: 2 }] }, north);
  const lines = [milk, latte].map(({ id, name }) => ({
    productId: id,
    name,
    qty: 1,
    unitPrice: 1,
  }));
  const cart = { businessType: 'retail', mode: 'retail', lines } as const;
  const { id: orderId } = await till.ask('orders:save', cart, north);
  await till.ask('orders:tender', { orderId, method: 'cash', amount: 5 }, main);
  expect([await moves(milk.id, main), (await read(milk.id, north))?.stockQty]).toEqual([[], 6]);
  await till.ask('orders:refund', { orderId, amount: 1, reason: 'Sour', restock: true }, main);
  const back = { productId: milk.id, qty: 1, reason: 'Unwanted', restocked: true };
  await till.ask('returns:record', back, main);
  expect([await moves(milk.id, main), (await read(milk.id, north))?.stockQty]).toEqual([[], 8]);
  expect(await moves(latte.id, main), 'shared goods stay where they are').toEqual([
    ['refund', 1],
    ['sale', -1],
  ]);
});

it('lists the branch’s low-stock and expiry alerts', async () => {
  const token = north;
  const add = (name: string, rest: Partial<ProductInput>) =>
    save({ name, sharedAllBranches: false, ...rest }, token);
  await add('Short by 1', { stockQty: 2, lowStock: 3 });
  await add('Short by 5', { stockQty: 0, lowStock: 5 });
  await add('No level', { stockQty: 0 });
  await add('Not counted', { trackStock: false, lowStock: 5, expiryDate: isoDay(-1) });
  await add('In 30 days', { stockQty: 9, expiryDate: isoDay(30) });
  await add('In 31 days', { stockQty: 9, expiryDate: isoDay(31) });
  await add('Sold out', { stockQty: 0, expiryDate: isoDay(1) });
  const alerts = await till.ask('catalog:alerts', null, token);
  expect(alerts.lowStock.map(({ name }) => name)).toEqual(['Short by 5', 'Short by 1']);
  expect(alerts.expiring.map(({ name, daysLeft }) => [name, daysLeft])).toEqual([
    ['Not counted', -1],
    ['In 30 days', 30],
  ]);
  const low = (await till.ask('stock:low', null, token)).map(({ name }) => name);
  expect(low).toEqual(expect.arrayContaining(['No level', 'Sold out', 'Short by 5']));
  expect(low).not.toContain('Not counted');
  expect(low.at(-1)).toBe('Short by 1');
});

it('filters the stock log by direction, search text and time', async () => {
  const soap = await save({ name: 'Soap 5%', stockQty: 8 });
  await adjust(soap.id, -1, 'damage');
  await till.ask('stock:adjust', { productId: soap.id, delta: 2, reason: 'odd' }, shop.manager);
  const log = async (query: object) =>
    (await till.ask('stock:log', { search: '5%', ...query }, main)).map(({ delta, by }) => [
      delta,
      by,
    ]);
  expect(await log({})).toEqual([
    [2, 'Noor'],
    [-1, 'Ora'],
    [8, 'Ora'],
  ]);
  expect(await log({ kind: 'out' })).toEqual([[-1, 'Ora']]);
  expect(await log({ kind: 'in', limit: 1 })).toEqual([[2, 'Noor']]);
  expect(await log({ search: 'noor', limit: 0 })).toEqual([[2, 'Noor']]);
  expect(await log({ to: 1 })).toEqual([]);
  sql('DELETE FROM products WHERE id = ?').run(soap.id);
  sql('UPDATE inventory_moves SET user_id = NULL WHERE product_id = ?').run(soap.id);
  const [last] = await till.ask('stock:log', { limit: 1 }, main);
  expect(last).toMatchObject({
    productName: 'Deleted product',
    unit: 'each',
    by: 'Another till or the system',
  });
});

it('reports stock and sales per dealer', async () => {
  const goods = {
    acme: await save({ name: 'Pan', dealer: 'Acme', cost: 2, stockQty: 10 }),
    late: await save({ name: 'Pot', dealer: 'acme', cost: 3, trackStock: false }),
    none: await save({ name: 'Lid', cost: 1, stockQty: 1 }),
  };
  const sell = async (productId: string, qty: number, settle = true) => {
    const lines = [{ productId, name: 'Line', qty, unitPrice: 5 }];
    const cart = { businessType: 'retail', mode: 'retail', lines } as const;
    const order = await till.ask('orders:save', cart, north);
    if (settle) {
      const paid = { orderId: order.id, method: 'cash', amount: order.total };
      await till.ask('orders:tender', paid, north);
    }
  };
  await till.ask('settings:set', { taxRate: 0 }, main);
  await sell(goods.acme.id, 3);
  await sell(goods.acme.id, 1);
  await sell(goods.acme.id, 50, false);
  await sell(goods.late.id, 9);
  await sell(goods.none.id, 20);
  await till.ask('catalog:deleteProduct', { id: goods.late.id }, main);

  const { dealers } = await till.ask('dealers:report', null, main);
  const acme = { stockQty: 10, stockValue: 20, soldQty: 4, sales: 20, cost: 8, bills: 2 };
  expect(dealers).toMatchObject([
    { dealer: 'acme', products: 0, stockQty: 0, stockValue: 0, soldQty: 9, sales: 45, cost: 27 },
    { dealer: 'Acme', products: 1, ...acme },
    { dealer: '', soldQty: 20, sales: 100, bills: 1 },
  ]);
  expect(await till.ask('dealers:names', null, main)).toEqual(['Acme', 'acme']);
  const products = (dealer: string, rest: object = {}) =>
    till.ask('dealers:products', { dealer, ...rest }, main);
  const pan = { id: goods.acme.id, name: 'Pan', unit: 'each', stockQty: 10 };
  expect(await products(' Acme ')).toEqual([{ ...pan, soldQty: 4, sales: 20, cost: 8 }]);
  expect(await products('Acme', { to: 1 })).toEqual([{ ...pan, soldQty: 0, sales: 0, cost: 0 }]);
  expect((await products(''))[0]).toMatchObject({ name: 'Lid', sales: 100 });
});

it.each(['refund', 'return'])(
  'restocks a %s past empty batches that expired before the sale',
  async (kind) => {
    const { id: productId } = await save({});
    const saleDay = isoDay(-10);
    await adjust(productId, 5, 'delivery', { expiry: isoDay(-11) });
    await adjust(productId, -5, 'waste');
    await adjust(productId, 2, 'delivery', { expiry: saleDay });
    await adjust(productId, 5, 'delivery', { expiry: isoDay(90) });
    const lines = [{ productId, name: 'Milk', qty: 3, unitPrice: 1 }];
    const cart = { businessType: 'retail', mode: 'retail', lines } as const;
    const { id: orderId, orderNo } = await till.ask('orders:save', cart, main);
    await till.ask('orders:tender', { orderId, method: 'cash', amount: 5 }, main);
    sql('UPDATE orders SET closed_at = ? WHERE id = ?').run(
      Date.parse(`${saleDay}T12:00`),
      orderId,
    );

    const reason = 'Unwanted';
    if (kind === 'refund') {
      await till.ask('orders:refund', { reason, orderId, amount: 3, restock: true }, main);
    } else {
      const receiptNo = `#${orderNo}`;
      await till.ask(
        'returns:record',
        { reason, qty: 3, productId, receiptNo, restocked: true },
        main,
      );
    }
    // The batch that was still good on the day of the sale is refilled, although it has expired since.
    const refilled = [
      [2, saleDay],
      [5, isoDay(90)],
    ];
    expect(await batches(productId)).toEqual(refilled);
  },
);

it('refills no expired batch with a return that names no receipt', async () => {
  const { id: productId } = await save({});
  await adjust(productId, 5, 'delivery', { expiry: isoDay(-11) });
  await adjust(productId, -5, 'waste');
  await adjust(productId, 5, 'delivery', { expiry: isoDay(90) });
  await adjust(productId, -3, 'waste');
  await till.ask(
    'returns:record',
    { reason: 'Unwanted', qty: 2, productId, restocked: true },
    main,
  );
  expect(await batches(productId)).toEqual([[4, isoDay(90)]]);
});

it('keeps the noise of fractions out of the stock', async () => {
  const { id: productId } = await save({ stockQty: 0.3 });
  for (let cut = 0; cut < 3; cut++) await adjust(productId, -0.1, 'waste');
  expect(sql('SELECT stock_qty FROM products WHERE id = ?').pluck().get(productId)).toBe(0);
});
