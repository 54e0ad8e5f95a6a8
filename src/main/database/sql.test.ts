import Database from 'better-sqlite3';
import { expect, it } from 'vitest';
import { sql } from './sql';

it('binds values unchanged, and leaves what only looks like a parameter alone', () => {
  const db = new Database(':memory:');
  const select = sql(
    `SELECT 1-? AS "why?", -- the guest's share
       'it''s me@shop.test?' || @code AS text, ? AS bytes, @none AS none`,
    db,
  );
  const bytes = Buffer.from('tea');
  expect(select.get(3, bytes, { code: '007', none: null })).toEqual({
    'why?': -2,
    text: "it's me@shop.test?007",
    bytes,
    none: null,
  });
  db.close();
});
