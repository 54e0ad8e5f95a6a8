// Catalogue, stock, staff and menu sync between a real till and the practice server.
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { isoDay } from '@shared/days';
import type { ProductInput } from '@shared/routes/catalog';
import type { ImportOptions } from '@shared/routes/import';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { type LinkedTill, selectAll, sell, startLinkedTill } from '../../../../../test/linked-till';
import { ASHA, holdResponse, OWNER_PIN, openBusiness } from '../../../../../test/online';
import { signIn } from '../../../../../test/shop';
import { getMedia } from '../../../../../tools/vendor-server/services/catalogue';
import { getStaff } from '../../../../../tools/vendor-server/services/staff';
import { closeDb, mediaDir } from '../../../database/store';
import { hashSecret } from '../../core/credentials';
import { syncService } from '../service';
import { collect } from './collect';

let shop: LinkedTill;
beforeEach(async () => {
  shop = await startLinkedTill('restaurant');
});
afterEach(() => shop.stop());

const PATH = '/v1/sync/catalog';
const sync = () => shop.till.ask('catalog:syncNow', null, shop.token);
const getProduct = (id: string) => shop.till.ask('catalog:product', { id }, shop.token);
const saveTea = (fields: Partial<ProductInput> = {}) =>
  shop.till.ask(
    'catalog:saveProduct',
    { id: 'tea', name: 'Tea', price: 10, ...fields },
    shop.token,
  );
const sellTea = () => sell(shop.till, shop.token, { productId: 'tea' });
const sendElsewhere = (body: object) => shop.post(PATH, { since: 1e9, ...body });
const teaOnServer = async () => ((await shop.post(PATH, { since: 0 })).products as object[])[0];

/** The server takes the next request, but its response never arrives. */
function loseNextResponse(): void {
  shop.server.intercept = async ({ body }) => {
    shop.server.intercept = null;
    await shop.post(PATH, body);
    return { status: 502, body: '' };
  };
}

async function syncWhile(change: () => Promise<unknown>) {
  const held = holdResponse(shop.server, PATH);
  const run = sync();
  await held.reached;
  await change();
  held.release();
  return run;
}

function replyWith(body: object) {
  shop.server.intercept = () => ({ body });
  return sync();
}

it('counts each sale once, whichever response is lost', async () => {
  await saveTea({ stockQty: 10 });
  for (let sale = 0; sale < 2; sale++) {
    await sellTea();
    loseNextResponse();
    expect(await sync()).toEqual({
      ok: false,
      sent: 0,
      received: 0,
      error: 'The server answered 502.',
    });
    await sellTea();
    await sync();
  }
  await sendElsewhere({ moves: [{ id: 'theirs', product_id: 'tea', delta: -3 }] });
  await syncWhile(sellTea);
  expect((await getProduct('tea'))?.stockQty).toBe(2);
  await sync();
  expect(await teaOnServer()).toMatchObject({ stock_qty: 2 });
  expect(await sync()).toEqual({ ok: true, sent: 0, received: 0 });
});

it('counts the stock of a new product once when it is edited after a lost response', async () => {
  await sync();
  // One more than a round holds, so that the edited product has to wait for the second round.
  const rows = Array.from({ length: 301 }, (_, n) => `Jam ${n},10,5`);
  const filePath = join(shop.till.userData, 'jams.csv');
  writeFileSync(filePath, ['Name,Price,Stock', ...rows].join('\n'));
  const mapping = { name: 'Name', price: 'Price', stockQty: 'Stock' };
  await shop.till.ask('import:run', { filePath, mapping, matchOn: 'name' } as never, shop.token);
  const id = String(selectAll(`products WHERE name = 'Jam 0'`)[0]?.id);
  await sell(shop.till, shop.token, { productId: id });
  loseNextResponse();
  await sync();
  await sell(shop.till, shop.token, { productId: id });
  await shop.till.ask('catalog:saveProduct', { id, name: 'Jam 0', price: 12 }, shop.token);
  await sync();
  await sync();
  expect((await getProduct(id))?.stockQty).toBe(3);
});

it('takes goods off stock that were sold before their product arrived', async () => {
  const products = [
    { id: 'tea', sku: 'T', name: 'Tea', stock_qty: 10, track_stock: 1 },
    { id: 'wash', sku: 'W', name: 'Wash', stock_qty: 0, track_stock: 0 },
  ];
  await sendElsewhere({ products });
  for (const productId of ['tea', 'wash', 'stay:night']) {
    await sell(shop.till, shop.token, { productId, qty: 3 });
  }
  const { id: orderId } = await sellTea();
  const refund = { orderId, amount: 1, reason: 'Cold', restock: true };
  await shop.till.ask('orders:refund', refund, shop.token);
  expect(selectAll(`inventory_moves WHERE product_id = 'stay:night'`)).toEqual([]);
  await shop.till.ask('setup:resetTransactions', null, shop.token);
  await sync();
  expect((await getProduct('tea'))?.stockQty).toBe(7);
  await sync();
  const stocks = (await shop.post(PATH, { since: 0 })).products as { stock_qty: number }[];
  expect(stocks.map(({ stock_qty }) => stock_qty)).toMatchObject([0, 7]);
});

it('still counts unsent sales after the transaction history is cleared', async () => {
  await saveTea({ stockQty: 10 });
  await sync();
  await sellTea();
  await shop.till.ask('setup:resetTransactions', null, shop.token);
  await sync();
  expect(await teaOnServer()).toMatchObject({ stock_qty: 9 });
  expect(await getProduct('tea')).toMatchObject({ stockQty: 9 });
});

it('counts what is on the shelf while the other counter sells', async () => {
  await saveTea({ stockQty: 81 });
  await sync();
  syncService.start();
  await sellTea();
  // The loop itself would first run after ten seconds.
  await expect.poll(teaOnServer, { timeout: 8000 }).toMatchObject({ stock_qty: 80 });

  const count = { productId: 'tea', qty: 76, reason: 'count' };
  const setStock = () => shop.till.ask('stock:set', count, shop.token);
  const filePath = join(shop.till.userData, 'count.csv');
  writeFileSync(filePath, 'Product,On hand\nTea,160');
  const list: ImportOptions = {
    filePath,
    mapping: { name: 'Product', stockQty: 'On hand' },
    matchOn: 'name',
    updateExisting: true,
    createCategories: true,
    defaultTaxRate: 0,
    businessType: 'both',
    dryRun: false,
  };
  const changes: [number, () => Promise<unknown>][] = [
    [76, setStock],
    [72, () => saveTea({ stockQty: 72, stockWas: 76 })],
    // A delivery of 100, typed over the figure from before the sale.
    [168, () => saveTea({ stockQty: 172, stockWas: 72 })],
    [160, () => shop.till.ask('import:run', list, shop.token)],
  ];
  let sales = 0;
  const expectCounted = async ([stock, change]: (typeof changes)[number]) => {
    const sale = { id: `sale ${++sales}`, product_id: 'tea', delta: -4 };
    await sendElsewhere({ moves: [sale] });
    await change();
    // A run in progress may have started before the change.
    await sync();
    await sync();
    expect(await teaOnServer()).toMatchObject({ stock_qty: stock });
    expect(await getProduct('tea')).toMatchObject({ stockQty: stock });
  };
  for (const change of changes) await expectCounted(change);

  let reconnect = (): void => {};
  const outage = new Promise<undefined>((resolve) => {
    reconnect = () => resolve(undefined);
  });
  shop.server.intercept = () => outage;
  expect(await setStock()).toMatchObject({ stockQty: 76 });
  const start = performance.now();
  await setStock();
  expect(performance.now() - start).toBeLessThan(1000);
  // Nothing has told the till yet that the connection is back.
  shop.server.intercept = null;
  const countAtOnce = () => {
    shop.server.intercept = () => setTimeout(400, undefined);
    reconnect();
    return setStock();
  };
  await expectCounted([76, countAtOnce]);
});

it("keeps each branch's stock apart", async () => {
  const branch = await shop.till.ask('branches:create', { name: 'North' }, shop.token);
  await saveTea({ stockQty: 10, expiryDate: '2090-01-01' });
  await sync();
  await sendElsewhere({
    moves: [{ id: 'theirs', product_id: 'tea', delta: 0.2, branch_id: branch.id }],
  });
  const delivery = { productId: 'tea', delta: 0.1, reason: 'delivery', stockBranch: branch.id };
  await syncWhile(() => shop.till.ask('stock:adjust', delivery, shop.token));
  expect(selectAll('branch_stock')).toMatchObject([{ branch_id: branch.id, qty: 0.3 }]);
  expect((await getProduct('tea'))?.stockQty).toBe(10);

  // The branch takes its stock along, even what the server hasn't counted yet.
  await shop.till.ask('stock:adjust', delivery, shop.token);
  await shop.till.ask('branches:delete', { id: branch.id }, shop.token);
  await syncWhile(sellTea);
  expect(['branch_stock', 'stock_batches WHERE branch_id NOT NULL'].flatMap(selectAll)).toEqual([]);
});

it('finds what two tills sold down to exactly the low-stock level', async () => {
  await saveTea({ stockQty: 1.3, lowStock: 0.3 });
  await sync();
  await sendElsewhere({ moves: [{ id: 'theirs', product_id: 'tea', delta: -0.2 }] });
  await syncWhile(() => sell(shop.till, shop.token, { productId: 'tea', qty: 0.8 }));
  expect(await shop.till.ask('stock:low', null, shop.token)).toMatchObject([{ stockQty: 0.3 }]);
});

it('lets an edit made during a round win over the copy that comes back', async () => {
  await saveTea();
  await syncWhile(() => saveTea({ price: 12 }));
  expect((await getProduct('tea'))?.price).toBe(12);
  await sync();
  expect(await teaOnServer()).toMatchObject({ price: 12 });
});

it("doesn't bring back the expiry date of a batch that is sold out", async () => {
  await saveTea({ stockQty: 1, expiryDate: '2090-01-01' });
  await sync();
  const delivery = { productId: 'tea', delta: 5, reason: 'delivery', expiry: '2095-01-01' };
  await shop.till.ask('stock:adjust', delivery, shop.token);
  await sellTea();
  await sync();
  expect(await getProduct('tea')).toMatchObject({ stockQty: 5, expiryDate: '2095-01-01' });
});

it("doesn't bring back the expiry date of a deleted branch's goods", async () => {
  const north = await shop.till.ask('branches:create', { name: 'North' }, shop.token);
  const expired = { stockQty: 3, expiryDate: isoDay(-5), stockBranch: north.id };
  await saveTea(expired);
  await sync();
  await shop.till.ask('branches:delete', { id: north.id }, shop.token);
  await sendElsewhere({ products: [{ ...(await teaOnServer()), price: 12 }] });
  await sync();
  const delivery = { productId: 'tea', delta: 5, reason: 'delivery' };
  await shop.till.ask('stock:adjust', delivery, shop.token);
  expect(await getProduct('tea')).toMatchObject({ price: 12, stockQty: 5, expiryDate: null });
});

it("follows another till's stock and dates, so that sold goods don't stay expired", async () => {
  const egg = { id: 'egg', sku: 'E', name: 'Egg', stock_qty: 5, expiry_date: isoDay(-1) };
  const elsewhere = async (body: object) => {
    await sendElsewhere(body);
    await sync();
  };
  const moveBoth = (delta: number) =>
    elsewhere({
      moves: ['tea', 'egg'].map((id) => ({ id: `${id}${delta}`, product_id: id, delta })),
    });
  const expired = async () =>
    (await shop.till.ask('catalog:alerts', null, shop.token)).expiring.map(({ name }) => name);
  const batches = async (productId: string) =>
    (await shop.till.ask('stock:batches', { productId }, shop.token)).map(
      ({ qtyLeft, expiryDate }) => [qtyLeft, expiryDate],
    );

  await saveTea({ stockQty: 5, expiryDate: isoDay(-1) });
  await sync();
  await elsewhere({ products: [egg] });
  expect(await expired()).toEqual(['Egg', 'Tea']);
  await moveBoth(-5);
  await moveBoth(8);
  expect(await expired()).toEqual([]);
  expect([await batches('tea'), await batches('egg')]).toEqual([[[8, null]], [[8, null]]]);

  await elsewhere({ products: [{ ...egg, expiry_date: isoDay(90) }] });
  expect(await batches('egg')).toEqual([[8, isoDay(90)]]);
  const moves = [{ id: 'more', product_id: 'egg', delta: 2 }];
  await elsewhere({ products: [{ ...egg, expiry_date: isoDay(40) }], moves });
  expect(await batches('egg')).toEqual([
    [2, isoDay(40)],
    [8, isoDay(90)],
  ]);
});

it("gives another till's new date to the goods it belongs to, not to a delivery taken here", async () => {
  const datesAfterSaving = async (expiryDate: string) => {
    await sync();
    await sendElsewhere({ products: [{ ...(await teaOnServer()), expiry_date: expiryDate }] });
    await sync();
    const batches = await shop.till.ask('stock:batches', { productId: 'tea' }, shop.token);
    return batches.map((batch) => [batch.qtyLeft, batch.expiryDate]);
  };
  await saveTea({ stockQty: 5 });
  await sync();
  const delivery = { productId: 'tea', delta: 8, reason: 'delivery', expiry: isoDay(40) };
  await shop.till.ask('stock:adjust', delivery, shop.token);
  expect(await datesAfterSaving(isoDay(90))).toEqual([
    [8, isoDay(40)],
    [5, isoDay(90)],
  ]);
  expect(await datesAfterSaving(isoDay(120))).toEqual([
    [8, isoDay(40)],
    [5, isoDay(120)],
  ]);
  await sendElsewhere({ moves: [{ id: 'theirs', product_id: 'tea', delta: 3 }] });
  expect(await datesAfterSaving(isoDay(20))).toEqual([
    [3, isoDay(20)],
    [8, isoDay(40)],
    [5, isoDay(120)],
  ]);
});

it("warns each branch of another till's new date, which doesn't say whose goods it belongs to", async () => {
  const north = await shop.till.ask('branches:create', { name: 'North' }, shop.token);
  const tokenThere = await signIn(shop.till, OWNER_PIN, undefined, north.id);
  await saveTea({ stockQty: 5 });
  const count = { productId: 'tea', qty: 3, reason: 'count' };
  await shop.till.ask('stock:set', count, tokenThere);
  await sync();
  for (const [received, shown] of [
    [9, 9],
    [-1, -1],
    [60, -1],
  ] as const) {
    const changed = { ...(await teaOnServer()), expiry_date: isoDay(received) };
    await sendElsewhere({ products: [changed] });
    await sync();
    for (const at of [shop.token, tokenThere]) {
      const { expiring } = await shop.till.ask('catalog:alerts', null, at);
      expect(expiring).toMatchObject([{ name: 'Tea', expiryDate: isoDay(shown) }]);
    }
  }
});

it('keeps a corrected expiry date when the next sale brings the product back', async () => {
  await saveTea({ stockQty: 5, expiryDate: isoDay(-1) });
  await sync();
  const [batch] = await shop.till.ask('stock:batches', { productId: 'tea' }, shop.token);
  const corrected = { batchId: batch?.id ?? '', expiry: isoDay(90) };
  await shop.till.ask('stock:batchExpiry', corrected, shop.token);
  await sellTea();
  await sync();
  await sellTea();
  await sync();
  expect(await getProduct('tea')).toMatchObject({ stockQty: 3, expiryDate: isoDay(90) });
  expect(await teaOnServer()).toMatchObject({ expiry_date: isoDay(90) });
});

it('gives a SKU to the product that the server names, and a suffix to its local holder', async () => {
  await saveTea({ sku: 'A' });
  await saveTea({ id: 'milk-1', sku: 'B' });
  await saveTea({ id: 'rice-1', sku: 'C' });
  await replyWith({
    skus: { tea: 'B' },
    products: [{ id: 'jam', name: 'Jam', sku: 'C', category_id: 'gone' }],
  });
  expect(selectAll('products').map(({ sku }) => sku)).toEqual(['B', 'B~milk', 'C~rice', 'C']);
  expect((await getProduct('jam'))?.categoryId).toBeNull();
});

it("keeps another till's custom-price product off the lists, too", async () => {
  const { till, token } = shop;
  const { id, ...custom } = await till.ask('catalog:customItem', null, token);
  await sendElsewhere({ products: [{ ...custom, id: 'theirs' }] });
  await sync();
  expect(selectAll('products ORDER BY sku')).toMatchObject([
    { id: 'theirs', sku: 'CUSTOM-PRICE' },
    { id, sku: 'CUSTOM-PRICE-2' },
  ]);
  expect((await till.ask('catalog:products', { materials: 'all' }, token)).items).toEqual([]);
});

it('sends and takes every column of a product', async () => {
  await saveTea();
  await sync();
  const stored = selectAll('products')[0] ?? {};
  const { branch_stock, image, ...sent } = (await teaOnServer()) as Record<string, unknown>;
  expect(Object.keys({ ...sent, image_path: image }).sort()).toEqual(Object.keys(stored).sort());

  const changed = {
    sku: 'COFFEE',
    barcode: '4006381333931',
    name: 'Coffee',
    description: 'Black',
    category_id: 'drinks',
    price: 4,
    cost: 2,
    tax_rate: 5,
    tax_inclusive: 1,
    material: 1,
    recipe: '[{"productId":"beans","qty":1}]',
    jewel: '{"rateOf":"22K"}',
    unit: 'cup',
    stock_qty: 7,
    low_stock: 3,
    track_stock: 0,
    business_type: 'hotel',
    modifier_group_ids: '["size"]',
    active: 0,
    updated_at: 5,
    shelf_rack: 'A',
    shelf_row: '1',
    shelf_col: '2',
    expiry_date: '2090-01-01',
    dealer: 'Acme',
    warranty_kind: 'warranty',
    warranty_qty: 2,
    warranty_unit: 'year',
    branch_id: 'north',
  };
  await replyWith({
    categories: [{ id: 'drinks', name: 'Drinks' }],
    products: [{ ...sent, ...changed, image: 'coffee.png' }],
  });
  const { id, created_at } = stored;
  const image_path = join(mediaDir(), 'coffee.png');
  expect(selectAll('products')).toEqual([{ ...changed, id, created_at, image_path }]);
});

// A new column fails this test until the sync sends it or it is listed as staying here.
it('sends every column of the other shared tables, but for those that stay on this till', async () => {
  const size = { minSelect: 0, maxSelect: 1, required: false };
  const modifiers = [{ name: 'Big', priceDelta: 2, isDefault: false }];
  await saveTea();
  await sync();
  await sellTea();
  await shop.till.ask('catalog:saveCategory', { name: 'Hot' }, shop.token);
  await shop.till.ask(
    'catalog:saveModifierGroup',
    { name: 'Size', ...size, modifiers },
    shop.token,
  );
  await shop.till.ask('branches:create', { name: 'North' }, shop.token);
  await shop.till.ask('staff:create', { name: 'Sam', pin: '2222', role: 'cashier' }, shop.token);
  const { categories, modifierGroups, moves, users, branches } = collect().request;
  const sent = {
    categories,
    modifier_groups: modifierGroups,
    modifiers: (modifierGroups[0] as { modifiers: object[] }).modifiers,
    inventory_moves: moves,
    users,
    branches,
  };
  const kept = Object.entries(sent).flatMap(([table, rows]) =>
    Object.keys(selectAll(table)[0] ?? {}).flatMap((column) =>
      column in (rows[0] as object) ? [] : `${table}.${column}`,
    ),
  );
  expect(kept).toEqual([
    // Sent inside its group.
    'modifiers.group_id',
    'inventory_moves.synced_at',
    'users.failed_count',
    'users.locked_until',
    'users.last_login_at',
  ]);
});

it('takes a large catalogue page by page, with categories, modifiers and deletions', async () => {
  const products = Array.from({ length: 1100 }, (_, n) => ({
    id: `p${n}`,
    sku: `S${n}`,
    name: 'Jam',
    category_id: 'jams',
  }));
  await sendElsewhere({ products });
  expect(await sync()).toMatchObject({ received: 1100 });
  const group = {
    id: 'size',
    name: 'Size',
    modifiers: [{ id: 'big', name: 'Big', price_delta: 2 }],
  };
  await sendElsewhere({ categories: [{ id: 'jams', name: 'Jams' }], modifierGroups: [group] });
  await sync();
  expect(selectAll(`products WHERE category_id = 'jams'`)).toHaveLength(1100);
  expect(selectAll('modifiers')).toMatchObject([{ group_id: 'size', price_delta: 2 }]);

  await sendElsewhere({
    deleted: [
      { entity: 'category', id: 'jams' },
      { entity: 'modifier_group', id: 'size' },
    ],
  });
  await sync();
  expect(
    ['categories', 'modifiers', 'catalog_outbox', 'products WHERE category_id NOT NULL'].flatMap(
      selectAll,
    ),
  ).toEqual([]);
});

it('goes on after a modifier was saved without a name', async () => {
  const modifiers = [{ name: '', priceDelta: 0, isDefault: false }];
  const group = { name: '', minSelect: 0, maxSelect: 1, required: false, modifiers };
  await shop.till.ask('catalog:saveModifierGroup', group, shop.token);
  expect(await sync()).toMatchObject({ ok: true });
});

it('exchanges pictures only under safe names inside the media folder', async () => {
  const picture = (name: string) => join(mediaDir(), name);
  writeFileSync(picture('tea.png'), 'mine');
  await saveTea({ imagePath: picture('tea.png') });
  await saveTea({ id: 'odd', imagePath: picture('odd name.bmp') });
  await shop.post('/v1/sync/media/put', { name: 'jam.png', data: btoa('theirs') });
  await sendElsewhere({ products: [{ id: 'jam', sku: 'J', name: 'Jam', image: '../../jam.png' }] });
  await sync();
  expect(getMedia(shop.server.db, shop.shopId, 'tea.png')?.data).toBe(btoa('mine'));
  expect((await getProduct('jam'))?.imagePath).toBe(picture('jam.png'));
  expect(readFileSync(picture('jam.png'), 'utf8')).toBe('theirs');
  expect((await getProduct('odd'))?.imagePath).toBe(picture('odd name.bmp'));
});

it('looks for missing pictures at a start, for a new one and after a failure, but not at each sale', async () => {
  const names = ['tea.png', 'jam.png'];
  const present = () => names.map((name) => existsSync(join(mediaDir(), name)));
  for (const name of names) await shop.post('/v1/sync/media/put', { name, data: btoa('photo') });
  const failDownloads = () => {
    shop.server.intercept = ({ path }) =>
      path === '/v1/sync/media/get' ? { status: 503 } : undefined;
  };
  const [tea, jam] = names.map((image) => ({ id: image, sku: image, name: image, image }));

  failDownloads();
  await sendElsewhere({ products: [tea] });
  await sync();
  expect(present()).toEqual([false, false]);
  shop.server.intercept = null;
  await sync();
  expect(present()).toEqual([true, false]);

  // Finds nothing missing, and doesn't look again.
  await sync();
  rmSync(join(mediaDir(), 'tea.png'));
  await sell(shop.till, shop.token, { productId: 'tea.png' });
  expect(await sync()).toMatchObject({ received: 1 });
  expect(present()).toEqual([false, false]);
  closeDb();
  await sync();
  expect(present()).toEqual([true, false]);
  await sync();
  await sendElsewhere({ products: [jam] });
  await sync();
  expect(present()).toEqual([true, true]);
});

it('applies nothing of a faulty reply, or of one that arrives after a business switch', async () => {
  await saveTea();
  const jam = { id: 'jam', sku: 'J', name: 'Jam' };
  for (const faulty of [
    { ...jam, name: {} },
    { ...jam, id: null },
    { ...jam, price: 1e300 },
  ]) {
    expect(await replyWith({ products: [jam, faulty], cursor: 9 })).toMatchObject({ ok: false });
    expect(selectAll('products')).toHaveLength(1);
    expect(await shop.till.ask('sync:status')).toMatchObject({ pending: 1, catalogRev: 0 });
  }
  await syncWhile(() => openBusiness(shop.till, 'Other Shop'));
  expect(selectAll('products')).toEqual([]);
});

async function hireSam() {
  const { id } = await shop.till.ask(
    'staff:create',
    { name: 'Sam', pin: '2222', role: 'cashier' },
    shop.token,
  );
  await sync();
  const { users } = getStaff(shop.server.db, shop.shopId);
  return {
    id,
    users,
    row: users.find((user) => user.id === id),
    token: await signIn(shop.till, '2222'),
  };
}

const isSignedIn = async (token: string) => (await shop.till.invoke('live:status', null, token)).ok;

it('takes a PIN changed elsewhere and ends its sessions, but never a second owner', async () => {
  const sam = await hireSam();
  const { hash, salt } = hashSecret('9876');
  await sendElsewhere({
    users: [
      { ...sam.row, pin_hash: hash, pin_salt: salt },
      { ...sam.row, id: 'x', role: 'owner' },
    ],
  });
  expect(await sync()).toEqual({ ok: true, sent: 0, received: 1 });
  expect(await isSignedIn(sam.token)).toBe(false);
  await signIn(shop.till, '9876');
  expect(selectAll('users')).toHaveLength(2);
});

it('deactivates staff missing from the list, but nobody when there is no list', async () => {
  const sam = await hireSam();
  await replyWith({ staff: {} });
  expect(await isSignedIn(sam.token)).toBe(true);
  await replyWith({ staff: { users: [] } });
  expect([await isSignedIn(sam.token), await isSignedIn(shop.token)]).toEqual([false, true]);
});

it("doesn't bring back an account that was deleted before its upload was confirmed", async () => {
  const kim = { name: 'Kim', pin: '3333', role: 'cashier' } as const;
  const { id } = await shop.till.ask('staff:create', kim, shop.token);
  loseNextResponse();
  await sync();
  await shop.till.ask('staff:delete', { id }, shop.token);
  await sync();
  await sync();
  expect(selectAll('users')).toHaveLength(1);
  expect(getStaff(shop.server.db, shop.shopId).users.at(-1)).toMatchObject({ id, active: 0 });
});

it('keeps a staff change made during a round, and sends it next', async () => {
  const { id } = await hireSam();
  await syncWhile(() =>
    shop.till.ask('staff:update', { id, patch: { name: 'Samira' } }, shop.token),
  );
  await sync();
  expect(getStaff(shop.server.db, shop.shopId).users.at(-1)).toMatchObject({ name: 'Samira' });
});

it("checks the owner's PIN at an e-mail sign-in once the staff is synced", async () => {
  await sync();
  const start = (pin: string) => shop.till.invoke('account:emailStart', { email: ASHA.email, pin });
  expect([(await start('0000')).ok, (await start('4711')).ok]).toEqual([false, true]);
});

it('shares branches, skips one whose name is taken, and never revives a deleted one', async () => {
  const north = await shop.till.ask('branches:create', { name: 'North' }, shop.token);
  await sendElsewhere({
    branches: [
      { id: 'twin', name: 'NORTH' },
      { id: 'south', name: 'South' },
    ],
  });
  await sync();
  const names = () => selectAll('branches').map(({ name }) => name);
  expect(names()).toEqual(['North', 'South']);

  const inSouth = await signIn(shop.till, '4711', undefined, 'south');
  await sendElsewhere({ deletedBranches: ['south', 'twin'] });
  await shop.till.ask('branches:delete', { id: north.id }, shop.token);
  await sync();
  await replyWith({ staff: { branches: [north] } });
  expect(names()).toEqual([]);
  expect(await isSignedIn(inSouth)).toBe(false);
  expect(getStaff(shop.server.db, shop.shopId).branches).toEqual([]);
});

it('shares switched-off dishes and cooking times, and leaves them when the reply has no menu', async () => {
  await saveTea();
  const dish = { product_id: 'tea', branch_id: 'primary' };
  await sendElsewhere({ menu: [{ ...dish, unavailable: 1, prep_minutes: 7 }] });
  await sync();
  await replyWith({});
  expect(['menu_availability', 'menu_prep'].flatMap(selectAll)).toMatchObject([
    dish,
    { minutes: 7 },
  ]);

  shop.server.intercept = null;
  await shop.till.ask('kitchen:available', { productId: 'tea', available: true }, shop.token);
  await sync();
  expect((await sendElsewhere({})).menu).toEqual([{ ...dish, unavailable: 0, prep_minutes: 7 }]);
  await sendElsewhere({ menu: [dish] });
  await sync();
  expect(selectAll('menu_prep')).toEqual([]);
});

it('keeps a deleted account deleted, and deactivates it on the other tills', async () => {
  const { till, token, server, shopId } = shop;
  const { id } = await till.ask(
    'staff:create',
    { name: 'Bo', role: 'cashier', pin: '2222' },
    token,
  );
  const onServer = () => getStaff(server.db, shopId).users.find((user) => user.id === id);
  const here = () => selectAll('users').find((user) => user.id === id);
  const deleteAndSync = async () => {
    await till.ask('staff:delete', { id }, token);
    for (let round = 0; round < 3; round++) {
      await sync();
      expect(here()).toBeUndefined();
    }
    expect(onServer()).toMatchObject({ active: 0 });
  };
  await sync();
  await deleteAndSync();
  expect(await sync()).toEqual({ ok: true, sent: 0, received: 0 });

  await sendElsewhere({ users: [{ ...onServer(), active: 1 }] });
  await sync();
  expect(here()).toMatchObject({ active: 1 });
  await deleteAndSync();
});
