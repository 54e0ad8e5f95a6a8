// Routes for kitchen tickets and for what the kitchen can make.
import type { Call } from './call';
import type { ModifierSelection, OrderStatus } from './orders';

export type KitchenTicketState =
  'queued' | 'preparing' | 'ready' | 'served' | 'bill_requested' | 'returned';

export interface KitchenItem {
  productId?: string;
  name: string;
  qty: number;
  notes: string | null;
  modifiers: ModifierSelection[];
  prepMinutes?: number | null;
  /** The order line's id. Absent, like `served`, in tickets of older tills. */
  lineId?: string;
  /** How many of `qty` were cooked in earlier rounds. */
  served?: number;
  /** Whether a note or an option has been added since they were served. */
  isChanged?: boolean;
}

export interface ReturnNote {
  /** The names of the dishes that the kitchen can't make. */
  items: string[];
  reason: string;
  by: string;
  at: number;
}

export interface KitchenTicket {
  orderId: string;
  orderNo: string;
  /** The table or room, else the customer, else "Counter order". */
  table: string;
  /** Who created the order. */
  server: string;
  state: KitchenTicketState;
  /** `note` and `items` are as last sent; the order may have changed since. */
  note: string | null;
  items: KitchenItem[];
  total: number;
  updatedAt: number;
  returned: ReturnNote | null;
  sentAt: number | null;
  startedAt: number | null;
  /** Of the dish that takes longest. */
  prepMinutes: number | null;
  orderStatus: OrderStatus;
  closedAt: number | null;
}

export interface HistoryQuery {
  days?: number;
  search?: string;
}

export interface SendBackInput {
  orderId: string;
  items: readonly string[];
  reason?: string;
  /** Also switches these dishes off at this branch. */
  markUnavailable?: boolean;
}

export interface KitchenRoutes {
  'kitchen:list': Call<null, KitchenTicket[]>;
  'kitchen:history': Call<HistoryQuery | null, KitchenTicket[]>;
  /** Returns the order's new revision, without which the register's next save would be refused. */
  'kitchen:send': Call<{ orderId: string }, { ok: true; unchanged: boolean; revision: number }>;
  /** Whether the kitchen has all dishes of the order as they are now, also in another branch. */
  'kitchen:isSent': Call<{ orderId: string }, boolean>;
  'kitchen:state': Call<{ orderId: string; state: KitchenTicketState }, { ok: true }>;
  'kitchen:return': Call<SendBackInput, { ok: true }>;
  'kitchen:available': Call<
    { productId: string; available: boolean },
    { ok: true; available: boolean }
  >;
  'kitchen:prepTime': Call<
    { productId: string; minutes?: number | null },
    { ok: true; minutes: number | null }
  >;
}
