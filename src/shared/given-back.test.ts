import { expect, test } from 'vitest';
import { describeGivenBack, splitPayments } from './given-back';
import type { OrderStatus } from './routes/orders';

type Taken = [method: string, amount: number, status?: string];

test.each<[string, OrderStatus, number, Taken[], string]>([
  ['change', 'paid', 12.5, [['cash', 20]], '7.50 by cash'],
  ['a card deposit', 'paid', 104.5, [['card', 300]], '195.50 by card'],
  [
    'cash first',
    'paid',
    50,
    [
      ['cash', 30],
      ['card', 60],
    ],
    '30.00 by cash and 10.00 by card',
  ],
  [
    'latest first',
    'paid',
    50,
    [
      ['upi', 40],
      ['card', 40],
      ['card', 5],
    ],
    '35.00 by card',
  ],
  [
    'a debt that two tills collected',
    'paid',
    110,
    [
      ['card', 55],
      ['card', 110],
    ],
    '55.00 by card',
  ],
  [
    'a void bill',
    'void',
    500,
    [
      ['card', 100],
      ['cash', 40],
    ],
    '40.00 by cash and 100.00 by card',
  ],
  [
    'refunds',
    'refunded',
    10,
    [
      ['cash', 12],
      ['cash', -10, 'refunded'],
    ],
    '2.00 by cash',
  ],
  [
    'a failed payment',
    'paid',
    10,
    [
      ['card', 10, 'failed'],
      ['paypal', 10],
    ],
    '',
  ],
  ['an open bill', 'tendering', 10, [['card', 30]], ''],
])('gives back: %s', (_case, status, total, taken, expected) => {
  const payments = taken.map(([method, amount, state = 'captured']) => ({
    method,
    amount,
    status: state,
  }));
  const { givenBack } = splitPayments({ status, total, payments });
  expect(describeGivenBack(givenBack, (amount) => amount.toFixed(2))).toBe(expected);
});

test('what a bill kept is its total, whatever was given back', () => {
  const payments = [
    { method: 'card', amount: 40, status: 'captured' },
    { method: 'cash', amount: 20, status: 'captured' },
    { method: 'cash', amount: -5, status: 'refunded' },
  ];
  expect(splitPayments({ status: 'refunded', total: 47.5, payments }).kept).toEqual([
    { method: 'cash', amount: 7.5 },
    { method: 'card', amount: 40 },
  ]);
});
