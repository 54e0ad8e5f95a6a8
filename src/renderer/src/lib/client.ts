// The window's one way to the main process: sends a request, and turns a refusal into an error.
import type { PayloadOf, ResponseOf, RouteName } from '@shared/routes';
import type { WindowApi } from '../../../window-bridge/api';

declare global {
  interface Window {
    readonly api: WindowApi;
  }
}

export class ApiError extends Error {
  override readonly name = 'ApiError';
  /** Why the request was turned away before anything was done, such as "FORBIDDEN". */
  readonly code?: string;
  /** The request failed because its session had ended, which `onSessionLost` reports. */
  endedSession = false;

  constructor(message?: string, code?: string) {
    super(message || 'Something went wrong.');
    this.code = code;
  }
}

type Listener<Event> = (event: Event) => void;

function listeners<Event>() {
  const all = new Set<Listener<Event>>();
  return {
    tell(event: Event) {
      for (const listener of [...all]) listener(event);
    },
    /** Answers the function that ends the subscription. */
    add(listener: Listener<Event>) {
      all.add(listener);
      return () => {
        all.delete(listener);
      };
    },
  };
}

const errors = listeners<ApiError>();
const lostSessions = listeners<void>();

/** Hears every failure of a request that nobody words on a screen of their own. */
export const onApiError = errors.add;

/** Hears, once for each session, that the till no longer knows who is signed in. */
export const onSessionLost = lostSessions.add;

let token: string | null = null;

/** The session that every later request speaks for; null for nobody. */
export function setToken(next: string | null): void {
  token = next || null;
  window.api.setToken(token);
}

let stockBranch: string | null = null;

/** Points every later request of an owner at another branch's stock; null ends it. */
export function setStockBranch(branchId: string | null): void {
  stockBranch = branchId;
}

function withStockBranch(payload: unknown): unknown {
  if (stockBranch === null) return payload;
  if (payload === undefined || payload === null) return { stockBranch };
  return typeof payload === 'object' && !Array.isArray(payload)
    ? { ...payload, stockBranch }
    : payload;
}

/** For a route that has no declared type yet; all others go through `call` or `quiet`. */
export async function send(route: string, payload: unknown, announce: boolean): Promise<unknown> {
  const sentFor = token;
  const reply = await window.api.invoke(route, withStockBranch(payload));
  if (reply.ok) return reply.data;
  const error = new ApiError(reply.error, reply.code);
  if (error.code === 'NO_SESSION' && sentFor !== null) {
    error.endedSession = true;
    // Everything that was under way for that session fails now: the first failure speaks for all.
    if (token === sentFor) {
      setToken(null);
      lostSessions.tell();
    }
  } else if (announce) {
    errors.tell(error);
  }
  throw error;
}

/** A payload that may be null may be left out. */
export type Payload<Name extends RouteName> =
  null extends PayloadOf<Name> ? [payload?: PayloadOf<Name>] : [payload: PayloadOf<Name>];

export type Send = <Name extends RouteName>(
  route: Name,
  ...payload: Payload<Name>
) => Promise<ResponseOf<Name>>;

/** A failure shows an error toast, whatever the caller makes of it. */
export const call: Send = (route, ...[payload]) => send(route, payload, true) as never;

/** For a screen that words the failure itself. */
export const quiet: Send = (route, ...[payload]) => send(route, payload, false) as never;
