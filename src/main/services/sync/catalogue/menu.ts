// Shares which dishes are switched off in each branch, and how long they take to cook.
import { type Json, recordsOf, textOf } from '@shared/values';
import { sql } from '../../../database/sql';
import { agree, agreed, fingerprint } from '../../accounts/agreed';
import { flag, numberOrZero } from '../../vendor/fields';
import type { Row } from '../rows';

/** The order of the fields is part of the fingerprint. */
const menuRow = (row: Json) => ({
  product_id: textOf(row.product_id),
  branch_id: textOf(row.branch_id),
  unavailable: flag(row.unavailable),
  prep_minutes: Math.round(numberOrZero(row.prep_minutes)) || null,
});

export type WireMenu = ReturnType<typeof menuRow>;

const keyOf = (row: WireMenu): string => `${row.product_id}|${row.branch_id}`;
const byKey = (rows: WireMenu[]) => new Map(rows.map((row) => [keyOf(row), row]));

/** The state of a dish that has no menu row. */
function plainRow(key: string): WireMenu {
  const [product_id, branch_id] = key.split('|');
  return menuRow({ product_id, branch_id });
}

/** Every key that has a row here, an agreed fingerprint, or is among `otherKeys`. */
function localMenu(otherKeys: Iterable<string> = []) {
  const stored = sql<Row>(
    `SELECT product_id, branch_id, a.at IS NOT NULL AS unavailable, p.minutes AS prep_minutes
     FROM menu_availability a FULL JOIN menu_prep p USING (product_id, branch_id)`,
  ).all();
  const rows = byKey(stored.map(menuRow));
  const hashes = agreed('menu');
  return [...new Set([...rows.keys(), ...hashes.keys(), ...otherKeys])].map((key) => {
    const row = rows.get(key) ?? plainRow(key);
    const isChanged = fingerprint(row) !== (hashes.get(key) ?? fingerprint(plainRow(key)));
    return { key, row, isChanged };
  });
}

export const collectMenu = (): WireMenu[] =>
  localMenu().flatMap(({ row, isChanged }) => (isChanged ? row : []));

const agreeMenu = (row: WireMenu): void => agree('menu', keyOf(row), fingerprint(row));

export const markMenuSent = (sent: WireMenu[]): void => sent.forEach(agreeMenu);

function writeMenu(row: WireMenu): void {
  const values = { ...row, now: Date.now() };
  const ofDish = 'WHERE product_id = @product_id AND branch_id = @branch_id';
  sql(
    row.unavailable
      ? `INSERT INTO menu_availability (product_id, branch_id, at)
         VALUES (@product_id, @branch_id, @now) ON CONFLICT DO NOTHING`
      : `DELETE FROM menu_availability ${ofDish}`,
  ).run(values);
  sql(
    row.prep_minutes
      ? `INSERT INTO menu_prep (product_id, branch_id, minutes, at)
         VALUES (@product_id, @branch_id, @prep_minutes, @now)
         ON CONFLICT DO UPDATE SET minutes = excluded.minutes, at = excluded.at`
      : `DELETE FROM menu_prep ${ofDish}`,
  ).run(values);
}

/** Returns the number of rows taken. `menu` lists every dish that isn't plain. */
export function applyMenu(menu: unknown, sent: WireMenu[]): number {
  if (!Array.isArray(menu)) return 0;
  const received = byKey(
    recordsOf(menu)
      .map(menuRow)
      .filter((row) => row.product_id && row.branch_id),
  );
  const sentRows = byKey(sent);
  let taken = 0;
  for (const { key, row, isChanged } of localMenu(received.keys())) {
    const target = received.get(key) ?? plainRow(key);
    if (isChanged || sentRows.has(key) || fingerprint(target) === fingerprint(row)) continue;
    writeMenu(target);
    agreeMenu(target);
    taken++;
  }
  return taken;
}
