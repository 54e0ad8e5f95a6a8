// Helpers for checking and reading untrusted values.

/** A parsed JSON object whose fields have not been checked. */
export type Json = Record<string, unknown>;

export const isRecord = (value: unknown): value is Json =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Anything but an object reads as empty. */
export const recordOf = (value: unknown): Json => (isRecord(value) ? value : {});

/** Anything but a string reads as empty. */
export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Converts a value to a trimmed string; null, undefined, lists and objects become "". */
export const trimmed = (value: unknown): string =>
  typeof value === 'object' ? '' : String(value ?? '').trim();

/** The trimmed text, cut to `maxLength` if given; null when it is empty. */
export const textOrNull = (value: unknown, maxLength?: number): string | null =>
  trimmed(value).slice(0, maxLength) || null;

export const digitsOf = (text: string): string => text.replace(/\D/g, '');

/** The parsed value, or `fallback` when the text is missing or isn't valid JSON. */
export function parseJson(text: string | null | undefined, fallback: unknown = null): unknown {
  if (!text) return fallback;
  try {
    return JSON.parse(text);
  } catch {
    return fallback;
  }
}

/** The message of whatever was thrown. */
export const messageOf = (error: unknown): string =>
  error instanceof Error ? error.message : trimmed(error);

/** Anything but a list reads as empty. */
export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** The objects in a list. */
export const recordsOf = (value: unknown): Json[] => listOf(value).filter(isRecord);

/** Compares by JSON text, so the order of keys matters. */
export const isSameJson = (one: unknown, other: unknown): boolean =>
  JSON.stringify(one) === JSON.stringify(other);
