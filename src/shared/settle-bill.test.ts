import { expect, it } from 'vitest';
import { describeGivenBack } from './given-back';
import type { LiveChange } from './routes/live';
import type { OrderStatus } from './routes/orders';
import { settleBill } from './settle-bill';

type Taken = [id: string, method: string, amount: number, tip?: number];
type Copy = [status: OrderStatus, ...payments: Taken[]];

/** A bill of 100, tips included in `total`. A refund has a negative amount. */
function copy([status, ...payments]: Copy, times: object = {}): LiveChange {
  const tips = payments.reduce((sum, [, , , tip = 0]) => sum + tip, 0);
  return {
    entity: 'orders',
    id: 'o',
    revision: 1,
    rows: {
      orders: [
        {
          status,
          total: 100 + tips,
          tip: tips,
          paid: 0,
          credited_at: null,
          closed_at: null,
          ...times,
        },
      ],
      payments: payments.map(([id, method, amount, tip = 0], index) => ({
        id,
        method,
        amount,
        tip,
        status: amount < 0 ? 'refunded' : 'captured',
        created_at: index,
      })),
    },
  };
}

const money = (amount: number) => amount.toFixed(2);

it.each<[string, local: Copy, shared: Copy, kept: 'local' | 'shared', result: string]>([
  [
    'a part payment on a changed ticket',
    ['tendering', ['a', 'cash', 40]],
    ['open'],
    'shared',
    'open 40/100',
  ],
  ['a payment and a new dish', ['paid', ['a', 'cash', 100]], ['open'], 'local', 'paid 100/100'],
  [
    'two payments of one bill',
    ['paid', ['a', 'card', 100]],
    ['paid', ['b', 'card', 100]],
    'shared',
    'paid 100/100, back: 100.00 by card',
  ],
  [
    'change that was given already',
    ['paid', ['a', 'cash', 120]],
    ['paid', ['b', 'card', 105, 5]],
    'shared',
    'paid 105/105, back: 100.00 by cash',
  ],
  [
    'a refund and a payment',
    ['paid', ['a', 'cash', 100]],
    ['refunded', ['b', 'cash', 100], ['r', 'cash', -100]],
    'shared',
    'refunded 100/100, back: 100.00 by cash',
  ],
  [
    'two halves of a debt',
    ['credit', ['a', 'cash', 60]],
    ['credit', ['b', 'card', 40]],
    'shared',
    'paid 100/100',
  ],
  [
    'a payment on a void bill',
    ['tendering', ['a', 'card', 30]],
    ['void'],
    'shared',
    'void 30/100, back: 30.00 by card',
  ],
  [
    'a void that gave a deposit back',
    ['void', ['a', 'cash', 30]],
    ['open', ['a', 'cash', 30]],
    'shared',
    'open 30/100, collect: 30.00 by cash',
  ],
])('settles %s', (_, local, shared, kept, result) => {
  const bill = settleBill(copy(local), copy(shared));
  if (!bill) throw new Error('No bill was settled.');
  const back = describeGivenBack(bill.toGiveBack, money);
  const collect = describeGivenBack(bill.toCollect, money);
  const text = `${bill.status} ${bill.paid}/${bill.total}`;
  expect([
    bill.keepsLocal ? 'local' : 'shared',
    text + (back && `, back: ${back}`) + (collect && `, collect: ${collect}`),
  ]).toEqual([kept, result]);
});

it('tells whether both tills took the goods off stock', () => {
  const bill = (at: number): LiveChange => copy(['paid', ['a', 'cash', 100]], { closed_at: at });
  expect([settleBill(bill(1), bill(2)), settleBill(bill(1), bill(1))]).toMatchObject([
    { stockBookedTwice: 'sale' },
    { stockBookedTwice: null },
  ]);
});

it('tells of goods that both tills put back, although the other one has told of their sale', () => {
  const bill = (at: number, refund: string): LiveChange => {
    const copied = copy(['refunded', [refund, 'cash', -100]], { closed_at: at });
    for (const payment of copied.rows.payments ?? []) payment.meta = '{"restock":true}';
    return copied;
  };
  expect(settleBill(bill(1, 'a'), bill(2, 'b'), true)?.stockBookedTwice).toBe('return');
});

it('keeps a paid bill that another till removed, and gives up an unpaid one', () => {
  const removed: LiveChange = { entity: 'orders', id: 'o', revision: 2, rows: { orders: [] } };
  expect(settleBill(copy(['paid', ['a', 'cash', 100]]), removed)).toMatchObject({
    keepsLocal: true,
  });
  expect(settleBill(copy(['open']), removed)).toBeNull();
});
