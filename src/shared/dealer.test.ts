import { expect, it } from 'vitest';
import { cleanDealer } from './dealer';

it('gives one dealer one name', () => {
  expect(cleanDealer('  Acme \t Traders ')).toBe('Acme Traders');
  expect(cleanDealer(' \n ')).toBeNull();
  expect(cleanDealer(undefined)).toBeNull();
});

it('cuts a long name so that it still cleans to itself', () => {
  for (const long of [`${'a'.repeat(159)} Ltd`, `${'a'.repeat(159)}💍💍`]) {
    const name = cleanDealer(long);
    expect(cleanDealer(name)).toBe(name);
    // Half of a two-part character would come back from the database as another one.
    expect(Buffer.from(name ?? '').toString()).toBe(name);
  }
});
