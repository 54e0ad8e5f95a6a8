// A shop's staff, branches and menu rows. They travel inside the catalogue request; the last write wins.
import { type Json, listOf, recordsOf } from '@shared/values';
import type { VendorDb } from '../db';
import { textField } from '../http';
import type { Service } from '../router';

/**
 * Rows of four kinds share one table as JSON, and a later write with the same shop, kind and id
 * replaces the earlier one. exchangeStaff first stores what a request brings and then reads
 * everything back, so a till also receives the rows of the others. A deleted branch is not erased
 * but gets a marker row, which the readers filter by. A till that still sends the old branch
 * therefore cannot bring it back.
 */
type Kind = 'user' | 'branch' | 'deleted-branch' | 'menu';

/**
 * Ordered by first arrival: an update keeps the row's place.
 */
const listRows = (db: VendorDb, shopId: string, kind: Kind): Json[] =>
  db
    .all<{ json: string }>(
      'SELECT json FROM staff_rows WHERE shop_id = ? AND kind = ? ORDER BY rowid',
      shopId,
      kind,
    )
    .map(({ json }) => JSON.parse(json));

export function getStaff(db: VendorDb, shopId: string) {
  const deletedBranches = listRows(db, shopId, 'deleted-branch').map(({ id }) => textField(id));
  return {
    users: listRows(db, shopId, 'user'),
    branches: listRows(db, shopId, 'branch').filter(
      ({ id }) => !deletedBranches.includes(textField(id)),
    ),
    deletedBranches,
  };
}

/** Stores the rows of a request, and returns the whole of the staff and the menu. */
export function exchangeStaff(db: VendorDb, shopId: string, body: Json) {
  const put = (kind: Kind, id: unknown, row: object) =>
    db.run(
      'INSERT INTO staff_rows VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET json = excluded.json',
      shopId,
      kind,
      textField(id),
      JSON.stringify(row),
    );
  for (const user of recordsOf(body.users)) put('user', user.id, user);
  for (const branch of recordsOf(body.branches)) put('branch', branch.id, branch);
  for (const id of listOf(body.deletedBranches)) put('deleted-branch', id, { id });
  // Product 7 at branch "b1" is stored as "7|b1", one row for each pair.
  for (const row of recordsOf(body.menu)) put('menu', `${row.product_id}|${row.branch_id}`, row);
  const staff = getStaff(db, shopId);
  // Rows with neither value are left out of the answer but still stored, as that is how a till
  // overwrites an earlier "unavailable".
  const menu = listRows(db, shopId, 'menu').filter(
    (row) =>
      (row.unavailable || row.prep_minutes) &&
      !staff.deletedBranches.includes(textField(row.branch_id)),
  );
  return { staff, menu };
}

export const staff: Service = {
  tables: `CREATE TABLE IF NOT EXISTS staff_rows (
    shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE, kind TEXT NOT NULL, id TEXT NOT NULL,
    json TEXT NOT NULL, PRIMARY KEY (shop_id, kind, id))`,
  routes: [],
};
