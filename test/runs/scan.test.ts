// Teaching and recognising products with the camera in the real window, without network access.
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { barcode, type FakeCamera, fruit, installCamera, label, onCounter } from '../camera';
import { closeShopWindow, openShopWindow, till, token } from '../shop-window';
import { button, go, inDialog, labelled, page, reloadAsOwner, see } from '../window';

vi.mock('../../src/main/platform/channel', async (original) =>
  (await import('../host')).withStoredHost(await original()),
);

const TEA = '4006381333931';
const UNKNOWN = '5901234123457';
const UPC_E = '04252614';
const MELON = fruit('#2f8a35', '#14461c');
const PUMPKIN = fruit('#f08a14', '#b3540a');
const BEETROOT = fruit('#8c1d54', '#e9c7dc');

let camera: FakeCamera;

beforeAll(async () => {
  camera = await installCamera();
  await openShopWindow('Corner Pantry');
  await till.ask('catalog:saveProduct', { name: 'Tea', price: 7.5, barcode: TEA }, token);
  for (const name of ['Melon', 'Pumpkin', 'Squash', 'Beetroot', 'Cardamom']) {
    await till.ask('catalog:saveProduct', { id: name, name, price: 2 }, token);
  }
  await page.addInitScript(`if (navigator.mediaDevices) {
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    window.tracks = [];
    navigator.mediaDevices.getUserMedia = async (request) => {
      const stream = await open(request);
      tracks.push(...stream.getTracks());
      return stream;
    };
  }`);
  await reloadAsOwner();
});

afterAll(async () => {
  await closeShopWindow();
  await camera?.remove();
});

const shown = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const cameraIsOff = () =>
  expect
    .poll(() => page.evaluate('tracks.every((track) => track.readyState === "ended")'))
    .toBe(true);
const labelsOf = async (productId: string) =>
  (await till.ask('vision:vectors', { productId }, token)).map((sample) => sample.label);

async function pickFiles(opener: Locator, files: Record<string, Buffer | string>): Promise<void> {
  const paths = Object.keys(files).map((name) => join(camera.folder, name));
  for (const [name, bytes] of Object.entries(files))
    await writeFile(join(camera.folder, name), bytes);
  const chooser = page.waitForEvent('filechooser');
  await opener.click();
  await (await chooser).setFiles(paths);
}

async function scan(frame: Promise<Buffer>): Promise<void> {
  await camera.show(await frame);
  await button(/Scan barcode with camera/).click();
}

async function closedWith(items: string): Promise<void> {
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await shown(items);
  await cameraIsOff();
}

it('adds a product by its barcode and closes the scanner', async () => {
  await scan(barcode(TEA));
  await shown('Added Tea');
  await closedWith('1 item');
});

it('teaches products from the camera and from files', async () => {
  await go('/vision');
  await button(/^Melon/).click();
  await camera.show(await onCounter(MELON, { blur: 40 }));
  await button('Start camera').click();
  await button('Capture sample').click();
  await shown('That frame is too blurry to learn from.');
  await button('Stop camera').click();
  await cameraIsOff();

  await camera.show(await onCounter(MELON));
  await button('Start camera').click();
  await shown('In focus');
  await button('Capture sample').click();
  await shown('Sample added for Melon.');
  expect(await labelsOf('Melon')).toEqual([expect.stringMatching(/^Camera capture \d/)]);
  await button('Test a match').click();
  await page.getByText(/^(9\d|100)% · threshold 82%$/).waitFor();

  for (const name of ['Pumpkin', 'Squash']) {
    await button(new RegExp(`^${name}`)).click();
    const files = { 'front.jpg': await onCounter(PUMPKIN), 'broken.png': 'not a picture' };
    await pickFiles(button('Add sample photos'), files);
    // One wait for both lines, as the toast may be gone before a second one starts.
    await see(new RegExp(`2 samples added for ${name}.*1 picture could not be read`));
    expect(await labelsOf(name)).toEqual(['Photo front.jpg', 'Photo front.jpg']);
  }
  await go('/sell');
  await cameraIsOff();
});

it('rings up a taught product at another angle and in other light', async () => {
  await scan(onCounter(MELON, { turn: 35, scale: 0.9, light: 0.85 }));
  await shown('Added Melon');
  await closedWith('2 items');
});

it('asks which of two look-alikes it is', async () => {
  await scan(onCounter(PUMPKIN, { turn: -20 }));
  await shown('Two products look alike — pick the right one');
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^Squash/ })
    .dblclick();
  await shown('Added Squash');
  await closedWith('3 items');
});

it.each([
  ['an empty counter', '', 0, 'Move a little closer, or fill more of the frame'],
  ['an untaught product', BEETROOT, 0, 'Move a little closer, or fill more of the frame'],
  ['a blurred picture', MELON, 40, 'Hold steady — the picture is still blurry'],
])('rings up nothing for %s', async (_, drawing, blur, status) => {
  await scan(onCounter(drawing, { blur }));
  await shown(status);
  await page.keyboard.press('Escape');
  await closedWith('3 items');
});

it('finds a product by the text on its label', async () => {
  await scan(onCounter(label('Whole CARDAMOM 50 g')));
  await shown('Camera live');
  await button('Read the label instead').click();
  await shown('Added Cardamom');
  await closedWith('4 items');
});

it('makes three samples of a photo saved in the product editor', async () => {
  await go('/inventory');
  await page.getByText('Beetroot', { exact: true }).click();
  const editor = page.getByRole('dialog');
  await pickFiles(editor.getByRole('button', { name: /photo/i }).first(), {
    'beetroot.jpg': await onCounter(BEETROOT),
  });
  await editor.locator('img').waitFor();
  await button('Save changes').click();
  await shown('Product updated.');
  expect(await labelsOf('Beetroot')).toEqual([3, 2, 1].map((n) => `Auto catalogue photo ${n}`));
});

it("fills in a product's barcode from the camera", async () => {
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await page.getByText('Melon', { exact: true }).click();
  await camera.show(await barcode(UPC_E, 'UPCE'));
  await inDialog('Scan barcode').click();
  await labelled('Barcode')
    .and(page.locator(`[value="${UPC_E}"]`))
    .waitFor();
  await cameraIsOff();
});

it('scans only barcodes on a phone, and stays open until it finds one', async () => {
  await page.evaluate("localStorage.host = 'android'; location.hash = '/sell'");
  await reloadAsOwner();
  await scan(barcode(UNKNOWN));
  await shown(`Barcode ${UNKNOWN} was not found. Add it in Stock, or scan another item.`);
  await camera.show(await barcode(TEA));
  await button('Retry camera').click();
  await see(/Added Tea.*Matched by barcode/);
  await closedWith('1 item');
});
