// Routes for hotel stays: check-in, the stay's terms and charges, and the guests' documents.
import type { Call } from './call';
import type { RoomPricing, Stay, TableSession } from './tables';

export type GuestDocumentKind = 'photo' | 'id_proof';

export interface PickedDocument {
  /** The file's name, without folders. */
  name: string;
  /** The whole file as a base64 data URL. */
  data: string;
}

export interface GuestDocumentInput {
  kind: GuestDocumentKind;
  data: string;
  /** Defaults to `name`, then to the name of the kind. */
  label?: string;
  name?: string;
  guestName?: string | null;
}

export interface GuestDocument {
  id: string;
  sessionId: string;
  /** The room's code when the document was stored. */
  tableCode: string;
  kind: GuestDocumentKind;
  label: string;
  guestName: string | null;
  path: string;
  mime: string;
  createdAt: number;
}

export interface StayChargeLine {
  key: 'nights' | 'extra' | 'late';
  name: string;
  qty: number;
  unitPrice: number;
  total: number;
}

/** What a stay costs at one moment, before tax. */
export interface StayCharges {
  nights: number;
  extraGuests: number;
  lateHours: number;
  /** Time past the agreed check-out; 0 once the cover is closed. */
  overdueMs: number;
  /** Only the charges that have a price. */
  lines: StayChargeLine[];
  total: number;
}

export type GuestDetails = Pick<Stay, 'guestName' | 'guestPhone' | 'idType' | 'idNumber'>;

/** Omitted prices come from the room; an omitted name or phone from its booking. */
export interface CheckInInput extends Partial<RoomPricing & GuestDetails> {
  tableId: string;
  guests: number;
  serverId?: string | null;
  /** Omitted or null for an open-ended stay. */
  checkOutAt?: number | null;
  documents?: GuestDocumentInput[];
}

/** Omitted fields are left unchanged. */
export interface StayPatch extends Partial<RoomPricing & GuestDetails> {
  /** null makes the stay open-ended. */
  checkOutAt?: number | null;
  guests?: number;
  autoLate?: boolean;
}

export interface StayDetail {
  charges: StayCharges;
  /** What the stay costs beyond what its bills charge for it, with tax. */
  unbilled: number;
  /** Nights on bills that are settled. They keep the price that was charged. */
  billedNights: number;
  /** The stay's bills, room service included. */
  billed: number;
  /** How much of them is paid, less refunds. */
  settled: number;
  /** How much of them is on pay later. */
  owed: number;
  refunded: number;
  documents: GuestDocument[];
  checkedInAt: number;
}

export interface StayBill {
  /** The open bill with the charges; null when none are due, or while a bill is being paid. */
  orderId: string | null;
  charges: StayCharges;
}

export interface StayRoutes {
  'stay:checkIn': Call<CheckInInput, { session: TableSession; orderId: string | null }>;
  'stay:update': Call<
    { sessionId: string; patch: StayPatch },
    { session: TableSession; charges: StayCharges }
  >;
  'stay:detail': Call<{ sessionId: string }, StayDetail>;
  /** With `reopen`, also a bill that was being paid. Send it only when no payment is under way. */
  'stay:sync': Call<{ sessionId: string; reopen?: boolean }, StayBill>;
  /** Responds with all documents of the stay. */
  'stay:addDocuments': Call<
    { sessionId: string; documents: GuestDocumentInput[] },
    GuestDocument[]
  >;
  'stay:removeDocument': Call<{ id: string }, void>;
  /** A host that can't open the file itself responds with its URL. */
  'stay:openDocument': Call<{ id: string }, { url: string } | undefined>;
  'stay:pickDocuments': Call<null, PickedDocument[]>;
}
