// A first look at values that came from outside.

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Any value as text without blanks around it; no value is an empty text. */
export const trimmed = (value: unknown): string => String(value ?? '').trim();

/** The parsed value, or `fallback` when the text is missing or isn't valid JSON. */
export function parseJson(text: string | null | undefined, fallback: unknown = null): unknown {
  try {
    return JSON.parse(text ?? '');
  } catch {
    return fallback;
  }
}

/** The message of whatever was thrown. */
export const messageOf = (error: unknown): string =>
  error instanceof Error ? error.message : trimmed(error);
