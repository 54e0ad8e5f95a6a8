// Every payment that has been started and is not recorded or ruled out yet. The list is kept in
// local storage, so that it outlives the modal, a reload and a restart.
import { isRecord, listOf, parseJson } from '@shared/values';
import { create } from 'zustand';
import { readLocal, writeLocal } from '../../../lib/storage';
import { useApp } from '../../../state';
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
  | 'unrecorded';

export interface Attempt {
  /** Stored in the payment's meta, to recognise the payment if a response is lost. */
  id: string;
  ticket: Ticket;
  method: PaymentMethod;
  state: AttemptState;
  cashier: string | undefined;
  /** The UPI code's id or the PayPal order's. */
  gatewayId?: string;
  /** When the UPI code expires. */
  expiresAt?: number;
  /** Set once the money is taken. */
  payment?: Payment;
  /** Why it is unconfirmed or unrecorded. */
  problem?: string;
}

export const useAttempts = create<{ attempts: readonly Attempt[] }>(() => ({ attempts: [] }));

let storageKey: string | null = null;

function store(attempts: readonly Attempt[]): void {
  if (storageKey) writeLocal(storageKey, JSON.stringify(attempts));
  useAttempts.setState({ attempts });
}

const all = () => useAttempts.getState().attempts;

const isAttempt = (value: unknown): value is Attempt =>
  isRecord(value) && typeof value.id === 'string' && isRecord(value.ticket);

/** Switches to a business's list. Returns the attempts that were read, which nothing is watching. */
export function loadAttempts(shopId: string | null): readonly Attempt[] {
  const key = `pelluvo.payments.${shopId ?? 'local'}`;
  if (key === storageKey) return [];
  const running = storageKey === null ? all() : [];
  storageKey = key;
  const stored = parseJson(readLocal(key));
  const loaded = listOf(stored).filter(isAttempt);
  store([...loaded, ...running]);
  return loaded;
}

export function addAttempt(fields: Omit<Attempt, 'id' | 'cashier'>): Attempt {
  const attempt = { ...fields, id: crypto.randomUUID(), cashier: useApp.getState().user?.name };
  store([...all(), attempt]);
  return attempt;
}

export const getAttempt = (id: string): Attempt | undefined =>
  all().find((attempt) => attempt.id === id);

export function updateAttempt(id: string, patch: Partial<Attempt>): void {
  store(all().map((attempt) => (attempt.id === id ? { ...attempt, ...patch } : attempt)));
}

export function dropAttempt(id: string): void {
  store(all().filter((attempt) => attempt.id !== id));
}

/** The attempt that must end before the order takes another payment. A running one comes first. */
export function attemptOn(orderId: string | undefined): Attempt | undefined {
  const open = all().filter(
    ({ ticket, state }) => ticket.orderId === orderId && state !== 'offered',
  );
  return open.find((attempt) => !needsCashier(attempt)) ?? open[0];
}

export const useAttempt = (orderId: string | undefined): Attempt | undefined =>
  useAttempts(() => attemptOn(orderId));

export const needsCashier = ({ state }: Attempt): boolean =>
  state === 'unconfirmed' || state === 'unrecorded';
