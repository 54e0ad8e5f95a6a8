// The floor: tables, rooms and whatever else a business serves its guests at.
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

/** What a room costs; 0 when it has no such price. */
export interface RoomPricing {
  /** A night. */
  rate: number;
  /** A night for each guest above the room's capacity. */
  extraPersonRate: number;
  /** An hour past check-out. */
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
  /** The guests that the night's price covers. */
  baseGuests: number;
  /** Whether hours past check-out are charged by themselves. */
  autoLate: boolean;
  guestName: string | null;
  guestPhone: string | null;
  idType: string | null;
  idNumber: string | null;
  /** How many guest documents are kept; counted in floor listings only. */
  documents: number;
}

/** A cover: the party at a space from being seated until it is closed. */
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
  /** What the bills come to, void ones apart; in floor listings only, else 0. */
  total: number;
  stay: Stay | null;
}

export interface Table extends RoomPricing {
  id: string;
  code: string;
  name: string;
  zone: string;
  /** How many it takes: chairs of a table, guests a room holds at its base price. */
  seats: number;
  status: TableStatus;
  mergedInto: string | null;
  sort: number;
  features: RoomFeatures;
  session: TableSession | null;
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
  /** Whole per cent of the spaces that are occupied. */
  occupancy: number;
}

/** What is left out keeps the stored value, or the default for a new space; the name falls back to the code. */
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

/** What is left out stays as each room has it. */
export interface RoomBulkPatch extends Partial<RoomPricing> {
  /** Laid over the room's own features; null says nothing about the cooling. */
  features?: Omit<RoomFeatures, 'ac'> & { ac?: RoomFeatures['ac'] | null };
  /** Facilities added to the room's own. */
  addExtras?: string[];
  seats?: number;
  zone?: string;
}

export interface TablesRoutes {
  'tables:list': Call<null, Table[]>;
  'tables:summary': Call<null, FloorSummary>;
  'tables:save': Call<TableInput, Table>;
  'tables:addMany': Call<TableRunInput, Table[]>;
  'tables:addFloors': Call<RoomFloorsInput, Table[]>;
  'tables:updateMany': Call<{ ids: string[]; patch: RoomBulkPatch }, Table[]>;
  'tables:delete': Call<{ id: string }, void>;
  'tables:status': Call<{ id: string; status: TableStatus }, Table | null>;
  'tables:seedSample': Call<null, { created: number }>;
}
