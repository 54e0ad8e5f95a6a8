import {
  chmodSync,
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { basename, delimiter, dirname, join } from 'node:path';
import { normalizeTemplate } from '@shared/receipt/template';
import type { LineInput } from '@shared/routes/orders';
import type { EstimateInput } from '@shared/routes/print';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import {
  PRINTER_SETUP_TIMEOUT_MS,
  readPdf,
  startPrinter,
  type TestPrinter,
} from '../../../../test/printer';
import { openShop, type ShopTokens } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { sql } from '../../database/sql';
import { findBrowser } from '../../platform/find-browser';
import { previewHtml } from './bill';
import { paperOf, toPdf } from './pdf';
import { escposRaster, renderBill } from './raster';

let printer: TestPrinter;
let till: TestTill;
let tokens: ShopTokens;
let folder: string;

beforeAll(async () => {
  printer = await startPrinter();
  folder = mkdtempSync(join(tmpdir(), 'paper-'));
  process.env.XDG_DOWNLOAD_DIR = join(folder, 'Downloads');
  process.env.TMPDIR = folder;
  till = await startTill();
  tokens = await openShop(till);
  await till.ask('settings:set', { receiptPrinter: printer.name }, tokens.manager);
}, PRINTER_SETUP_TIMEOUT_MS);
afterAll(async () => {
  await till.stop();
  await printer.stop();
  rmSync(folder, { recursive: true });
});
beforeEach(() => till.ask('print:resetTemplate', null, tokens.manager));

const SLIP = { preset: 'slip' } as const;
const TEA: LineInput = { name: 'Tea', qty: 1, unitPrice: 3.25 };

const sell = (...lines: LineInput[]) =>
  till.ask('orders:save', { businessType: 'retail', mode: 'retail', lines }, tokens.cashier);
const print = (orderId: string, opts = {}) =>
  till.ask('print:receipt', { orderId, opts }, tokens.cashier);
const lastAuditEntry = async () =>
  (await till.ask('reports:audit', { limit: 1 }, tokens.manager))[0];
const workFiles = () =>
  existsSync(join(folder, 'orvane-print')) ? readdirSync(join(folder, 'orvane-print')) : [];

it("prints on a roll cut to the bill's length, with the design's number of copies", async () => {
  await till.ask('print:saveTemplate', { template: { ...SLIP, copies: 5 } }, tokens.manager);
  const short = await sell(TEA);
  expect(await print(short.id)).toEqual({ ok: true });
  const slip = await printer.nextPrintout();
  expect(slip).toMatchObject({ pages: 3, width: expect.closeTo(80, 0) });
  expect(slip.text).toContain(`#${short.orderNo}`);
  expect(await lastAuditEntry()).toMatchObject({
    action: 'receipt.printed',
    entity_id: short.id,
    meta: '{"copy":"customer","copies":3}',
  });

  const long = await sell(...Array.from({ length: 40 }, () => TEA));
  await print(long.id, { template: { ...SLIP, copies: 'many' } });
  const roll = await printer.nextPrintout();
  expect(roll.pages).toBe(1);
  expect(roll.text.match(/Tea/g)).toHaveLength(40);
  expect(slip.height).toBeLessThan(150);
  expect(roll.height).toBeGreaterThan(slip.height + 39 * 5);
});

it('shrinks a 58 mm bill to the width that the printer can reach', async () => {
  const { id } = await sell(TEA);
  await print(id, { template: { ...SLIP, paper: 'thermal58' } });
  const { width, textRight } = await printer.nextPrintout();
  expect(width).toBeCloseTo(58, 0);
  expect(textRight).toBeGreaterThan(48);
  expect(textRight).toBeLessThan(53);
});

it("prints one kitchen copy on the design's paper", async () => {
  await till.ask('print:saveTemplate', { template: { copies: 2 } }, tokens.manager);
  const { id } = await sell(TEA);
  await print(id, { copy: 'kitchen', widthMm: 80 });
  const ticket = await printer.nextPrintout();
  expect(ticket).toMatchObject({
    pages: 1,
    width: expect.closeTo(148, 0),
    height: expect.closeTo(210, 0),
  });
  expect(ticket.text).toMatch(/KITCHEN ORDER[\s\S]*1× +Tea/);
  expect(ticket.text).not.toContain('3.25');
});

it('reports a missing or paused printer by name and leaves no job queued', async () => {
  const { id } = await sell(TEA);
  expect(await print(id, { deviceName: 'Old-one' })).toEqual({
    ok: false,
    error: 'This computer has no printer named "Old-one": choose it again in Settings → Hardware.',
  });
  await printer.pause();
  // First the printer chosen in the settings, then the system default.
  for (const receiptPrinter of [printer.name, null]) {
    await till.ask('settings:set', { receiptPrinter }, tokens.manager);
    expect(await print(id)).toEqual({
      ok: false,
      error: 'The printer "Counter" is switched off or paused: switch it on and print again.',
    });
  }
  await printer.resume();
  expect(await printer.queuedJobs()).toBe('');
  expect(workFiles()).toEqual([]);
  expect(await till.ask('print:printers', null, tokens.cashier)).toEqual([
    { name: 'Counter', displayName: 'Counter printer', isDefault: false },
  ]);
});

it('saves a PDF named after the order number, overwriting an earlier one', async () => {
  const { id } = await sell(TEA);
  sql(`UPDATE orders SET order_no = 'B/7 #2' WHERE id = ?`).run(id);
  const save = (template: object) =>
    till.ask('print:pdf', { orderId: id, opts: { template } }, tokens.cashier);
  const file = await save({});
  expect(basename(file)).toBe('receipt-B-7-2.pdf');
  expect(await readPdf(file)).toMatchObject({ pages: 1, width: expect.closeTo(148, 0) });
  expect(await save(SLIP)).toBe(file);
  expect(await readPdf(file)).toMatchObject({ pages: 1, width: expect.closeTo(80, 0) });
  expect(readdirSync(dirname(file))).toEqual([basename(file)]);
  expect(await till.invoke('print:pdf', { orderId: 'none' }, tokens.cashier)).toMatchObject({
    error: 'Receipt not found.',
  });
});

it('numbers every page of a multi-page bill', async () => {
  const { id } = await sell(...Array.from({ length: 40 }, () => TEA));
  const { pages, text } = await readPdf(
    await till.ask('print:pdf', { orderId: id }, tokens.cashier),
  );
  const numbers = Array.from({ length: pages }, (_, page) => `Page ${page + 1} of ${pages}`);
  expect(text.match(/Page .*/g)).toEqual(numbers);
  expect(pages).toBeGreaterThan(1);
});

it('collates the copies of a bill of several pages', async () => {
  const { id } = await sell(...Array.from({ length: 12 }, () => TEA));
  await print(id, { template: { copies: 2 } });
  const { text } = await printer.nextPrintout();
  expect(text.match(/(?<=Page )\d/g)).toEqual(['1', '2', '1', '2']);
});

it.each(['thermal58', 'thermal80'] as const)(
  "keeps the words of an invoice's heading whole beside a logo on %s",
  async (paper) => {
    const logo = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>';
    const design = normalizeTemplate({ paper, labels: { title: 'Riverside Supermarket' } });
    const { pdf } = await toPdf(previewHtml(design, { logo }), paperOf(design));
    const file = join(folder, 'heading.pdf');
    writeFileSync(file, pdf);
    expect((await readPdf(file)).text).toMatch(/Riverside\s+Supermarket[\s\S]*#U2205998[\s\S]*Qty/);
  },
);

it.each([
  ['261226-0001', 10],
  // Every till but the first gives out numbers of six digits.
  ['261226-457001', 10],
  ['261226-988999', 4],
  ['261226-100888', 2],
])(
  'prints the barcode of bill %s scannably on a 58 mm roll with %i mm margins',
  async (orderNo, marginMm) => {
    const html = previewHtml({ paper: 'thermal58', marginMm }, { orderNo });
    const { pixels, width, height } = await renderBill(html, 58, 384);
    const data = Uint8ClampedArray.from(pixels, (value) => (value < 150 ? 0 : 255));
    const wasm = createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm');
    prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(readFileSync(wasm)).buffer } });
    const codes = await readBarcodes({ data, width, height, colorSpace: 'srgb' });
    expect(codes.map(({ text }) => text)).toEqual([`#${orderNo}`]);
  },
);

it('saves a quotation in the bill design and rejects invalid carts', async () => {
  const modifier = (name: string, priceDelta: number) => ({
    groupId: 'g',
    groupName: 'Extras',
    modifierId: name,
    name,
    priceDelta,
  });
  const line: LineInput = {
    name: 'Cake',
    qty: 2,
    unitPrice: 10,
    discount: 1,
    modifiers: [modifier('Cream', 1.5), modifier('Candle', 0.25)],
  };
  const file = await till.ask(
    'print:estimate',
    { lines: [line], serviceChargePct: 10, customerName: 'Asha', note: 'By Friday' },
    tokens.cashier,
  );
  expect(basename(file)).toMatch(/^EST-[0-9A-Z]+-[0-9A-F]{6}\.pdf$/);
  const { text } = await readPdf(file);
  expect(text).toMatch(
    /Quotation[\s\S]*ESTIMATE ONLY - NOT A PAID INVOICE[\s\S]*x2 +11\.75 +22\.50/,
  );
  expect(text).toContain('By Friday');
  expect(text).toMatch(/Service charge +\S*2\.25/);
  expect(text).not.toContain('Balance due');

  const many = (count: number) => Array.from({ length: count }, () => TEA);
  const invalidCarts: [Partial<EstimateInput>, string][] = [
    [{ lines: [] }, 'Add products before extracting an estimate.'],
    [{ lines: many(501) }, 'An estimate can contain at most 500 product lines.'],
    [{ lines: [TEA, { ...TEA, qty: 0 }] }, 'Check the product quantities and prices.'],
    [{ lines: [null as never] }, 'Check the product quantities and prices.'],
    [{ lines: [TEA], tip: -50 }, 'Check the estimate discounts and totals.'],
  ];
  for (const [cart, error] of invalidCarts) {
    const reply = await till.invoke('print:estimate', { lines: [], ...cart }, tokens.cashier);
    expect(reply).toEqual({ ok: false, error });
  }
});

it('saves a report as an A4 PDF, with amounts unbroken beside long labels', async () => {
  const rows = [
    ['Total <b>', 12.5],
    ['A long label '.repeat(20), 'Rs 1,234,567.89'],
  ] as const;
  const sections = [{ heading: 'Sales', rows }];
  const report = { title: 'Z report — 3/5', sections };
  const file = await till.ask('print:report', report, tokens.manager);
  expect(basename(file)).toMatch(/^z-report-3-5-\d+\.pdf$/);
  const page = await readPdf(file);
  expect(page).toMatchObject({ pages: 1, width: expect.closeTo(210, 0) });
  expect(page.text).toMatch(
    /Z report — 3\/5[\s\S]*Corner Shop · Main Branch[\s\S]*SALES[\s\S]*Total <b> +12\.5/,
  );
  expect(page.text).toContain('Rs 1,234,567.89');
});

it('encodes a bitmap as ESC/POS bands, with a cut after each copy', () => {
  // 12 dots wide: the second byte of each row has four unused bits.
  const pixels = new Uint8Array(12 * 200 * 4);
  const dot = (x: number, y: number, ...colour: number[]) => pixels.set(colour, (y * 12 + x) * 4);
  dot(0, 0, 0, 0, 0, 255);
  dot(1, 0, 0, 0, 0, 128); // more than half transparent
  dot(2, 0, 150, 150, 150, 255); // just light enough
  dot(3, 0, 0, 150, 255, 255); // blue adds little luminance: black
  dot(4, 0, 255, 150, 0, 255); // red adds more: white
  dot(11, 199, 149, 149, 149, 255);
  const job = escposRaster({ pixels, width: 12, height: 200 }, 2);

  const band = (rows: number) => [0x1d, 0x76, 0x30, 0, 2, 0, rows, 0];
  const copy = Buffer.from([
    ...[0x1b, 0x40],
    ...[...band(96), 0b10010000, 0, ...Array(95 * 2).fill(0)],
    ...[...band(96), ...Array(96 * 2).fill(0)],
    ...[...band(8), ...Array(7 * 2).fill(0), 0, 0b00010000],
    ...[0x1b, 0x64, 4, 0x1d, 0x56, 66, 0],
  ]);
  expect(job.equals(Buffer.concat([copy, copy]))).toBe(true);
});

it("captures every row of a long bill once and in order, at the printer's resolution", async () => {
  // Line n is a bar n + 1 pixels wide, so each row can be identified in the bitmap.
  const lines = Array.from({ length: 260 }, (_, n) => `<p style="width:${n + 1}px"></p>`);
  const page = `<!doctype html><style>body{margin:0}p{height:10px;margin:0;background:#000}</style>${lines.join('')}`;
  for (const [widthMm, dots] of [
    [80, 576],
    [58, 384],
  ] as const) {
    const { pixels, width, height } = await renderBill(page, widthMm, dots);
    const scale = dots / Math.ceil((widthMm * 96) / 25.4);
    expect([width, height]).toEqual([dots, Math.ceil(2600 * scale)]);
    for (let n = 0; n < lines.length; n++) {
      const row = Math.round((n * 10 + 5) * scale) * dots;
      let black = 0;
      while (black < dots && (pixels[(row + black) * 4] ?? 255) < 128) black++;
      expect(Math.abs(black - Math.min(dots, (n + 1) * scale))).toBeLessThanOrEqual(1);
    }
  }
});

it('prints rolls raw on Windows, passing the printer name outside the script', async () => {
  vi.stubEnv('PELLUVO_BROWSER', findBrowser());
  vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`);
  const fakeProgram = (name: string, script: string) => {
    writeFileSync(join(folder, name), `#!/bin/sh\ncd "${folder}"\n${script}\n`);
    chmodSync(join(folder, name), 0o755);
  };
  fakeProgram(
    'powershell.exe',
    `case "$6" in *HKCU*) cat device; exit;; esac
    cp "$PELLUVO_RAW_FILE" job; printf "%s" "$PELLUVO_PRINTER" > name; printf "%s" "$6" > script
    if [ -e error ]; then cat error >&2; exit 1; fi
    cat output`,
  );
  writeFileSync(join(folder, 'device'), 'Касса Küche 80,winspool,Ne01:\r\n');
  const setOutput = (text: string) => writeFileSync(join(folder, 'output'), `${text}\r\n`);
  const system = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  const printTestBill = (deviceName?: string) =>
    till.ask('print:testBill', { template: SLIP, deviceName }, tokens.manager);

  try {
    await till.ask('settings:set', { receiptPrinter: null }, tokens.manager);
    setOutput('ok');
    expect(await printTestBill()).toEqual({ ok: true });
    const job = readFileSync(join(folder, 'job'));
    expect(job.subarray(0, 8).toString('hex')).toBe('1b401d7630004800');
    expect(readFileSync(join(folder, 'name'), 'utf8')).toBe('Касса Küche 80');
    const script = readFileSync(join(folder, 'script'), 'utf8');

    setOutput('open 1801');
    expect(await printTestBill('"; exit')).toEqual({
      ok: false,
      error: 'Windows cannot find the printer ""; exit".',
    });
    expect(readFileSync(join(folder, 'script'), 'utf8')).toBe(script);
    setOutput('write 5');
    expect(await printTestBill()).toEqual({
      ok: false,
      error: 'The printer did not take the receipt (write 5).',
    });
    expect(await lastAuditEntry()).toMatchObject({
      action: 'receipt.test_printed',
      meta: '{"ok":false}',
    });
    expect(workFiles()).toEqual([]);

    for (const [stderr, error] of [
      [
        'Access is denied. Ask someone.\r\nAt line:3 char:1',
        'Windows could not print: Access is denied.',
      ],
      ['', 'Windows PowerShell, which the till prints with, could not be run.'],
    ] as const) {
      writeFileSync(join(folder, 'error'), stderr);
      expect(await printTestBill()).toEqual({ ok: false, error });
    }

    rmSync(join(folder, 'device'));
    expect(await printTestBill()).toEqual({
      ok: false,
      error: 'No receipt printer is chosen. Choose one in Settings → Hardware.',
    });
  } finally {
    system.mockRestore();
  }
});
