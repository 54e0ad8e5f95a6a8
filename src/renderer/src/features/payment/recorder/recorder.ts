// Takes a payment to "orders:tender" exactly once, whatever the screen shows by then.
import { BALANCE_TOLERANCE, r2 } from '@shared/money';
import { sumOf } from '@shared/numbers';
import { isUnsettled } from '@shared/order-steps';
import { capturedOf } from '@shared/orders';
import type { Order, TenderResult } from '@shared/routes/orders';
import { useEffect, useEffectEvent } from 'react';
import { create } from 'zustand';
import { ApiError, quiet } from '../../../lib/api';
import { money } from '../../../lib/format';
import { confirm, describeFailure, toast, toastFailure } from '../../../state';
import { useCart } from '../../cart/cart';
import { contentOf } from '../../cart/order-content';
import { isOnRegister } from '../../cart/save-ticket';
import { attach } from '../bill';
import { METHOD_NAMES } from '../methods';
import {
  type Attempt,
  addAttempt,
  attemptOn,
  dropAttempt,
  getAttempt,
  updateAttempt,
} from './attempts';
import { finishLate } from './late';
import { isSameTransfer, type Payment, shareChangeOf, type Ticket, tenderOf } from './ticket';

export interface Recorded extends TenderResult {
  ticket: Ticket;
  payment: Payment;
}

type OnRecorded = (recorded: Recorded) => unknown;

/** By order id, the open screen that is taking payment for it. */
export const useScreens = create<Readonly<Record<string, OnRecorded | undefined>>>(() => ({}));

export const isOnScreen = (orderId: string): boolean => orderId in useScreens.getState();

/**
 * Hands the order's recorded payments to `onRecorded`, until the returned function is called. A
 * payment that no screen claims is announced and printed by the recorder.
 */
export function claimOrder(orderId: string, onRecorded: OnRecorded): () => void {
  useScreens.setState({ [orderId]: onRecorded });
  return () => {
    const { [orderId]: current, ...others } = useScreens.getState();
    if (current === onRecorded) useScreens.setState(others, true);
  };
}

/** `claimOrder` for a component. Pass no id while its dialog is closed. */
export function useRecorded(orderId: string | undefined, handler: OnRecorded): void {
  const onRecorded = useEffectEvent(handler);
  useEffect(() => {
    if (orderId) return claimOrder(orderId, (recorded) => onRecorded(recorded));
  }, [orderId]);
}

/** Rebuilds the lost response of a tender from the stored order. */
export function resultOf(order: Order, extraChange = 0): TenderResult {
  const captured = sumOf(capturedOf(order.payments), ({ amount }) => amount);
  const balanceDue = r2(Math.max(0, order.total - captured));
  const fullyPaid = balanceDue <= BALANCE_TOLERANCE && !isUnsettled(order.status);
  const givenBack = fullyPaid ? Math.max(0, captured - order.total) : 0;
  return { order, change: r2(givenBack + extraChange), balanceDue, fullyPaid };
}

/** An earlier request may have succeeded even though its response was lost. */
function findRecorded({ id, payment }: Attempt, order: Order | null): TenderResult | null {
  if (!order) return null;
  const paypalId = payment?.providerOrderId;
  const found = capturedOf(order.payments).find(
    (stored) =>
      stored.meta.takenId === id ||
      (paypalId && stored.providerOrderId === paypalId) ||
      (payment && isSameTransfer(stored, payment)),
  );
  return found ? resultOf(order, Number(found.meta.change ?? 0)) : null;
}

/** Tells the register that its ticket now has an order, in case the payment then fails. */
function linkRegister(order: Order, { lines }: Ticket): void {
  if (!isOnRegister(order) || useCart.getState().orderId) return;
  attach(order);
  if (lines) useCart.setState({ storedLines: lines, storedContent: contentOf(order) });
}

async function send(attempt: Attempt, payment: Payment, isNew: boolean): Promise<TenderResult> {
  const { id, ticket, cashier } = attempt;
  // Since the snapshot, the ticket may have been saved by parking it.
  const order = isNew ? null : await quiet('orders:get', { id: ticket.orderId });
  const recorded = findRecorded(attempt, order);
  if (recorded) return recorded;
  if (ticket.unsaved) {
    linkRegister(order ?? (await quiet('orders:save', ticket.unsaved)), ticket);
  }
  const result = await quiet('orders:tender', tenderOf(ticket, payment, { cashier, takenId: id }));
  return { ...result, change: r2(result.change + shareChangeOf(ticket, payment)) };
}

async function deliver({ id, ticket }: Attempt, payment: Payment, result: TenderResult) {
  try {
    const onRecorded = useScreens.getState()[ticket.orderId] ?? finishLate;
    await onRecorded({ ...result, ticket, payment });
  } catch (error) {
    toastFailure(error);
  }
  dropAttempt(id);
}

async function record(attempt: Attempt, payment: Payment, isNew: boolean): Promise<void> {
  updateAttempt(attempt.id, {
    state: 'recording',
    payment,
    awaitsSignIn: false,
    isMaybeRecorded: false,
  });
  try {
    await deliver(attempt, payment, await send({ ...attempt, payment }, payment, isNew));
  } catch (error) {
    // An error code means that nobody who may take payments is signed in.
    const awaitsSignIn = error instanceof ApiError && error.code !== undefined;
    const problem = describeFailure(error);
    updateAttempt(attempt.id, { state: 'unrecorded', problem, awaitsSignIn });
    if (awaitsSignIn) {
      const name = METHOD_NAMES[payment.method];
      toast.warn(
        `${name} payment of ${money(payment.amount)} taken.`,
        'It is recorded once a cashier signs in.',
      );
    } else {
      toastFailure(error, 'That payment could not be recorded.');
    }
  }
}

/** Records the attempt's money. Never rejects: after a failure the attempt stays, unrecorded. */
export async function recordAttempt(id: string, taken?: Payment): Promise<void> {
  const attempt = getAttempt(id);
  const payment = attempt?.payment ?? taken;
  if (attempt && payment && attempt.state !== 'recording') await record(attempt, payment, false);
}

/**
 * Records money that the cashier has in hand or has confirmed. If the order has an unrecorded
 * payment, that one is recorded again instead.
 */
export function takePayment(ticket: Ticket, payment: Payment): Promise<void> {
  const earlier = attemptOn(ticket.orderId);
  if (earlier) return recordAttempt(earlier.id);
  const attempt = addAttempt({ ticket, payment, method: payment.method, state: 'recording' });
  return record(attempt, payment, true);
}

/** Asks before an unrecorded payment is forgotten. Returns whether it was. */
export async function giveBack(id: string): Promise<boolean> {
  const attempt = getAttempt(id);
  const payment = attempt?.payment;
  if (attempt?.state !== 'unrecorded' || !payment) return false;
  const order = await quiet('orders:get', { id: attempt.ticket.orderId }).catch((error) => {
    toastFailure(error, 'That payment could not be recorded.');
  });
  if (order === undefined) return false;
  if (order) linkRegister(order, attempt.ticket);
  if (findRecorded(attempt, order)) {
    await recordAttempt(id);
    return false;
  }
  const isCash = payment.method === 'cash';
  const confirmed = await confirm({
    title: 'This payment is not recorded',
    message: isCash
      ? `${money(payment.amount)} was taken. Give it back to the customer, or stay and record it.`
      : `The customer was charged ${money(payment.amount)}. Discard it only once you have refunded it where it was taken, or if it is already on the bill. Discarding it here refunds nothing.`,
    confirmLabel: isCash ? 'It was given back' : 'Discard it',
    tone: 'danger',
  });
  if (confirmed) dropAttempt(id);
  return confirmed;
}
