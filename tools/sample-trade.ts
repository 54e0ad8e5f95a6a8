// Three weeks of believable sales from a shop's own catalogue, for the dashboard's picture.
import { DAY_MS } from '@shared/days';
import { sql } from '../src/main/database/sql';
import type { TestTill } from '../test/till';

/** Bills per hour from 08:00, with a lunchtime and an after-work rush. */
const BILLS_BY_HOUR = [2, 3, 2, 3, 6, 5, 2, 2, 3, 5, 5, 3, 2];
/** Sunday first. */
const WEEKDAY_FACTORS = [0.7, 0.6, 0.7, 0.8, 0.9, 1.1, 1.3];
const MEMBERS = ['Amara Okafor', 'Daniel Reyes', 'Priya Nair', 'Tom Becker', 'Yuki Sato'];

let seed = 7;

/** Repeatable, so the picture changes only with the code and the date. */
function random(): number {
  seed = (seed * 48271) % 2147483647;
  return seed / 2147483647;
}

/** Favours the start of the list. */
const pick = <Item>(items: readonly Item[]) => items[Math.floor(random() ** 1.6 * items.length)];

function saleTimes(): number[] {
  const times: number[] = [];
  for (let daysAgo = 20; daysAgo >= 0; daysAgo--) {
    const day = new Date(Date.now() - daysAgo * DAY_MS);
    const factor = (WEEKDAY_FACTORS[day.getDay()] ?? 1) * (1 - daysAgo / 28);
    BILLS_BY_HOUR.forEach((bills, i) => {
      for (let n = 0; n < bills * factor; n++) times.push(day.setHours(8 + i, random() * 60));
    });
  }
  return times.filter((time) => time < Date.now());
}

export async function ringUpSampleTrade(till: TestTill, token: string): Promise<void> {
  const products = sql<{ productId: string; name: string; unitPrice: number }>(
    'SELECT id AS productId, name, price AS unitPrice FROM products WHERE active ORDER BY length(name), name',
  ).all();
  const members = [];
  for (const name of MEMBERS) members.push(await till.ask('customers:create', { name }, token));

  for (const time of saleTimes()) {
    const member = random() < 0.25 ? pick(members) : undefined;
    const basket = new Set(
      Array.from({ length: (member ? 2 : 1) + random() * 3 }, () => pick(products)),
    );
    const lines = [...basket].flatMap((product) =>
      product ? { ...product, qty: random() < 0.3 ? 2 : 1 } : [],
    );
    const customer = { customerId: member?.id, customerName: member?.name };
    const cart = { businessType: 'retail', mode: 'retail', lines, ...customer } as const;
    const { id: orderId, total: amount } = await till.ask('orders:save', cart, token);
    await till.ask(
      'orders:tender',
      { orderId, amount, method: random() < 0.4 ? 'cash' : 'card' },
      token,
    );
    if (random() < 0.02)
      await till.ask('orders:refund', { orderId, amount, reason: 'Faulty' }, token);
    sql('UPDATE orders SET created_at = ?, closed_at = ? WHERE id = ?').run(time, time, orderId);
  }
  // Whatever sold out gets a small delivery, so it shows as low instead of negative.
  const soldOut = sql<{ productId: string; delta: number }>(
    'SELECT id AS productId, round(low_stock / 2) + 1 - stock_qty AS delta FROM products WHERE stock_qty <= 0',
  ).all();
  for (const delivery of soldOut)
    await till.ask('stock:adjust', { ...delivery, reason: 'delivery' }, token);
}
