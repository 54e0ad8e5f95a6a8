// Bulk operations on spaces: add a numbered run of tables, add floors of rooms, edit many rooms.
import { twoDigits } from '@shared/numbers';
import type {
  RoomBulkPatch,
  RoomFloorsInput,
  Table,
  TableInput,
  TableRunInput,
} from '@shared/routes/tables';
import { listOf, trimmed } from '@shared/values';
import { sql, transaction } from '../../database/sql';
import { audit } from '../core/audit';
import { newId } from '../core/new-id';
import { cleanFeatures, parseFeatures } from './features';
import { getSpace, tablesById } from './listing';
import { clampInt, cleanPrice, cleanZone, writeSpace } from './tables';

const MAX_BULK_ROOMS = 2000;

type NewSpace = Omit<TableInput, 'id' | 'sort'>;

const takenCodes = (): ReadonlySet<unknown> =>
  new Set(sql('SELECT code FROM tables').pluck().all());

/** Appends spaces after the existing ones and returns their ids. Their codes must be unused. */
function addSpaces(spaces: readonly NewSpace[]): string[] {
  const existingCount = sql<number>('SELECT count(*) FROM tables').pluck().get() as number;
  return spaces.map(({ code, ...space }, index) => {
    const id = newId();
    writeSpace(id, code, { ...space, sort: existingCount + index });
    audit(null, 'table.created', 'table', id, { code });
    return id;
  });
}

export function addRun(input: TableRunInput, userId: string | null): Table[] {
  const count = clampInt(input.count, 1, 1, 60);
  const seats = clampInt(input.seats, 2, 1, 40);
  const zone = cleanZone(input.zone);
  const prefix = (trimmed(input.prefix) || 'T').toUpperCase().slice(0, 4);
  // Capped so that the code fits within its 12-character limit.
  const first = clampInt(input.startAt, 1, 1, 9_999_999);
  return transaction(() => {
    const taken = takenCodes();
    const spaces: NewSpace[] = [];
    for (let number = first; spaces.length < count; number++) {
      const code = prefix + twoDigits(number);
      if (!taken.has(code)) spaces.push({ code, name: `${prefix} ${number}`, zone, seats });
    }
    const ids = addSpaces(spaces);
    audit(userId, 'table.run_created', 'table', null, { zone, prefix, count, seats });
    return tablesById(ids);
  });
}

export function addFloors(input: RoomFloorsInput, userId: string | null): Table[] {
  const floors = clampInt(input.floors, 1, 1, 50);
  const rooms = clampInt(input.roomsPerFloor, 1, 1, 99);
  const start = clampInt(input.startFloor, 1, 0, 99);
  const seats = clampInt(input.capacity, 2, 1, 40);
  const { rate, extraPersonRate, hourlyRate, features } = input;
  const common = { seats, rate, extraPersonRate, hourlyRate, features };
  return transaction(() => {
    const taken = takenCodes();
    const spaces: NewSpace[] = [];
    for (let floor = start; floor < start + floors; floor++) {
      const zone = floor === 0 ? 'Ground floor' : `Floor ${floor}`;
      for (let room = 1; room <= rooms; room++) {
        const code = (floor === 0 ? 'G' : String(floor)) + twoDigits(room);
        if (!taken.has(code)) spaces.push({ code, name: `Room ${code}`, zone, ...common });
      }
    }
    const ids = addSpaces(spaces);
    const details = { floors, rooms, start, created: ids.length };
    audit(userId, 'table.floors_created', 'table', null, details);
    return tablesById(ids);
  });
}

/** Merges the patch into the stored features; features that it omits are kept. */
function mergedFeatures(stored: string, { features, addExtras }: RoomBulkPatch) {
  const merged = { ...parseFeatures(stored), ...cleanFeatures(features) };
  if (!Array.isArray(addExtras) || addExtras.length === 0) return merged;
  return cleanFeatures({ ...merged, extras: [...(merged.extras ?? []), ...addExtras] });
}

function patchRoom(id: string, patch: RoomBulkPatch): boolean {
  const room = getSpace(id);
  if (!room) return false;
  const rate = (given: unknown, current: number) =>
    given === undefined ? current : cleanPrice(given);
  sql(
    `UPDATE tables SET rate = ?, extra_person_rate = ?, hourly_rate = ?, features = ?, seats = ?,
       zone = ? WHERE id = ?`,
  ).run(
    rate(patch.rate, room.rate),
    rate(patch.extraPersonRate, room.extra_person_rate),
    rate(patch.hourlyRate, room.hourly_rate),
    JSON.stringify(mergedFeatures(room.features, patch)),
    clampInt(patch.seats, room.seats, 1, 40),
    trimmed(patch.zone) || room.zone,
    id,
  );
  return true;
}

export function updateMany(ids: string[], patch: RoomBulkPatch, userId: string | null): Table[] {
  const chosen = [...new Set(listOf(ids).map(String))].slice(0, MAX_BULK_ROOMS);
  if (chosen.length === 0) throw new Error('Choose at least one room.');
  return transaction(() => {
    const rooms = chosen.filter((id) => patchRoom(id, patch)).length;
    audit(userId, 'table.bulk_updated', 'table', null, { rooms, fields: Object.keys(patch) });
    return tablesById(chosen);
  });
}
