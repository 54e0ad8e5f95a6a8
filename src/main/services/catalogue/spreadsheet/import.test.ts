// Importing and exporting the catalogue, through the routes and with real files.
import { randomBytes } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type BookType, type CellObject, utils, write } from '@e965/xlsx';
import type { Product } from '@shared/routes/catalog';
import type { ImportOptions } from '@shared/routes/import';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openShop } from '../../../../../test/shop';
import { startTill, type TestTill } from '../../../../../test/till';
import { sql } from '../../../database/sql';
import { loginVerifiedOwner, provisionOwner } from '../../accounts/override';

let till: TestTill;
let token: string;

beforeEach(async () => {
  till = await startTill();
  token = (await openShop(till)).manager;
});
afterEach(() => till.stop());

function file(content: string | Buffer, name = 'list.csv'): string {
  const path = join(till.userData, name);
  writeFileSync(path, content);
  return path;
}

function workbook(bookType: BookType, sheets: Record<string, unknown[][]>): Buffer {
  const book = utils.book_new();
  for (const [name, rows] of Object.entries(sheets)) {
    utils.book_append_sheet(book, utils.aoa_to_sheet(rows), name);
  }
  return write(book, { type: 'buffer', bookType, compression: true });
}

const preview = (filePath: string, sheetName?: string) =>
  till.ask('import:preview', { filePath, sheetName }, token);

/** Imports with the suggested mapping. */
async function run(filePath: string, options: Partial<ImportOptions> = {}) {
  const mapping = options.mapping ?? (await preview(filePath)).suggestedMapping;
  const rules = { updateExisting: true, createCategories: true, defaultTaxRate: 5, dryRun: false };
  const all = { ...rules, filePath, mapping, matchOn: 'sku', businessType: 'retail' } as const;
  return till.ask('import:run', { ...all, ...options }, token);
}

const product = async (code: string) =>
  (await till.ask('catalog:byBarcode', { code }, token)) as Product;

async function batches(sku: string) {
  const productId = (await product(sku)).id;
  const all = await till.ask('stock:batches', { productId }, token);
  return all.map(({ qtyLeft, expiryDate }) => [qtyLeft, expiryDate]);
}

const TABLES = 'products categories inventory_moves stock_batches catalog_outbox'.split(' ');
const dump = (tables = TABLES) => tables.map((table) => sql(`SELECT * FROM ${table}`).all());

it.each(['xlsx', 'xls'] as const)(
  'reads barcodes, percentages and dates of an %s',
  async (type) => {
    const cell = (v: number, z: string): CellObject => ({ t: 'n', v, z });
    const bytes = workbook(type, {
      Notes: [['Nothing here'], ['at all']],
      Prices: [
        [],
        ['Item', 2026, 'EAN', 'Code', 'MRP', 'GST', 'Expiry', 'Qty', '', 'Item'],
        [
          'Crème 5%',
          'x',
          8901234567890,
          cell(42, '00000'),
          cell(1299, '#,##0.00'),
          cell(0.08875, '0.00%'),
          cell(45720, 'm/d/yy'),
          12,
          'y',
        ],
      ],
    });
    const path = file(bytes, `supplier.${type}`);
    const { headers, sheetNames, totalRows, suggestedMapping } = await preview(path, 'Prices');
    expect(headers.join()).toBe('Item,2026,EAN,Code,MRP,GST,Expiry,Qty,Column 9,Item (2)');
    expect([sheetNames, totalRows]).toEqual([['Notes', 'Prices'], 1]);

    await run(path, { sheetName: 'Prices', mapping: suggestedMapping });
    const imported = await product('8901234567890');
    expect(imported).toMatchObject({ name: 'Crème 5%', sku: '00042', price: 1299, taxRate: 8.875 });
    expect(await batches('00042')).toEqual([[12, '2025-03-04']]);
    expect(await till.ask('stock:history', { productId: imported.id }, token)).toMatchObject([
      { delta: 12, reason: 'import', ref: `supplier.${type}`, user_name: 'Noor' },
    ]);
  },
);

it.each([
  ['semicolons', 'Name;Price;Barcode\r\nCafé, 12" tin;12,50;007\r\n\r\n', 'utf8'],
  ['a byte-order mark', '\ufeffName,Price,Barcode\n"Café, 12"" tin",12.5,007', 'utf8'],
  ['its own sep= line', 'sep=;\nName;Price;Barcode\nCafé, 12" tin;12,5;007', 'utf8'],
  ['UTF-16 and tabs', '\ufeffName\tPrice\tBarcode\nCafé, 12" tin\t12.50\t007', 'utf16le'],
  ['the Windows code page', 'Name;Price;Barcode\nCafé, 12" tin;12,50;007', 'latin1'],
] as const)('reads a text file with %s', async (_, text, encoding) => {
  const result = await run(file(Buffer.from(text, encoding)));
  expect(result).toEqual({ created: 1, updated: 0, skipped: 0, errors: [] });
  expect(await product('007')).toMatchObject({ name: 'Café, 12" tin', price: 12.5, taxRate: 5 });
});

it('refuses a file that is missing, damaged or no spreadsheet, and writes nothing', async () => {
  const rows = Array.from({ length: 300 }, (_, i) => [`Item ${i}`, i]);
  const whole = (type: BookType) => workbook(type, { One: [['Name', 'Price'], ...rows] });
  const flipped = whole('xlsx');
  const inSheet = flipped.indexOf('sheet1.xml') + 900;
  flipped.writeUInt8(flipped.readUInt8(inSheet) ^ 1, inSheet);
  const before = dump([...TABLES, 'audit_log']);
  const mapping = { name: 'Name', price: 'Price' };

  for (const path of [
    file(randomBytes(4000), 'random.xlsx'),
    file(randomBytes(4000), 'random.csv'),
    file('Dear Sir,\nplease find our prices attached.', 'letter.xls'),
    file(whole('xlsx').subarray(0, 5000), 'cut.xlsx'),
    file(whole('xls').subarray(0, 9000), 'cut.xls'),
    file(flipped, 'flipped.xlsx'),
    file('Name,Price\n"6"" pipe,5\nBolt,2', 'unclosed.csv'),
  ]) {
    await expect(run(path, { mapping }), path).rejects.toThrow('damaged or is not a spreadsheet.');
  }
  await expect(run('/no/such.csv')).rejects.toThrow('That file could not be found.');
  await expect(preview(file('Name,Price\n'))).rejects.toThrow('No rows found in this file.');
  await expect(preview(file('a\nb'), 'Other')).rejects.toThrow('That sheet is empty');
  await expect(run(file('Name,Cost\nTea,1'), { mapping })).rejects.toThrow('no column "Price"');
  expect(dump([...TABLES, 'audit_log'])).toEqual(before);
});

it('reports the same in a dry run as in the real one, and keeps nothing of a failed row', async () => {
  await till.ask('catalog:saveProduct', { name: 'Old', sku: 'TAKEN', price: 1 }, token);
  const path = file(
    [
      'SKU,Name,Price,Category',
      'TAKEN,Clash,1,Drinks',
      'A,Tea,2,drinks',
      'B,,2,Nameless',
      '',
      'C,Cake,-1,',
      'A,Coffee,3,',
      'D,TEA,4,DRINKS',
      'E,T_a,5,',
    ].join('\n'),
  );
  const before = dump([...TABLES, 'audit_log']);
  const dry = await run(path, { matchOn: 'name', dryRun: true });
  expect(dump([...TABLES, 'audit_log'])).toEqual(before);
  expect(dry).toEqual({
    created: 2,
    updated: 1,
    skipped: 2,
    errors: [
      { row: 2, message: 'SKU "TAKEN" is already used by another product.' },
      { row: 6, message: 'Price cannot be negative.' },
      { row: 7, message: 'Duplicate SKU "A" within this file.' },
    ],
  });
  expect(await run(path, { matchOn: 'name' })).toEqual(dry);
  expect(await product('A')).toMatchObject({ name: 'TEA', price: 4, categoryName: 'drinks' });
  expect(await till.ask('catalog:categories', null, token)).toHaveLength(1);
});

it('changes only the mapped fields of an existing product, and only when asked to', async () => {
  await run(
    file('SKU,Name,Price,Cost,Qty,Tax,Unit,Reorder,Expiry,Dealer\nA,Tea,2,1,9,12,kg,3,1/2/30,Ace'),
  );
  const before = await product('A');
  const priceList = file('SKU,Name,Price\nA,Tea,2.5');
  expect(await run(priceList, { updateExisting: false })).toMatchObject({ updated: 0, skipped: 1 });
  expect(await product('A')).toEqual(before);
  expect(await run(priceList)).toMatchObject({ created: 0, updated: 1 });
  expect(await product('A')).toEqual({ ...before, price: 2.5, updatedAt: expect.any(Number) });
});

it('makes up SKUs that no product and no earlier row has', async () => {
  await till.ask('catalog:saveProduct', { name: 'Old', sku: 'SKU-00002', price: 1 }, token);
  const result = await run(file('SKU,Name,Price\nSKU-00003,Tea,2\n,Cake,3\nSKU-00006,Jam,4'));
  expect(result).toMatchObject({ created: 3, updated: 0, errors: [] });
  expect((await product('SKU-00004')).name).toBe('Cake');
  const save = (name: string) => till.ask('catalog:saveProduct', { name, price: 1 }, token);
  expect([(await save('One')).sku, (await save('Two')).sku]).toEqual(['SKU-00005', 'SKU-00007']);
});

it('dates the only batch when stock does not rise, and a new batch when it does', async () => {
  const stock = (qty: number, day: string) =>
    run(file(`SKU,Name,Price,Qty,Expiry\nA,Syrup,2,${qty},${day}`));
  await stock(10, '2030-01-31');
  await stock(8, '2031-01-31');
  expect(await batches('A')).toEqual([[8, '2031-01-31']]);
  await stock(13, '2030-06-30');
  expect(await batches('A')).toEqual([
    [5, '2030-06-30'],
    [8, '2031-01-31'],
  ]);
  expect((await product('A')).expiryDate).toBe('2030-06-30');
});

it('imports and exports the stock of the branch it runs in', async () => {
  await run(file('SKU,Name,Price,Qty,Expiry\nA,Tea,2,9,2030-01-31'));
  const main = token;
  const owner = provisionOwner({ id: 'o1', name: 'Ora', email: 'o@shop.test' });
  const signIn = (branchId?: string) => {
    const result = loginVerifiedOwner(owner, branchId);
    return result.ok ? result.session.token : '';
  };
  token = signIn((await till.ask('branches:create', { name: 'North' }, signIn())).id);
  await run(file('SKU,Name,Price,Qty,Expiry\nA,Tea,2,4,2031-01-31\nB,Jam,3,6,'));
  // The export shows the main branch's earlier date, which must not reach this branch's batch.
  await run(file((await till.ask('import:exportProducts', null, token)).replace(',2,', ',2.5,')));
  expect([await batches('A'), await batches('B')]).toEqual([[[4, '2031-01-31']], [[6, null]]]);
  token = main;
  expect([await batches('A'), await batches('B')]).toEqual([[[9, '2030-01-31']], []]);
});

it('imports its own template, and its own export without changing anything', async () => {
  expect(await run(file(await till.ask('import:template', null, token)))).toMatchObject({
    created: 2,
    errors: [],
  });
  const { id: productId } = await till.ask(
    'catalog:saveProduct',
    {
      name: '=Rope; 1/2" "best", blue',
      description: 'Two\nlines',
      barcode: '0001234567890123',
      price: 1.299,
      cost: 0.0000001,
      stockQty: 0.1,
      expiryDate: '2030-01-31',
      dealer: 'Ōkubo & Sons',
    },
    token,
  );
  const delivery = { productId, delta: 0.2, reason: 'delivery', expiry: '2031-01-31' };
  await till.ask('stock:adjust', delivery, token);
  await till.ask('catalog:saveProduct', { name: 'Owed', price: 0, stockQty: -3 }, token);
  const before = dump();
  const csv = await till.ask('import:exportProducts', null, token);
  expect(csv.split('\n')[0]).toBe(
    'sku,barcode,name,description,category,price,cost,tax_rate,unit,stock_qty,low_stock,dealer,expiry_date',
  );
  expect(Object.keys((await preview(file(csv))).suggestedMapping)).toHaveLength(13);
  expect(await run(file(csv))).toEqual({ created: 0, updated: 4, skipped: 0, errors: [] });
  expect(dump()).toEqual(before);
});
