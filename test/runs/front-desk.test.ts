// A stay in the real window: from the booking to the cleaned room and the watch left in it.
import { existsSync, readFileSync } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { CLEANING_CHECKS } from '@shared/housekeeping';
import { HOUR_MS, MAX_DOCUMENT_BYTES } from '@shared/stay';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { sql } from '../../src/main/database/sql';
import { findBrowser } from '../../src/main/platform/find-browser';
import { closeShopWindow, openShopWindow, till, token } from '../shop-window';
import {
  button,
  dialogsClosed,
  field,
  goTo,
  inDialog,
  page,
  see,
  signInAs,
  space,
  tile,
} from '../window';

const STAFF = {
  Sam: { name: 'Sam', role: 'cashier', pin: '2222' },
  Rosa: { name: 'Rosa', role: 'room_service', pin: '4444' },
} as const;
const PDF = { name: 'passport.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') };

let folder: string;

beforeAll(async () => {
  // A browser with a fake webcam, and a PDF viewer that copies the file it is given.
  folder = await mkdtemp(join(tmpdir(), 'front-desk-'));
  const script = (name: string, text: string) =>
    writeFile(join(folder, name), `#!/bin/sh\n${text}\n`, { mode: 0o755 });
  await script('browser', `exec "${findBrowser()}" "$@" --use-fake-device-for-media-stream`);
  await script('xdg-open', `cp "$1" '${folder}/viewed'`);
  vi.stubEnv('PELLUVO_BROWSER', join(folder, 'browser'));
  vi.stubEnv('PATH', folder + delimiter + process.env.PATH);

  await openShopWindow('Lagoon View', 'hotel');
  await till.ask('settings:set', { taxRate: 0, currencySymbol: '$' }, token);
  await till.ask(
    'catalog:saveProduct',
    { name: 'Laundry', price: 7, trackStock: false, businessType: 'hotel' },
    token,
  );
  const prices = { rate: 100, extraPersonRate: 15, hourlyRate: 10 };
  await till.ask('tables:save', { code: '101', name: 'Room 101', seats: 2, ...prices }, token);
  for (const member of Object.values(STAFF)) await till.ask('staff:create', member, token);
  await page.reload();
});

afterAll(async () => {
  await closeShopWindow();
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true, force: true });
});

const card = () => space('101');
const room = async () => (await till.ask('tables:list', null, token))[0];

async function selectRoom() {
  await goTo('Rooms');
  await card().getByRole('button').first().click();
}

async function choose(buttonName: string, files: string | (typeof PDF)[]) {
  const chooser = page.waitForEvent('filechooser');
  await button(buttonName).click();
  await (await chooser).setFiles(files);
}

it('books a room and checks three guests in with their papers', async () => {
  await signInAs(STAFF.Sam);
  await selectRoom();
  await button('Book this room').click();
  await field('Guest name').fill('Lena Hart');
  await page.keyboard.press('Enter');
  await dialogsClosed();
  await card().getByRole('button', { name: 'Check guests in' }).click();
  await inDialog('3').click();
  await button('Webcam').click();
  await button('Take picture').click();
  await inDialog('Done').click();
  await choose('From this PC', [PDF, { ...PDF, name: 'notes.txt', mimeType: 'text/plain' }]);
  await see('notes.txt is not a photo or a PDF.');
  const scan = join(folder, 'scan.pdf');
  await writeFile(scan, Buffer.alloc(MAX_DOCUMENT_BYTES + 1));
  await choose('From this PC', scan);
  await see('scan.pdf is larger than 10 MB.');
  // With the picture, one more than the check-in request itself can carry.
  await page.evaluate(() => {
    const { readAsDataURL } = FileReader.prototype;
    FileReader.prototype.readAsDataURL = function (file) {
      setTimeout(() => readAsDataURL.call(this, file), 50);
    };
  });
  await choose('From this PC', Array(20).fill(PDF));
  await button('Check in and open the bill').dblclick();
  await see('Extra guest · 1 × 1 night');
  // The payment would bring back a night that was taken off here.
  for (const name of ['Decrease quantity', /^Delete Room 101/]) {
    expect(await button(name).isDisabled()).toBe(true);
  }
  expect((await room())?.session).toMatchObject({
    total: 115,
    stay: { guestName: 'Lena Hart', documents: 21 },
  });
});

it('keeps room service through an extension, bills late hours, and takes payment', async () => {
  // Rung up but not sent: only the register knows of it when the stay changes.
  await tile('Laundry').click();
  await page.getByRole('list', { name: 'Lines' }).getByText('Laundry').waitFor();
  await selectRoom();
  await button('+1 night').click();
  await see('Stay extended by a night.');
  await see('$237.00');

  await button('Open passport.pdf').click();
  await button('Open in the PDF viewer').click();
  const viewed = join(folder, 'viewed');
  await expect.poll(() => existsSync(viewed) && readFileSync(viewed, 'utf8')).toBe('%PDF-1.4');
  await inDialog('Close').click();

  sql('UPDATE table_sessions SET check_out_at = NULL').run();
  await see('no check-out set');
  await button('Change').click();
  await field("Main guest's name").fill('Lena Hartmann');
  await button('Save and update the bill').click();
  await see('Stay updated.');
  expect((await room())?.session?.stay).toMatchObject({
    guestName: 'Lena Hartmann',
    checkOutAt: null,
  });

  const checkOut = Date.now() - 1.1 * HOUR_MS;
  sql('UPDATE table_sessions SET opened_at = ?, check_out_at = ?').run(checkOut - 1, checkOut);
  await see('Late check-out · 2 hours');
  await card().getByText('$142.00').waitFor();
  await button('Check out and settle the bill').click();
  await page.getByRole('button', { name: 'Place Order' }).click();
  await page.getByRole('button', { name: /^Cash/ }).click();
  await page.keyboard.type('150');
  await see('Change to give');
  await page.keyboard.press('Enter');
  await page.getByText('Change due').locator('..').getByText('$8.00').waitFor();
  await page.keyboard.press('Escape');
  await expect.poll(room).toMatchObject({ status: 'needs_bussing' });
});

it('has the room cleaned from a phone, where a watch is found', async () => {
  await goTo('Rooms');
  await card().getByRole('button', { name: 'Open housekeeping' }).click();
  await button('Open task').click();
  await page.getByLabel('Assigned staff').selectOption({ label: 'Rosa' });
  await button('Save assignment and notes').click();
  await see('Waiting for cleaning / Rosa');

  await signInAs(STAFF.Rosa);
  await goTo(/House\s*keeping/);
  await page.setViewportSize({ width: 390, height: 844 });
  await button('Open task').click();
  await button('Start cleaning').click();
  await see('Cleaning / Rosa');
  await button('Open task').click();
  for (const check of CLEANING_CHECKS) {
    expect(await button('Request inspection').isDisabled()).toBe(true);
    await page.getByLabel(check).check();
  }
  await button('Request inspection').click();
  await see('Awaiting inspection / Rosa');
  await button('Open task').click();
  await see('Reception inspects this room next.');
  await page.keyboard.press('Escape');
  await dialogsClosed();

  await button('Found property').click();
  await page.getByLabel('Room', { exact: true }).selectOption({ label: 'Room 101' });
  await field('Item description').fill('Silver watch');
  await field('Storage location').fill('Safe');
  const picture = { width: 3000, height: 1500, channels: 3, background: 'silver' } as const;
  const buffer = await sharp({ create: picture }).png().toBuffer();
  await choose('Item photo', [{ name: 'watch.png', mimeType: 'image/png', buffer }]);
  await page.getByAltText('Found item preview').waitFor();
  await button('Save found item').click();
  await see('Stay: Lena Hartmann');
  const photo = (await page.getByAltText('Silver watch').getAttribute('src')) ?? '';
  const stored = await sharp(Buffer.from(photo.split(',')[1] ?? '', 'base64')).metadata();
  expect(stored).toMatchObject({ format: 'jpeg', width: 1000, height: 500 });
  expect(await button('Record collection').count()).toBe(0);

  // The form stays open, and the next guests come and go before another item turns up.
  sql(
    `INSERT INTO table_sessions (id, table_id, guest_name, status, opened_at, closed_at)
     SELECT 'next', id, 'Omar Reyes', 'closed', @now, @now + 1 FROM tables WHERE code = '101'`,
  ).run({ now: Date.now() });
  const guest = page.getByLabel('Guest stay').locator('option:checked');
  await expect.poll(() => guest.textContent(), { timeout: 60_000 }).toContain('Omar Reyes');
  await page.setViewportSize({ width: 1440, height: 900 });
});

it('lets reception approve the room and hand the watch back', async () => {
  await signInAs(STAFF.Sam);
  await goTo(/House\s*keeping/);
  await button('Open task').click();
  sql('UPDATE housekeeping_tasks SET version = version + 1').run();
  await button('Approve and release room').click();
  await see('This task changed on another screen. Refresh and try again.');
  expect((await room())?.status).toBe('needs_bussing');
  await button('Reload task').click();
  await button('Reload task').waitFor({ state: 'detached' });
  await button('Approve and release room').click();
  await see('No cleaning tasks waiting');
  expect((await room())?.status).toBe('available');

  await button('Found property').click();
  await button('Record collection').click();
  await field('Collector and reference').fill('Lena, passport seen');
  await button('Confirm collection').click();
  await see('Collected by: Lena, passport seen');
});
