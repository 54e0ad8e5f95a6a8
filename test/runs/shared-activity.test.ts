// In the real window, an owner settles a conflict with another till and sets up a receipt endpoint.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { getLiveRecord, putLiveRecord } from '../../tools/vendor-server/services/live';
import { saveTicket } from '../linked-till';
import { closeShopWindow, openShopWindow, server, shopId, till, token } from '../shop-window';
import { button, go, page, reloadAsOwner, see } from '../window';

beforeAll(async () => {
  await openShopWindow('Corner Pantry');
  await reloadAsOwner();
});

afterAll(closeShopWindow);

it('shows both copies of a conflicting bill, exports them and takes the shared one', async () => {
  const { id, orderNo, items } = await saveTicket(till, token);
  const onServer = () => getLiveRecord(server.db, shopId, 'orders', id)?.rows;
  await expect.poll(onServer).toBeDefined();
  server.intercept = () => ({ status: 503 });
  const lines = items.map((item) => ({ ...item, lineId: item.id }));
  const bill = { id, businessType: 'retail', mode: 'retail', lines } as const;
  await till.ask('orders:save', { ...bill, note: 'Oat milk' }, token);
  await till.ask('orders:tender', { orderId: id, method: 'cash', amount: 4 }, token);
  const orders = [{ ...onServer()?.orders?.[0], note: 'No sugar' }];
  putLiveRecord(server.db, shopId, { entity: 'orders', id, rows: { ...onServer(), orders } });
  server.intercept = null;

  await go('/shared');
  const card = page.getByRole('region', { name: orderNo });
  await card.getByText('This device').click();
  await card.getByText('Shared copy').click();
  await see('cash - 4 (captured)');
  await see('No sugar');

  const browser = await page.context().newCDPSession(page);
  await browser.send('Browser.setDownloadBehavior', {
    behavior: 'allow',
    downloadPath: till.userData,
  });
  await button('Export both copies').click();
  const exported = () =>
    JSON.parse(readFileSync(join(till.userData, `conflict-${id}.json`), 'utf8'));
  await vi.waitFor(() => expect(exported().local.rows.payments).toHaveLength(1), {
    timeout: 60_000,
  });

  await button('Use shared version').click();
  await see('It also gets the payments and refunds that only this till has.');
  await button('Archive local copy and use shared').click();
  await see('1 recent decision retained on this device for reconciliation.');
  await see('0 changes waiting · 0 conflicts');
  expect(await till.ask('orders:get', { id }, token)).toMatchObject({ note: 'No sugar', paid: 4 });
});

it('tests the endpoint with the key just typed, and keeps that key when the field is empty', async () => {
  server.intercept = ({ path, headers }) =>
    path === '/own' ? { status: headers.authorization === 'Bearer k-2' ? 200 : 401 } : undefined;
  await go('/settings/sync');
  await page.getByLabel('Endpoint URL').fill(` ${server.url}/own `);
  const key = page.getByLabel('API key', { exact: true });
  await key.fill('k-1');
  await button('Save & test').click();
  await see('The endpoint rejected your API key.');
  await key.fill('k-2');
  await button('Save & test').click();
  await see('Turn on the switch above to start sending receipts there.');
  expect(await key.inputValue()).toBe('');

  await page.getByText('Send receipts to the cloud when online').click();
  await button('Save & test').click();
  await vi.waitFor(
    async () =>
      expect(await till.ask('sync:test', null, token)).toEqual({
        ok: true,
        message: 'Endpoint saved and reachable.',
      }),
    { timeout: 60_000 },
  );
});
