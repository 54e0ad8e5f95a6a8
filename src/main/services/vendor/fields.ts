// Reads the fields of catalogue and staff rows that the vendor server sent.

export const nullableText = (value: unknown): string | null =>
  typeof value === 'string' ? value : null;

export function numberOrZero(value: unknown): number {
  const number = typeof value === 'object' ? 0 : Number(value);
  return Number.isFinite(number) ? number : 0;
}

export const flag = (value: unknown): 0 | 1 => (value ? 1 : 0);

/** For ids and names, without which an entry can't be stored. */
export function requireText(value: unknown, { mayBeEmpty = false } = {}): string {
  if (typeof value === 'string' && (value || mayBeEmpty)) return value;
  throw new Error('The server sent an incomplete catalogue entry.');
}
