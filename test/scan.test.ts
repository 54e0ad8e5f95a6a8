// Camera barcode scanning in the real window, without network access.
import { readFileSync } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer';
import { findBrowser } from '../src/main/platform/browser';
import type { VendorServer } from '../tools/vendor-server';
import { ASHA, OWNER_PIN, openBusiness, startVendor } from './online';
import { startTill, type TestTill } from './till';

/**
 * The last digit of an EAN-13 code is a check digit: 20 + 3 × 23 = 89, and 1 more makes a multiple
 * of ten. Another code needs its own.
 */
const TEA = '4006381333931';

let folder: string;
let server: VendorServer;
let till: TestTill;

/** Builds an MJPEG video that shows the barcode, for the browser's fake camera. */
async function barcodeVideo(code: string): Promise<Buffer> {
  const writer = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm');
  // A Buffer can be a view into a larger block of memory. Copying it first makes `buffer` hold the
  // file's bytes and nothing else.
  const wasmBinary = new Uint8Array(readFileSync(writer)).buffer;
  // Hands over the WebAssembly file from the installed package before the first use, so nothing
  // has to be fetched.
  prepareZXingModule({ overrides: { wasmBinary } });
  const { svg } = await writeBarcode(code, { format: 'EAN13', scale: 4 });
  const label = await sharp(Buffer.from(svg)).resize({ width: 520 }).flatten().png().toBuffer();
  // The label is 520 wide and centred, which leaves 380 of plain background on either side.
  const size = { width: 1280, height: 720, channels: 3, background: '#7a6a58' } as const;
  const frame = await sharp({ create: size })
    .composite([{ input: label }])
    .jpeg()
    .toBuffer();
  // An MJPEG file is just JPEG pictures one after another, so ten copies make a still film.
  return Buffer.concat(Array.from({ length: 10 }, () => frame));
}

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'camera-'));
  const frames = join(folder, 'film.mjpeg');
  const browser = join(folder, 'browser');
  const camera = `--use-fake-device-for-media-stream --use-file-for-fake-video-capture=${frames}`;
  await writeFile(frames, await barcodeVideo(TEA));
  // Starts the real browser with the arguments it was given plus the camera's. `exec` puts the
  // browser in the shell's place, so signals sent to the process reach it.
  await writeFile(browser, `#!/bin/sh\nexec "${findBrowser()}" "$@" ${camera}\n`, { mode: 0o755 });
  // Set before the till starts its window, but after `findBrowser` has run, so that the script
  // names the real browser and not itself.
  process.env.PELLUVO_BROWSER = browser;

  server = await startVendor();
  till = await startTill({ window: true });
  await till.ask('account:signup', ASHA);
  const { token } = await openBusiness(till, 'Corner Pantry');
  await till.ask('catalog:saveProduct', { name: 'Tea', price: 7.5, barcode: TEA }, token);
  await till.page.reload();
  await till.page.getByText(ASHA.name).waitFor();
  await till.page.keyboard.type(OWNER_PIN);
});

afterAll(async () => {
  await till?.stop();
  await server?.stop();
  delete process.env.PELLUVO_BROWSER;
  await rm(folder, { recursive: true, force: true });
});

it('adds a product shown to the camera and closes the scanner', async () => {
  const { page } = till;
  await page.getByRole('button', { name: 'Scan barcode with camera' }).click();
  await page.getByText('Added Tea').waitFor();
  await page.getByText('1 item', { exact: true }).waitFor();
  // Nothing was pressed to close the dialog: the scan itself has to do it.
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await page.evaluate(() => document.querySelector('video'))).toBeNull();
});
