// The tables of currencies and countries.
import { expect, it } from 'vitest';
import { COUNTRIES, findCountry } from './countries';
import { CURRENCIES, currencyOptions, findCurrency } from './currencies';

it('finds currencies case-insensitively and labels them with their symbol', () => {
  expect(findCurrency('inr')).toMatchObject({ symbol: '₹', numeric: '356' });
  // This symbol is the code with a trailing space, since `money` puts the symbol directly against
  // the digits.
  expect(findCurrency('KZT')).toMatchObject({ symbol: 'KZT ', numeric: '398' });
  expect(findCurrency('XYZ')).toBeUndefined();
  expect(currencyOptions()[0]).toEqual({ value: 'LKR', label: 'Sri Lankan Rupee (Rs)' });
});

it('finds a country with its currency and dialling code', () => {
  expect(findCountry('lk')).toEqual({
    code: 'LK',
    name: 'Sri Lanka',
    currency: 'LKR',
    dial: '94',
  });
  expect(findCountry('BG')?.currency).toBe('EUR');
  // An unknown, empty or null code gives undefined, not an error.
  expect([findCountry('XK'), findCountry(''), findCountry(null)]).toEqual(Array(3).fill(undefined));
});

it('has no duplicate, unsorted or invalid rows', () => {
  const names = COUNTRIES.map(({ name }) => name);
  // The names are copied before sorting, because `sort` works in place and the array would
  // otherwise be compared with itself.
  expect(names).toEqual([...names].sort(new Intl.Collator('en').compare));
  for (const codes of [COUNTRIES.map(({ code }) => code), CURRENCIES.map(({ code }) => code)]) {
    // A set drops repeats, so a duplicate code makes it smaller than the list.
    expect(new Set(codes).size).toBe(codes.length);
  }
  expect(COUNTRIES.filter(({ currency }) => !findCurrency(currency))).toEqual([]);
  // Dialling codes are bare digits: "94" passes and "+94" does not. A four-digit code must start
  // with 1.
  expect(COUNTRIES.filter(({ dial }) => !/^(1|7|[2-9]\d{1,2}|1\d{3})$/.test(dial))).toEqual([]);
});
