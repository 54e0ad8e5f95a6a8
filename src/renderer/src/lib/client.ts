// The request client: sends requests to the main process and throws `ApiError` when one fails.
import type { PayloadOf, ResponseOf, RouteName } from '@shared/routes';
import type { WindowApi } from '../../../window-bridge/api';

declare global {
  interface Window {
    readonly api: WindowApi;
  }
}

export class ApiError extends Error {
  override readonly name = 'ApiError';
  /** Set when the request was rejected before its handler ran, e.g. "FORBIDDEN". */
  readonly code?: string;
  /** The request failed because its session had ended, which `onSessionLost` reports. */
  endedSession = false;

  constructor(message?: string, code?: string) {
    super(message || 'Something went wrong.');
    this.code = code;
  }
}

type Listener<Event> = (event: Event) => void;

function createEmitter<Event>() {
  const all = new Set<Listener<Event>>();
  return {
    emit(event: Event) {
      for (const listener of [...all]) listener(event);
    },
    /** Returns the unsubscribe function. */
    add(listener: Listener<Event>) {
      all.add(listener);
      return () => {
        all.delete(listener);
      };
    },
  };
}

const errorListeners = createEmitter<ApiError>();
const lostSessions = createEmitter<void>();

/** Subscribes to failed requests, except quiet ones. */
export const onApiError = errorListeners.add;

/** Subscribes to the main process rejecting the session. Fires once per session. */
export const onSessionLost = lostSessions.add;

let token: string | null = null;

/** Sets the session token of all later requests; null signs out. */
export function setToken(next: string | null): void {
  token = next || null;
  if (!token) setStockBranch(null);
  window.api.setToken(token);
}

/**
 * What the stock page reads and changes. Whatever else is under way in the window, such as an
 * auto-lock that parks the ticket or a late card approval, belongs to the branch of the sign-in.
 */
const STOCK_PAGE_ROUTES: ReadonlySet<string> = new Set([
  'catalog:categories',
  'catalog:matchImages',
  'catalog:products',
  'catalog:saveProduct',
  'import:exportProducts',
  'returns:record',
  'stock:adjust',
  'stock:batches',
  'stock:history',
  'stock:log',
  'stock:set',
] satisfies RouteName[]);

let stockBranch: string | null = null;

/** Lets an owner's stock page show and change another branch's stock; null resets it. */
export function setStockBranch(branchId: string | null): void {
  stockBranch = branchId;
}

/**
 * Names the branch that the stock page shows now, in the payload of a write that waits for something
 * else first. By then the page may show another branch, or be closed.
 */
export const shownBranch = () => ({ stockBranch: stockBranch ?? undefined });

function withStockBranch(route: string, payload: unknown): unknown {
  if (stockBranch === null || !STOCK_PAGE_ROUTES.has(route)) return payload;
  if (payload === undefined || payload === null) return { stockBranch };
  return typeof payload === 'object' && !Array.isArray(payload)
    ? { stockBranch, ...payload }
    : payload;
}

/** For a route without a declared type; all others go through `call` or `quiet`. */
export async function send(route: string, payload: unknown, showsError: boolean): Promise<unknown> {
  const sentToken = token;
  const reply = await window.api.invoke(route, withStockBranch(route, payload));
  if (reply.ok) return reply.data;
  const error = new ApiError(reply.error, reply.code);
  if (error.code === 'NO_SESSION' && sentToken !== null) {
    error.endedSession = true;
    // All running requests of that session fail together; report only the first.
    if (token === sentToken) {
      setToken(null);
      lostSessions.emit();
    }
  } else if (showsError) {
    errorListeners.emit(error);
  }
  throw error;
}

/** A nullable payload is optional. */
export type Payload<Name extends RouteName> =
  null extends PayloadOf<Name> ? [payload?: PayloadOf<Name>] : [payload: PayloadOf<Name>];

export type Send = <Name extends RouteName>(
  route: Name,
  ...payload: Payload<Name>
) => Promise<ResponseOf<Name>>;

/** A failure shows an error toast, and is thrown as well. */
export const call: Send = (route, ...[payload]) => send(route, payload, true) as never;

/** A failure is thrown without a toast, for screens that report it themselves. */
export const quiet: Send = (route, ...[payload]) => send(route, payload, false) as never;
