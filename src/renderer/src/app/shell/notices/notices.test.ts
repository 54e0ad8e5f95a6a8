import type { KitchenTicket, KitchenTicketState } from '@shared/routes/kitchen';
import { expect, it } from 'vitest';
import { housekeepingNotice } from './housekeeping';
import { watchKitchen } from './kitchen';
import type { Notice } from './notice';
import { watchStock } from './stock';

const MINUTE = 60_000;

const ticket = (n: number, state: KitchenTicketState, more?: Partial<KitchenTicket>) =>
  ({ orderId: `o${n}`, orderNo: `#${n}`, table: `T${n}`, state, ...more }) as KitchenTicket;

const texts = (notices: Notice[]) =>
  notices.map(({ title, detail }) => (detail ? `${title} | ${detail}` : title));

const returned = { items: ['Soup', 'Pie'], reason: 'Sold out', by: 'Kofi', at: 0 };

it.each([
  ['chef', 'queued', ['New order for the kitchen: T1 - #1.'], 'normal', 1],
  ['manager', 'queued', [], null, 0],
  ['waitress', 'ready', ['T1: order #1 is ready to collect.'], 'normal', 1],
  ['chef', 'ready', [], null, 0],
  [
    'cashier',
    'returned',
    ['T1: order #1 was sent back by the kitchen. | Not available: Soup, Pie. Sold out'],
    'urgent',
    1,
  ],
  ['cashier', 'bill_requested', ['T1: bill #1 is waiting at the counter.'], null, 0],
  ['waitress', 'bill_requested', [], null, 0],
] as const)('tells a %s once about a ticket that is %s', (role, state, said, alert, waiting) => {
  const compare = watchKitchen(role);
  compare([], 0);
  const news = compare([ticket(1, state, { returned })], 0);
  expect([texts(news.notices), news.alert, news.waiting]).toEqual([said, alert, waiting]);
  expect(compare([ticket(1, state)], 0)).toEqual({ notices: [], alert: null, waiting });
});

it('sums up what is waiting at sign-in', () => {
  const states = ['ready', 'ready', 'returned', 'bill_requested'] as const;
  const queue = states.map((state, i) => ticket(i + 1, state));
  expect(texts(watchKitchen('cashier')(queue, 0).notices)).toEqual([
    '2 orders are ready to collect. | T1 - #1, T2 - #2',
    'Order sent back by the kitchen: T3 - #3. | Open Kitchen & service to change and resend.',
  ]);
});

it('reports a late ticket once per start', () => {
  const compare = watchKitchen('chef');
  const check = (startedAt: number, now: number) =>
    compare(
      [ticket(1, 'preparing', { startedAt: startedAt * MINUTE, prepMinutes: 10 })],
      now * MINUTE,
    );
  expect(check(1, 10).alert).toBeNull();
  expect(texts(check(1, 13).notices)).toEqual([
    'Order #1 for T1 is running late. | 2 min past its 10 min cooking time. Service has been told.',
  ]);
  expect(check(1, 20).alert).toBeNull();
  expect(check(20, 30.1).alert).toBe('urgent');
});

it('counts every housekeeping update and names the first few', () => {
  const status = 'in_progress' as const;
  const tasks = [...'1234'].map((id) => ({ id, room: id, status, version: 1 }));
  const properties = [...'ABC'].map((id) => ({ id, description: id, version: 1 }));
  expect(housekeepingNotice({ tasks, properties })).toMatchObject({
    title: '7 housekeeping updates',
    detail:
      '1: in progress · 2: in progress · 3: in progress · Found property: A · Found property: B',
  });
  expect(housekeepingNotice({ tasks: [], properties: [] })).toBeNull();
});

it('announces only the stock alerts that are new', () => {
  const compare = watchStock();
  const low = (names: string) =>
    [...names].map((name) => ({ id: name, name, stockQty: 1, lowStock: 2, unit: 'kg' }));
  const expires = (name: string, daysLeft: number) =>
    ({ id: name, name, daysLeft, expiryDate: '2026-03-01', stockQty: 1, unit: 'kg' }) as const;

  expect(texts(compare({ lowStock: low('ABCDEF'), expiring: [expires('Milk', 0)] }))).toEqual([
    '6 products are low on stock. | A (1 kg left), B (1 kg left), C (1 kg left), D (1 kg left) and 2 more. See Stock → Needs reorder.',
    '1 product expires soon. | Milk (today)',
  ]);
  const later = { lowStock: low('AG'), expiring: [expires('Milk', -1), expires('Eggs', 1)] };
  expect(texts(compare(later))).toEqual([
    'Low on stock: G. | G (1 kg left). See Stock → Needs reorder.',
    '1 product has expired, 1 expire soon. | Milk (expired 2026-03-01), Eggs (in 1 day)',
  ]);
  expect(compare(later)).toEqual([]);
});
