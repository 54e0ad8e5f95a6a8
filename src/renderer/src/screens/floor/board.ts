// Reads the floor, and derives the board's zones and counts from it.
import { isBookedBy } from '@shared/booking';
import type { SpaceWords } from '@shared/business';
import type { User } from '@shared/routes/staff';
import type { Table, TableSession, TableStatus } from '@shared/routes/tables';
import { hasGrown } from '@shared/stay';
import { changeStayBill } from '../../features/cart/open-bill';
import { statusLabel } from '../../features/spaces';
import { quiet } from '../../lib/api';

export interface Board {
  tables: Table[];
  staff: Pick<User, 'id' | 'name'>[];
}

export interface Zone {
  name: string;
  tables: Table[];
}

export interface BoardFilter {
  zone: string | null;
  status: TableStatus | null;
}

/** Without an unsettled bill, two tills would each start one. The check-out starts it instead. */
const isOutdated = ({ session }: Table): boolean =>
  Boolean(session?.unsettledOrderId && hasGrown(session, Date.now()));

const syncStay = (sessionId: string) =>
  changeStayBill(sessionId, () => quiet('stay:sync', { sessionId }));

async function loadTables(): Promise<Table[]> {
  const tables = await quiet('tables:list');
  const outdated = tables.filter(isOutdated);
  if (outdated.length === 0) return tables;
  // A stay that fails here is updated again, with a visible error, when its bill is opened.
  await Promise.allSettled(outdated.map(({ session }) => session && syncStay(session.id)));
  return quiet('tables:list');
}

async function loadStaff(): Promise<Board['staff']> {
  const branch = await quiet('auth:branch');
  return quiet('auth:users', { branchId: branch.id });
}

/** Shows no toast on failure: it is polled, and the page shows one lasting notice instead. */
export async function loadBoard(): Promise<Board> {
  const [tables, staff] = await Promise.all([loadTables(), loadStaff()]);
  return { tables, staff };
}

/** In the order in which the zones first occur. */
export function groupByZone(tables: readonly Table[]): Zone[] {
  return [...new Set(tables.map(({ zone }) => zone))].map((name) => ({
    name,
    tables: tables.filter(({ zone }) => zone === name),
  }));
}

export const countIn = (tables: readonly Table[], status: TableStatus) =>
  tables.filter((table) => table.status === status).length;

/** Finds a space for a party that arrives now. One that is booked for a later day will do. */
export const findFree = (tables: readonly Table[]) =>
  tables.find(({ status }) => status === 'available') ??
  tables.find(
    ({ status, booking }) =>
      status === 'reserved' && booking && !isBookedBy(booking.from, Date.now()),
  );

/** A party can have paid one of its bills already. A stay's total includes what was paid in advance. */
export const runningBill = ({ stay, total, unsettledTotal }: TableSession) =>
  stay ? total : unsettledTotal;

/** Counts those with guests in them, whether or not these have asked for the bill. */
export const countTaken = (tables: readonly Table[]) =>
  tables.filter(({ session }) => session).length;

/** "2 booked · 5 checked in" */
export const takenLabel = (tables: readonly Table[], words: SpaceWords) =>
  `${countIn(tables, 'reserved')} ${statusLabel('reserved', words)} · ${countTaken(tables)} ${statusLabel('occupied', words)}`.toLowerCase();
