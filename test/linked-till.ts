// Test fixture: a till linked to the practice server, syncing only when the test tells it to.
import type { BusinessType } from '@shared/business';
import type { LineInput, Order } from '@shared/routes/orders';
import { sql } from '../src/main/database/sql';
import { stopSync } from '../src/main/services/sync/service';
import { setSyncRunning } from '../src/main/services/sync/status';
import { vendorCredentials } from '../src/main/services/vendor/link';
import type { VendorServer } from '../tools/vendor-server';
import { ASHA, openBusiness, startOnlineTill } from './online';
import type { TestTill, TillClient } from './till';

export function stopSyncTimers(): void {
  stopSync();
  setSyncRunning(true);
}

export interface LinkedTill {
  till: TestTill;
  server: VendorServer;
  shopId: string;
  /** The owner's. */
  token: string;
  /** Sends a request to the server under this till's key, to play another till. */
  post(path: string, body: object): Promise<Record<string, unknown>>;
  stop(): Promise<void>;
}

export async function startLinkedTill(businessType?: BusinessType): Promise<LinkedTill> {
  const { server, till } = await startOnlineTill();
  // Comes before the sign-up, so that the timers are dealt with by the time the till is linked to
  // a business.
  stopSyncTimers();
  await till.ask('account:signup', ASHA);
  const { shop, token } = await openBusiness(till, 'Corner Pantry', businessType);
  // Can be read only after `openBusiness` has linked the till. It is read once, so `post` keeps
  // sending this key even if the link changes later.
  const headers = { 'X-Shop-Key': vendorCredentials()?.key ?? '' };
  return {
    till,
    server,
    token,
    shopId: shop.id,
    async post(path, body) {
      const response = await fetch(server.url + path, {
        method: 'POST',
        headers,
        body: JSON.stringify(body),
      });
      // The HTTP status isn't checked: a refusal is returned like any other reply, so the caller
      // must look at the body. A reply that isn't JSON rejects.
      return (await response.json()) as Record<string, unknown>;
    },
    async stop() {
      // The till stops first, so it never runs without its server.
      await till.stop();
      await server.stop();
    },
  };
}

export function saveTicket(
  till: TillClient,
  token: string,
  line: Partial<LineInput> = {},
): Promise<Order> {
  // `line` overrides the defaults: `{ qty: 3 }` makes three teas at 10 each.
  const lines = [{ name: 'Tea', qty: 1, unitPrice: 10, ...line }];
  return till.ask('orders:save', { businessType: 'retail', mode: 'retail', lines }, token);
}

export async function sell(
  till: TillClient,
  token: string,
  line?: Partial<LineInput>,
): Promise<Order> {
  // Tenders the total that the till worked out, so the payment is exact whatever the tax or line.
  const { id, total } = await saveTicket(till, token, line);
  return (await till.ask('orders:tender', { orderId: id, method: 'cash', amount: total }, token))
    .order;
}

/**
 * A table's name can't be a bound parameter, so it goes into the SQL text. Pass fixed names only.
 */
export const selectAll = (table: string) =>
  sql<Record<string, unknown>>(`SELECT * FROM ${table}`).all();
