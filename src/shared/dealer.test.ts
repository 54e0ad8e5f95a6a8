import { expect, it } from 'vitest';
import { cleanDealer } from './dealer';

it('collapses whitespace and returns null for an empty name', () => {
  expect(cleanDealer('  Acme \t Traders ')).toBe('Acme Traders');
  expect(cleanDealer(' \n ')).toBeNull();
  expect(cleanDealer(undefined)).toBeNull();
});

it('truncates a long name so that cleaning it again changes nothing', () => {
  for (const long of [`${'a'.repeat(159)} Ltd`, `${'a'.repeat(159)}💍💍`]) {
    const name = cleanDealer(long);
    expect(cleanDealer(name)).toBe(name);
    // Half a surrogate pair wouldn't survive the round trip through UTF-8 in the database.
    expect(Buffer.from(name ?? '').toString()).toBe(name);
  }
});
