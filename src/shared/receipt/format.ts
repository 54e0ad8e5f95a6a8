// Formats text, amounts, dates and times for bills.
import { MONTH_NAMES } from '../days';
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
  const minutes = String(date.getMinutes()).padStart(2, '0');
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

/** Joins the parts, skipping falsy ones. */
export function join(parts: readonly unknown[], separator = ''): string {
  return parts.filter(Boolean).join(separator);
}
