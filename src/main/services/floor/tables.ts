// Saving, deleting and setting the status of a single space (a table or room).
import { isBookedBy } from '@shared/booking';
import { clamp } from '@shared/numbers';
import {
  TABLE_STATUSES,
  type Table,
  type TableInput,
  type TableStatus,
} from '@shared/routes/tables';
import { trimmed } from '@shared/values';
import { sql, transaction } from '../../database/sql';
import { audit } from '../core/audit';
import { newId } from '../core/new-id';
import { getSetting } from '../core/settings';
import { getOpenTaskId, isHousekept, queueCleaning } from './cleaning';
import { cleanFeatures, parseFeatures } from './features';
import { getOpenCover, getSpace, getTable, type SpaceRow } from './listing';

/** Truncates to an integer and clamps it; a non-numeric value uses the fallback. */
export function clampInt(value: unknown, fallback: number, min: number, max: number): number {
  const given = value === null || value === undefined ? Number.NaN : Math.trunc(Number(value));
  return clamp(Number.isNaN(given) ? fallback : given, min, max);
}

/** Rounds a room price to cents. Anything but a positive amount becomes 0, meaning "not charged". */
export function cleanPrice(value: unknown): number {
  const cents = Math.round(Number(value) * 100);
  return Number.isFinite(cents) && cents > 0 ? cents / 100 : 0;
}

export const cleanZone = (zone: unknown): string => trimmed(zone) || 'Main';

function cleanStatus(status: unknown): TableStatus {
  const known = TABLE_STATUSES.find((candidate) => candidate === status);
  if (!known) throw new Error('Choose a status that the floor knows.');
  return known;
}

/** Inserts or updates a space. The caller has checked that its code is unused. */
export function writeSpace(
  id: string,
  code: string,
  input: Omit<TableInput, 'id' | 'code'>,
  stored?: SpaceRow,
): void {
  const rate = (given: unknown, current = 0) => (given === undefined ? current : cleanPrice(given));
  const features =
    input.features === undefined
      ? parseFeatures(stored?.features ?? null)
      : cleanFeatures(input.features);
  // An update leaves `status` and `merged_into` alone: seating changes those, not editing.
  sql(
    `INSERT INTO tables (id, code, name, zone, seats, sort, rate, extra_person_rate, hourly_rate,
       features, status, merged_into)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)
     ON CONFLICT (id) DO UPDATE SET code = excluded.code, name = excluded.name,
       zone = excluded.zone, seats = excluded.seats, sort = excluded.sort, rate = excluded.rate,
       extra_person_rate = excluded.extra_person_rate, hourly_rate = excluded.hourly_rate,
       features = excluded.features`,
  ).run(
    id,
    code,
    trimmed(input.name).slice(0, 60) || code,
    cleanZone(input.zone ?? stored?.zone),
    clampInt(input.seats, stored?.seats ?? 2, 1, 40),
    clampInt(input.sort, stored?.sort ?? 0, Number.MIN_SAFE_INTEGER, Number.MAX_SAFE_INTEGER),
    rate(input.rate, stored?.rate),
    rate(input.extraPersonRate, stored?.extra_person_rate),
    rate(input.hourlyRate, stored?.hourly_rate),
    JSON.stringify(features),
    cleanStatus(input.status ?? stored?.status ?? 'available'),
    input.mergedInto ?? stored?.merged_into ?? null,
  );
}

export function upsertTable(input: TableInput, userId: string | null): Table {
  const code = trimmed(input.code).toUpperCase().slice(0, 12);
  if (!code) throw new Error('Give it a number or code.');
  const id = input.id || newId();
  return transaction(() => {
    if (sql('SELECT 1 FROM tables WHERE code = ? AND id <> ?').get(code, id)) {
      throw new Error(`${code} is already on the board. Choose another number.`);
    }
    writeSpace(id, code, input, getSpace(id));
    audit(userId, input.id ? 'table.updated' : 'table.created', 'table', id, { code });
    return getTable(id) as Table;
  });
}

export function deleteTable(id: string, userId: string | null): void {
  transaction(() => {
    if (getOpenCover(id)) {
      throw new Error('This table has an open cover. Close the bill before removing it.');
    }
    if (sql('SELECT 1 FROM table_sessions WHERE table_id = ?').get(id)) {
      throw new Error('This space has stay or cover history. Keep it for historical bills.');
    }
    const housekeeping = sql(
      `SELECT 1 FROM housekeeping_tasks WHERE table_id = ?
       UNION ALL SELECT 1 FROM found_property WHERE table_id = ?`,
    );
    if (housekeeping.get(id, id)) {
      throw new Error(
        'This space has housekeeping records. Keep it for task and property history.',
      );
    }
    sql('DELETE FROM tables WHERE id = ?').run(id);
    audit(userId, 'table.deleted', 'table', id, {});
  });
}

/** Writes the status alone: no checks, no cleaning task and no audit entry. */
export function writeStatus(id: string, status: TableStatus): void {
  sql('UPDATE tables SET status = ? WHERE id = ?').run(status, id);
}

function clearBooking(id: string): void {
  sql(
    `UPDATE tables SET booking_name = NULL, booking_phone = NULL, booking_from = NULL,
       booking_until = NULL, booking_note = NULL WHERE id = ?`,
  ).run(id);
}

/** Clears the booking of the party that arrived then. One for a later day is somebody else's. */
export function clearOwnBooking(id: string, arrivedAt: number): void {
  const space = getSpace(id);
  if (space && isBookedBy(space.booking_from, arrivedAt)) clearBooking(id);
}

function assertFree(id: string): void {
  if (getOpenCover(id)) throw new Error('Somebody is in it right now. Close their bill first.');
  if (getSetting('businessType') === 'hotel' && getOpenTaskId(id)) {
    throw new Error(
      'Complete and approve the cleaning task in Housekeeping before releasing this room.',
    );
  }
}

/** "Mark clean" and "Release" both ask for "available", but only "Release" gives up the booking. */
function release(space: SpaceRow): TableStatus {
  const { id, status, booking_name } = space;
  // A cleaning task that reception's till once created for a restaurant's table would keep it dirty.
  if (space.cleaning_cycle && !isHousekept(space)) {
    sql('UPDATE tables SET cleaning_cycle = NULL WHERE id = ?').run(id);
  }
  if (status === 'needs_bussing' && booking_name) return 'reserved';
  if (status !== 'available') clearBooking(id);
  return 'available';
}

/** `seenStatus` is what the screen showed, which can be a few seconds behind. */
export function setTableStatus(
  id: string,
  wanted: string,
  userId: string | null,
  seenStatus?: TableStatus,
): Table | null {
  const known = cleanStatus(wanted);
  return transaction(() => {
    const space = getSpace(id);
    if (!space) return null;
    if (known === 'available') assertFree(id);
    if (seenStatus && space.status !== seenStatus && space.status !== known) {
      throw new Error(`${space.code} was changed on another screen. Check it and try again.`);
    }
    const status = known === 'available' ? release(space) : known;
    writeStatus(id, status);
    if (status === 'needs_bussing') queueCleaning(id, userId);
    audit(userId, 'table.status', 'table', id, { status });
    return getTable(id);
  });
}
