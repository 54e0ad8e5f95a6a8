// Keeps a table's status in line with its booking, and with its covers, which are records of their own.
import type { LiveChange } from '@shared/routes/live';
import { sql } from '../../../database/sql';
import type { Db } from '../rows';
import { captureAgain } from './snapshot';

const IS_SEATED = `EXISTS (
  SELECT 1 FROM table_sessions s WHERE s.table_id = tables.id AND s.status = 'open')`;

const FITTING_STATUS = `CASE
  WHEN ${IS_SEATED} THEN iif(status = 'bill_requested', status, 'occupied')
  WHEN status NOT IN ('available', 'reserved') THEN 'needs_bussing'
  WHEN booking_name IS NULL THEN 'available' ELSE 'reserved' END`;

/**
 * Merging a table or a cover can leave a table taken without guests, or free with them or with a
 * booking. Corrects the tables among `changes`, and those that the covers among them are or were on.
 * Call inside `withoutCapture`.
 */
export function fitTableStatuses(db: Db, changes: LiveChange[]): void {
  if (changes.length === 0) return;
  const ids = JSON.stringify(
    changes.flatMap(({ id, rows }) => [id, rows.table_sessions?.[0]?.table_id ?? id]),
  );
  // A table that was merged into another is taken without guests of its own.
  const fit = sql(
    `UPDATE tables SET status = ${FITTING_STATUS}
     WHERE id IN (
       SELECT value FROM json_each(@ids) UNION
       SELECT table_id FROM table_sessions WHERE id IN (SELECT value FROM json_each(@ids)))
     AND merged_into IS NULL AND status <> ${FITTING_STATUS}`,
    db,
  );
  captureAgain(db, () => fit.run({ ids }));
}
