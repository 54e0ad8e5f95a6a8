// The format of a staff PIN.
import { digitsOf } from './values';

export const MIN_PIN_LENGTH = 4;
export const MAX_PIN_LENGTH = 8;

/** Reduces typed or pasted text to the digits that fit in a PIN. */
export const pinDigits = (text: string): string => digitsOf(text).slice(0, MAX_PIN_LENGTH);

export const isPin = (value: unknown): value is string =>
  typeof value === 'string' && /^\d{4,8}$/.test(value);
