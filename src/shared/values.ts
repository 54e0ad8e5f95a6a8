// A first look at values that came from outside.

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Any value as text without blanks around it; no value is an empty text. */
export const trimmed = (value: unknown): string => String(value ?? '').trim();
