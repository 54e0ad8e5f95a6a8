// Every payment that has been started and is not recorded or ruled out yet. The list is stored twice,
// so that it outlives the modal, a reload and a power cut.
import type { StoredAttempt } from '@shared/routes/attempts';
import { isRecord, listOf, parseJson } from '@shared/values';
import { create } from 'zustand';
import { api } from '../../../lib/api';
import { readLocal, writeLocal } from '../../../lib/storage';
import { useApp } from '../../../state';
import { useCart } from '../../cart/cart';
import type { Payment, PaymentMethod, Ticket } from './ticket';

type AttemptState =
  /** A UPI code can still be paid. This doesn't hold up other payments on the order. */
  | 'offered'
  /** The terminal or PayPal is taking the money. */
  | 'charging'
  /** No final response came, so the money may or may not have been taken. */
  | 'unconfirmed'
  | 'recording'
  /** The money was taken, and recording it failed. */
  | 'unrecorded'
  /** The money was recorded, and part of it is to be given back. */
  | 'overpaid';

export interface Attempt {
  /** Stored in the payment's meta, to recognise the payment if a response is lost. */
  id: string;
  /** Rises with every change, so that the newer of its stored copies wins. */
  revision: number;
  ticket: Ticket;
  method: PaymentMethod;
  state: AttemptState;
  cashier: string | undefined;
  /** The UPI code's id or the PayPal order's. */
  gatewayId?: string;
  /** The id of a PayPal capture that is not final yet. */
  captureId?: string;
  /** When the UPI code expires. */
  expiresAt?: number;
  /** Set once the money is taken. */
  payment?: Payment;
  /** Why it is unconfirmed or unrecorded, or what is to be given back. */
  problem?: string;
  /** It may be the payment that the cashier confirmed by hand on this bill. */
  isMaybeRecorded?: boolean;
  /** It could not be recorded because no cashier was signed in. */
  awaitsSignIn?: boolean;
}

export const useAttempts = create<{ attempts: readonly Attempt[] }>(() => ({ attempts: [] }));

let storageKey: string | null = null;

/** The attempts that the database holds. Money in hand goes there only if it can't be recorded. */
const inDatabase = new Set<string>();

function store(attempts: readonly Attempt[]): void {
  if (storageKey) writeLocal(storageKey, JSON.stringify(attempts));
  useAttempts.setState({ attempts });
}

/**
 * Writes the attempt to the database. Await this before money can move: local storage reaches the
 * disk up to a minute late.
 */
export async function saveAttempt(attempt: Attempt): Promise<void> {
  const { id, revision } = attempt;
  inDatabase.add(id);
  await api.attempts.save({ id, revision, attempt });
}

const all = () => useAttempts.getState().attempts;

const isAttempt = (value: unknown): value is Attempt =>
  isRecord(value) && typeof value.id === 'string' && isRecord(value.ticket);

/** Picks the newer copy of each attempt. */
function merge(local: readonly Attempt[], stored: readonly StoredAttempt[]): Attempt[] {
  const revisions = new Map(stored.map(({ id, revision }) => [id, revision]));
  // Local storage is what remains when the database fails.
  const newer = local.filter(({ id, revision }) => revision > (revisions.get(id) ?? -1));
  const others = stored
    .map(({ attempt }) => attempt)
    .filter(isAttempt)
    .filter(({ id }) => !newer.some((attempt) => attempt.id === id));
  return [...others, ...newer];
}

/** Switches to a business's list. Returns the attempts that were read, which nothing is watching. */
export async function loadAttempts(shopId: string | null): Promise<readonly Attempt[]> {
  const key = `pelluvo.payments.${shopId ?? 'local'}`;
  if (key === storageKey) return [];
  storageKey = key;
  const local = listOf(parseJson(readLocal(key)))
    .filter(isAttempt)
    // An earlier version stored none.
    .map((attempt) => Object.assign({ revision: 0 }, attempt));
  const stored = await api.attempts.list().catch((error): StoredAttempt[] => {
    console.error(error);
    return [];
  });
  for (const { id, attempt } of stored) if (attempt) inDatabase.add(id);
  const loaded = merge(local, stored);
  const running = all().filter(({ id }) => !loaded.some((attempt) => attempt.id === id));
  store([...loaded, ...running]);
  return loaded;
}

/** From the chooser another business can be opened, which must not get this one's payments. */
useApp.subscribe(({ needsBusinessChoice }) => {
  if (!needsBusinessChoice || storageKey === null) return;
  storageKey = null;
  useAttempts.setState({ attempts: [] });
});

export function addAttempt(fields: Omit<Attempt, 'id' | 'revision' | 'cashier'>): Attempt {
  const cashier = useApp.getState().user?.name;
  const attempt = { ...fields, id: crypto.randomUUID(), revision: 0, cashier };
  store([...all(), attempt]);
  return attempt;
}

export const getAttempt = (id: string): Attempt | undefined =>
  all().find((attempt) => attempt.id === id);

export function updateAttempt(id: string, patch: Partial<Attempt>): void {
  const earlier = getAttempt(id);
  if (!earlier) return;
  const changed = { ...earlier, ...patch, revision: earlier.revision + 1 };
  store(all().map((attempt) => (attempt.id === id ? changed : attempt)));
  // A failure must not stop the recording, and local storage has the change, too.
  if (inDatabase.has(id) || needsCashier(changed)) saveAttempt(changed).catch(console.error);
}

/** A ticket that is saved after its payment has started gets its number then, as when it is parked. */
useCart.subscribe(({ orderId, orderNo }) => {
  if (!orderNo) return;
  for (const { id, ticket } of all()) {
    const isUnnumbered = ticket.orderId === orderId && !ticket.orderNo;
    if (isUnnumbered) updateAttempt(id, { ticket: { ...ticket, orderNo } });
  }
});

export function dropAttempt(id: string): void {
  const ended = getAttempt(id);
  store(all().filter((attempt) => attempt.id !== id));
  if (!ended || !inDatabase.delete(id)) return;
  api.attempts.save({ id, revision: ended.revision + 1, attempt: null }).catch(console.error);
}

/** The attempt that must end before the order takes another payment. A running one comes first. */
export function attemptOn(orderId: string | undefined): Attempt | undefined {
  const open = all().filter(
    ({ ticket, state }) =>
      ticket.orderId === orderId && state !== 'offered' && state !== 'overpaid',
  );
  return open.find((attempt) => !needsCashier(attempt)) ?? open[0];
}

export const useAttempt = (orderId: string | undefined): Attempt | undefined =>
  useAttempts(() => attemptOn(orderId));

export const needsCashier = ({ state }: Attempt): boolean =>
  state === 'unconfirmed' || state === 'unrecorded' || state === 'overpaid';
