// The pay-later form: its validation, its arithmetic and its request.
import { BALANCE_TOLERANCE, r2 } from '@shared/money';
import type { Order } from '@shared/routes/orders';
import { quiet } from '../../lib/api';
import { requireStatus } from './bill';

export interface PayLaterForm {
  customerName: string;
  phone: string;
  dueAt: number | null;
  note: string;
  /** How the up-front part is paid. */
  method: 'cash' | 'card' | 'upi';
  /** The UTR of a UPI part. */
  reference: string;
}

export const isValidName = (name: string): boolean => name.trim().length >= 2;

/** Strips brackets and dots, because reminders use the number exactly as stored. */
export const cleanPhone = (text: string): string => text.replace(/[^\d+\s-]/g, '').slice(0, 20);

export interface Split {
  now: number;
  balance: number;
  /** The up-front part covers the whole bill. */
  coversAll: boolean;
}

export function splitBill(payable: number, paidNow: string): Split {
  const now = Math.max(0, Number(paidNow) || 0);
  return {
    now,
    balance: Math.max(0, r2(payable - now)),
    coversAll: now >= payable - BALANCE_TOLERANCE,
  };
}

export const PAY_LATER_FAILED = 'The bill could not be put on pay later.';

/** Also succeeds for a bill that is on pay later already, as after a lost response. */
export function savePayLater(orderId: string, form: PayLaterForm): Promise<Order> {
  const { customerName, dueAt, phone, note } = form;
  const input = { orderId, customerName, dueAt, phone: phone || null, note: note || null };
  return quiet('orders:putOnCredit', input).catch((error) =>
    requireStatus(orderId, 'credit', error),
  );
}
