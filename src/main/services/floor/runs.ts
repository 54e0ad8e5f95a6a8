// Many spaces at once: a numbered run of tables, floors of rooms, one change over several rooms.
import type {
  RoomBulkPatch,
  RoomFloorsInput,
  Table,
  TableInput,
  TableRunInput,
} from '@shared/routes/tables';
import { trimmed } from '@shared/values';
import { sql, transaction } from '../../database/sql';
import { audit } from '../core/audit';
import { id as newId } from '../core/credentials';
import { cleanFeatures, parseFeatures } from './features';
import { getSpace, tablesById } from './listing';
import { price, whole, writeSpace, zoneName } from './tables';

const MOST_ROOMS = 2000;

const twoDigits = (number: number): string => String(number).padStart(2, '0');

type NewSpace = Omit<TableInput, 'id' | 'sort'>;

const takenCodes = (): ReadonlySet<unknown> =>
  new Set(sql('SELECT code FROM tables').pluck().all());

/** Adds spaces with free codes behind those that stand on the floor already; answers their ids. */
function addSpaces(spaces: readonly NewSpace[]): string[] {
  const standing = sql<number>('SELECT count(*) FROM tables').pluck().get() as number;
  return spaces.map(({ code, ...space }, index) => {
    const id = newId();
    writeSpace(id, code, { ...space, sort: standing + index });
    audit(null, 'table.created', 'table', id, { code });
    return id;
  });
}

export function addRun(input: TableRunInput, userId: string | null): Table[] {
  const count = whole(input.count, 1, 1, 60);
  const seats = whole(input.seats, 2, 1, 40);
  const zone = zoneName(input.zone);
  const prefix = (trimmed(input.prefix) || 'T').toUpperCase().slice(0, 4);
  // Bounded so that a code never outgrows what a space keeps of it.
  const first = whole(input.startAt, 1, 1, 9_999_999);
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
  const floors = whole(input.floors, 1, 1, 50);
  const rooms = whole(input.roomsPerFloor, 1, 1, 99);
  const start = whole(input.startFloor, 1, 0, 99);
  const seats = whole(input.capacity, 2, 1, 40);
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

/** The room's own features with the patch laid over them: what the patch leaves out stays. */
function mergedFeatures(stored: string, { features, addExtras }: RoomBulkPatch) {
  const merged = { ...parseFeatures(stored), ...cleanFeatures(features) };
  if (!Array.isArray(addExtras) || addExtras.length === 0) return merged;
  return cleanFeatures({ ...merged, extras: [...(merged.extras ?? []), ...addExtras] });
}

function patchRoom(id: string, patch: RoomBulkPatch): boolean {
  const room = getSpace(id);
  if (!room) return false;
  const rate = (given: unknown, kept: number) => (given === undefined ? kept : price(given));
  sql(
    `UPDATE tables SET rate = ?, extra_person_rate = ?, hourly_rate = ?, features = ?, seats = ?,
       zone = ? WHERE id = ?`,
  ).run(
    rate(patch.rate, room.rate),
    rate(patch.extraPersonRate, room.extra_person_rate),
    rate(patch.hourlyRate, room.hourly_rate),
    JSON.stringify(mergedFeatures(room.features, patch)),
    whole(patch.seats, room.seats, 1, 40),
    trimmed(patch.zone) || room.zone,
    id,
  );
  return true;
}

export function updateMany(ids: string[], patch: RoomBulkPatch, userId: string | null): Table[] {
  const chosen = [...new Set(Array.isArray(ids) ? ids.map(String) : [])].slice(0, MOST_ROOMS);
  if (chosen.length === 0) throw new Error('Choose at least one room.');
  return transaction(() => {
    const rooms = chosen.filter((id) => patchRoom(id, patch)).length;
    audit(userId, 'table.bulk_updated', 'table', null, { rooms, fields: Object.keys(patch) });
    return tablesById(chosen);
  });
}
