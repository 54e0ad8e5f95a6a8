// Validation and arithmetic for the pay-later form.
import { BALANCE_TOLERANCE, r2 } from '@shared/money';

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

/** The end of a local "YYYY-MM-DD" day, so that paying on the due day isn't late. */
export const endOfDay = (day: string): number | null =>
  day ? new Date(`${day}T23:59:59`).getTime() : null;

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
