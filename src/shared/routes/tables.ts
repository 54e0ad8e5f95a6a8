// Routes for the floor plan. A "table" is any space: a table, room, studio or bay.
import type { Call } from './call';

export const TABLE_STATUSES = [
  'available',
  'occupied',
  'bill_requested',
  'reserved',
  'needs_bussing',
] as const;

export type TableStatus = (typeof TABLE_STATUSES)[number];
export type SessionStatus = 'open' | 'closed';

export interface RoomFeatures {
  ac?: 'ac' | 'non_ac';
  beds?: number;
  bedType?: string;
  chairs?: number;
  fans?: number;
  /** Facilities by name, such as a balcony. */
  extras?: string[];
}

/** A room's rates; 0 means not set. */
export interface RoomPricing {
  /** Per night. */
  rate: number;
  /** Per night, for each guest above the room's capacity. */
  extraPersonRate: number;
  /** Per hour after the check-out time. */
  hourlyRate: number;
}

export interface Booking {
  name: string;
  phone: string | null;
  from: number | null;
  until: number | null;
  note: string | null;
}

/** The terms of a hotel stay, as they were at check-in. */
export interface Stay extends RoomPricing {
  checkOutAt: number | null;
  /** Number of guests included in the nightly rate. */
  baseGuests: number;
  /** Whether hours past check-out are charged automatically. */
  autoLate: boolean;
  guestName: string | null;
  guestPhone: string | null;
  idType: string | null;
  idNumber: string | null;
  /** Number of stored guest documents; in floor listings only. */
  documents: number;
  /** Nights that its bills charge for, settled or not; in floor listings only. */
  nightsOnBills: number;
  /** Checked in at a table of the hotel's restaurant, where they only eat. */
  isAtTable?: true;
}

/** One party's use of a space, from seating to closing. Also called a cover. */
export interface TableSession {
  id: string;
  tableId: string;
  openedAt: number;
  closedAt: number | null;
  guests: number;
  serverId: string | null;
  /** In floor listings only. */
  serverName?: string | null;
  status: SessionStatus;
  /** The newest bill; in floor listings only, else null. */
  orderId: string | null;
  /** The newest bill that is open, held or tendering; in floor listings only, else null. */
  unsettledOrderId: string | null;
  /** A bill is on pay later; in floor listings only, else false. */
  isOnCredit: boolean;
  /** Sum of the bills that aren't void; in floor listings only, else 0. */
  total: number;
  /** The part of `total` on bills that are open, held or tendering. */
  unsettledTotal: number;
  stay: Stay | null;
}

export interface Table extends RoomPricing {
  id: string;
  code: string;
  name: string;
  zone: string;
  /** Capacity: chairs at a table, or guests included in a room's base rate. */
  seats: number;
  status: TableStatus;
  mergedInto: string | null;
  sort: number;
  features: RoomFeatures;
  session: TableSession | null;
  /** Further open covers, which exist only after offline tills seated the same space. */
  otherSessions?: TableSession[];
  /** It is dirty, but no room: a hotel's housekeeping leaves it to the restaurant. */
  isDirtyTable?: true;
  booking: Booking | null;
}

export interface FloorSummary {
  total: number;
  available: number;
  occupied: number;
  billRequested: number;
  reserved: number;
  needsBussing: number;
  guests: number;
  /** Percentage of occupied spaces, rounded to a whole number. */
  occupancy: number;
}

/** Omitted fields keep their value (or get a default on a new space). `name` defaults to `code`. */
export interface TableInput extends Partial<RoomPricing> {
  id?: string;
  code: string;
  name?: string;
  zone?: string;
  seats?: number;
  sort?: number;
  features?: RoomFeatures;
  /** For a new space only, like `mergedInto`. */
  status?: TableStatus;
  mergedInto?: string | null;
}

export interface TableRunInput {
  zone?: string;
  prefix?: string;
  count: number;
  seats: number;
  startAt?: number;
}

export interface RoomFloorsInput extends Partial<RoomPricing> {
  floors: number;
  roomsPerFloor: number;
  /** 0 is the ground floor. */
  startFloor?: number;
  capacity?: number;
  features?: RoomFeatures;
}

/** Omitted fields are left unchanged in every room. */
export interface RoomBulkPatch extends Partial<RoomPricing> {
  /** Merged into each room's features. `ac: null` clears the air-conditioning value. */
  features?: Omit<RoomFeatures, 'ac'> & { ac?: RoomFeatures['ac'] | null };
  /** Appended to each room's existing extras. */
  addExtras?: string[];
  seats?: number;
  zone?: string;
}

export interface BookingInput extends Partial<Booking> {
  tableId: string;
  name: string;
}

interface StatusInput {
  id: string;
  /** "available" on a space that needs cleaning keeps its booking and leaves it "reserved". */
  status: TableStatus;
  /** The status that the screen showed: "available" is refused if it has changed since. */
  seenStatus?: TableStatus;
}

interface SeatInput {
  tableId: string;
  guests: number;
  /** Defaults to the signed-in user. */
  serverId?: string | null;
}

export interface TablesRoutes {
  'tables:list': Call<null, Table[]>;
  'tables:summary': Call<null, FloorSummary>;
  'tables:save': Call<TableInput, Table>;
  'tables:addMany': Call<TableRunInput, Table[]>;
  'tables:addFloors': Call<RoomFloorsInput, Table[]>;
  'tables:updateMany': Call<{ ids: string[]; patch: RoomBulkPatch }, Table[]>;
  'tables:delete': Call<{ id: string }, void>;
  'tables:status': Call<StatusInput, Table | null>;
  'tables:book': Call<BookingInput, Table>;
  'tables:seat': Call<SeatInput, TableSession>;
  'tables:close': Call<{ sessionId: string }, void>;
  'tables:transfer': Call<{ sessionId: string; toTableId: string }, void>;
  'tables:merge': Call<{ primaryId: string; mergeIds: string[] }, void>;
  'tables:unmerge': Call<{ id: string }, void>;
  'tables:seedSample': Call<null, { created: number }>;
}
