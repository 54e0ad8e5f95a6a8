// Dealer names. A dealer exists only as the name on its products, so one spelling must give one name.

const LONGEST = 160;

export function cleanDealer(value: unknown): string | null {
  const words = String(value ?? '')
    .trim()
    .replace(/\s+/g, ' ');
  // Cut by whole characters and trimmed again: a name must clean to itself, or it is never found.
  return [...words].slice(0, LONGEST).join('').trimEnd() || null;
}
