// Test helper: the shop's own website, placing orders at the practice server.
import type { VendorServer } from '../tools/vendor-server';

/** A wash for 80, with a deposit of 30. */
const BOOKING = {
  externalId: 'BK-1',
  customer: { name: 'Kim Lee', email: 'kim@mail.test' },
  vehicle: { category: 'Sedan', make: 'Kestrel', plate: 'ABC 123' },
  items: [{ name: 'Full wash', unitPrice: 80 }],
  payments: [{ method: 'card', amount: 30, reference: 'ch_1' }],
};

/** Returns the order's id. Throws the server's message if it is refused. */
export async function placeWebsiteOrder(
  server: VendorServer,
  secret: string | undefined,
  changes: object = {},
): Promise<string> {
  const response = await fetch(`${server.url}/api/v1/orders`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${secret}` },
    body: JSON.stringify({ ...BOOKING, ...changes }),
  });
  const { id, error } = (await response.json()) as { id: string; error?: string };
  if (error) throw new Error(error);
  return id;
}
