// Formats text, amounts, dates and times for bills.
import { MONTH_NAMES } from '../days';
import { twoDigits } from '../numbers';
import { trimmed } from '../values';

const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/** Escapes a value for use in HTML text or in a quoted attribute. */
export function esc(value: unknown): string {
  return String(value ?? '').replace(/[&<>"']/g, (character) => ENTITIES[character] ?? '');
}

const RIGHT_TO_LEFT = /[\p{Script=Arabic}\p{Script=Hebrew}]/u;
/** Seven or more digits in groups: "+966 11 555 0142", "(011) 555-0142". */
const PHONE_NUMBER = /((?:\(?\+|\()?\p{Nd}(?:[ \u00a0().-]{0,2}\p{Nd}){6,})/u;

/**
 * Escapes text for an element's content. In right-to-left text, phone numbers are isolated: the
 * browser would otherwise lay out their groups of digits in reverse order.
 */
export function escText(value: unknown): string {
  const text = String(value ?? '');
  if (!RIGHT_TO_LEFT.test(text)) return esc(text);
  // Splitting on a capturing group puts the matches at the odd indexes.
  return text
    .split(PHONE_NUMBER)
    .map((part, index) => (index % 2 ? `<bdi>${esc(part)}</bdi>` : esc(part)))
    .join('');
}

/** Escapes the lines as one text, because a line's direction carries over a <br> to the next. */
export const escLines = (lines: readonly unknown[]): string =>
  escText(lines.join('\0')).replaceAll('\0', '<br>');

/** Drops floating-point noise: 0.1 + 0.2 gives "0.3". */
export function formatQty(qty: number): string {
  return String(Math.round(qty * 1e6) / 1e6);
}

/** "-$12.50": the sign comes before the symbol. */
export function formatAmount(amount: number, symbol = ''): string {
  return `${amount < 0 ? '-' : ''}${symbol}${Math.abs(amount).toFixed(2)}`;
}

/** "March 5, 2026" */
export function formatDate(time: number): string {
  const date = new Date(time);
  return `${MONTH_NAMES[date.getMonth()]} ${date.getDate()}, ${date.getFullYear()}`;
}

/** "9:07 PM" */
export function formatTime(time: number): string {
  const date = new Date(time);
  const minutes = twoDigits(date.getMinutes());
  return `${date.getHours() % 12 || 12}:${minutes} ${date.getHours() < 12 ? 'AM' : 'PM'}`;
}

/** Returns the shop's name, unless the design has a custom title. */
export function billHeading(title: string, storeName: string): string {
  const customTitle = trimmed(title);
  const store = trimmed(storeName);
  return store && /^(receipt|invoice)?$/i.test(customTitle)
    ? store
    : customTitle || store || 'Receipt';
}

/** The length of the longest text. */
export const longest = (texts: string[]): number =>
  Math.max(0, ...texts.map(({ length }) => length));

export const words = (text: string): string[] => String(text).split(/[\s-]+/);

/** Joins the parts, skipping falsy ones. */
export function join(parts: readonly unknown[], separator = ''): string {
  return parts.filter(Boolean).join(separator);
}
