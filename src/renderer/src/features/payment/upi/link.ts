// The UPI payment link, and whether this shop can take UPI.
import { useApp } from '../../../state';

/**
 * Surrounding spaces are ignored here, so upiLink has to trim as well. The part after the @ must
 * start with a letter and have at least two characters: "ab@cd" passes, "ab@c" and "a@cd" don't.
 */
export const isUpiId = (text: string): boolean =>
  /^[\w.-]{2,256}@[A-Za-z][A-Za-z0-9.-]{1,63}$/.test(text.trim());

/** Cuts by code point: half an emoji can't be encoded. */
export const firstCharacters = (text: string, count: number): string =>
  [...text].slice(0, count).join('');

/**
 * The ID goes in unencoded, which works for one that passed isUpiId, as its characters need no
 * escaping.
 */
export function upiLink(upiId: string, name: string, amount: number, note?: string): string {
  // Cutting comes before encoding, because a later cut could split a percent escape.
  const payee = encodeURIComponent(firstCharacters((name || 'Shop').trim(), 50));
  const link = `upi://pay?pa=${upiId.trim()}&pn=${payee}&am=${amount.toFixed(2)}&cu=INR`;
  return note ? `${link}&tn=${encodeURIComponent(firstCharacters(note, 60))}` : link;
}

export const billNote = (orderNo: string | null) => (orderNo ? `Bill ${orderNo}` : undefined);

export type UpiReadiness = { ok: true } | { ok: false; reason: 'setup' | 'currency' };

export const useChargesRupees = (): boolean =>
  useApp((app) => app.settings?.currency.toUpperCase() === 'INR');

/**
 * Both hooks run before the first return, since React needs the same hook order on every render.
 */
export function useUpiReadiness(): UpiReadiness {
  const hasId = useApp((app) => isUpiId(app.settings?.upiId ?? ''));
  const isInr = useChargesRupees();
  if (!hasId) return { ok: false, reason: 'setup' };
  return isInr ? { ok: true } : { ok: false, reason: 'currency' };
}
