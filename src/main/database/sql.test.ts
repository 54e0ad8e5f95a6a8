import Database from 'better-sqlite3';
import { expect, it } from 'vitest';
import { sql, transaction } from './sql';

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

it('writes nothing of a transaction that a full disk rolled back, even if the error was caught', () => {
  const db = new Database(':memory:');
  db.exec('CREATE TABLE notes (text); PRAGMA max_page_count = 2');
  const note = (text: string) => sql('INSERT INTO notes VALUES (?)', db).run(text);
  const overfill = () => expect(() => note('x'.repeat(100_000))).toThrow('disk is full');
  for (const rest of [() => {}, () => note('after'), () => transaction(() => note('inner'), db)]) {
    const work = () => {
      note('before');
      overfill();
      rest();
    };
    expect(() => transaction(work, db)).toThrow('disk is full');
  }
  transaction(() => note('next'), db);
  expect(sql('SELECT text FROM notes', db).all()).toEqual([{ text: 'next' }]);
  db.close();
});
