// Joins class names; skips anything that isn't a non-empty string.
export function cx(...parts: unknown[]): string {
  return parts.filter((part) => typeof part === 'string' && part !== '').join(' ');
}
