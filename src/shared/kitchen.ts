// The kitchen workflow: which businesses have it, a ticket's stages, and who may do what.
import { type BusinessType, KITCHEN_TRADES } from './business';
import type { Role } from './roles';
import { MANAGERS } from './roles';
import type { KitchenTicketState } from './routes/kitchen';

export const hasKitchen = (type: BusinessType | null | undefined): boolean =>
  KITCHEN_TRADES.some((trade) => trade === type);

/** The only step from each state. A returned ticket moves only by being sent again. */
export const NEXT_STATE = {
  queued: 'preparing',
  preparing: 'ready',
  ready: 'served',
  served: 'bill_requested',
  bill_requested: null,
  returned: null,
} as const satisfies Record<KitchenTicketState, KitchenTicketState | null>;

export const isInKitchen = (state: KitchenTicketState): boolean =>
  state === 'queued' || state === 'preparing';

const TEAMS = {
  kitchen: ['chef', 'barista', ...MANAGERS],
  service: ['waitress', 'room_service', 'cashier', ...MANAGERS],
  counter: ['cashier', ...MANAGERS],
  senders: ['waitress', 'room_service', 'cashier', 'barista', ...MANAGERS],
} as const satisfies Record<string, readonly Role[]>;

export type Team = keyof typeof TEAMS;

export const isInTeam = (role: Role | undefined, team: Team): boolean =>
  TEAMS[team].some((member) => member === role);

/** Whether the line is a hotel stay's room charge, which never goes to the kitchen. */
export const isStayCharge = ({ productId }: { productId: string | null }): boolean =>
  productId?.startsWith('stay:') ?? false;

export const isLateCharge = ({ productId }: { productId?: string | null }): boolean =>
  productId === 'stay:late';
