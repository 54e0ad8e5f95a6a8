import { isoDay } from '@shared/days';
import type { Product } from '@shared/routes/catalog';
import { expect, it } from 'vitest';
import { expiryTone, signed, stockValue } from './stock-display';

it.each([
  [-1, 'danger', /^Expired \w/],
  [0, 'warn', /^Expires today$/],
  [1, 'warn', /^Expires in 1 day$/],
  [30, 'warn', /^Expires in 30 days$/],
  [31, 'muted', /^Expires .*\d{4}$/],
])('shows an expiry %d days ahead as %s', (days, tone, text) => {
  expect(expiryTone(isoDay(days))).toEqual({ tone, text: expect.stringMatching(text) });
});

it('signs a quantity and rounds it to three decimals', () => {
  expect([2.5, -3, 1.23456, 0].map(signed)).toEqual(['+2.5', '-3', '+1.235', '0']);
});

it('values only goods whose stock is counted', () => {
  const tea = { cost: 2, price: 5, stockQty: 10, trackStock: 1 };
  const products = [tea, { ...tea, stockQty: -3 }, { ...tea, trackStock: 0 }] as Product[];
  expect([stockValue(products, 'cost'), stockValue(products, 'price')]).toEqual([20, 50]);
});
