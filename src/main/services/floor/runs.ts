// Many spaces at once: a numbered run of tables, floors of rooms, one change over several rooms.
import type {
  RoomBulkPatch,
  RoomFloorsInput,
  Table,
  TableInput,
  TableRunInput,
} from '../../../shared/routes/tables';
import { sql, transaction } from '../../database/sql';
import { audit } from '../accounts/audit';
import { id as newId } from '../accounts/credentials';
import { cleanFeatures, parseFeatures } from './features';
import { getSpace, tablesById } from './listing';
import { price, whole, writeSpace, zoneName } from './tables';

const MOST_ROOMS = 2000;

const twoDigits = (number: number): string => String(number).padStart(2, '0');

/** Makes new spaces behind those that stand on the floor; their codes are looked up only once. */
class Board {
  readonly made: string[] = [];
  private readonly codes: Set<string>;
  private readonly first: number;

  constructor() {
    const spaces = sql<{ code: string }>('SELECT code FROM tables').all();
    this.codes = new Set(spaces.map(({ code }) => code));
    this.first = spaces.length;
  }

  has(code: string): boolean {
    return this.codes.has(code);
  }

  add(code: string, input: Omit<TableInput, 'id' | 'code' | 'sort'>): void {
    const id = newId();
    writeSpace(id, code, { ...input, sort: this.first + this.made.length });
    audit(null, 'table.created', 'table', id, { code });
    this.codes.add(code);
    this.made.push(id);
  }
}

export function addRun(input: TableRunInput, userId: string | null): Table[] {
  const count = whole(input.count, 1, 1, 60);
  const seats = whole(input.seats, 2, 1, 40);
  const zone = zoneName(input.zone);
  const prefix = (String(input.prefix ?? '').trim() || 'T').toUpperCase().slice(0, 4);
  // Bounded so that a code never outgrows what a space keeps of it.
  let number = whole(input.startAt, 1, 1, 9_999_999);
  return transaction(() => {
    const board = new Board();
    while (board.made.length < count) {
      const code = prefix + twoDigits(number);
      if (!board.has(code)) board.add(code, { name: `${prefix} ${number}`, zone, seats });
      number += 1;
    }
    const details = { zone, prefix, count: board.made.length, seats };
    audit(userId, 'table.run_created', 'table', null, details);
    return tablesById(board.made);
  });
}

export function addFloors(input: RoomFloorsInput, userId: string | null): Table[] {
  const floors = whole(input.floors, 1, 1, 50);
  const rooms = whole(input.roomsPerFloor, 1, 1, 99);
  const start = whole(input.startFloor, 1, 0, 99);
  const seats = whole(input.capacity, 2, 1, 40);
  const { rate, extraPersonRate, hourlyRate, features } = input;
  return transaction(() => {
    const board = new Board();
    for (let floor = start; floor < start + floors; floor++) {
      const zone = floor === 0 ? 'Ground floor' : `Floor ${floor}`;
      for (let room = 1; room <= rooms; room++) {
        const code = (floor === 0 ? 'G' : String(floor)) + twoDigits(room);
        if (board.has(code)) continue;
        board.add(code, {
          name: `Room ${code}`,
          zone,
          seats,
          rate,
          extraPersonRate,
          hourlyRate,
          features,
        });
      }
    }
    const details = { floors, rooms, start, created: board.made.length };
    audit(userId, 'table.floors_created', 'table', null, details);
    return tablesById(board.made);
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
    String(patch.zone ?? '').trim() || room.zone,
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
