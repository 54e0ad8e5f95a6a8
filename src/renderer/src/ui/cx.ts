// Joins class names; whatever is no text, or empty, is left out.
export function cx(...parts: unknown[]): string {
  return parts.filter((part) => typeof part === 'string' && part !== '').join(' ');
}
