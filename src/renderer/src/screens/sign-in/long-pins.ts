// Remembers on this till whose PIN has more than four digits, so that the pad waits for the rest.

const KEY = 'pelluvo.longPins';

function readIds(): string[] {
  try {
    const ids: unknown = JSON.parse(localStorage.getItem(KEY) ?? '[]');
    return Array.isArray(ids) ? ids : [];
  } catch {
    return [];
  }
}

export const hasLongPin = (userId: string | undefined): boolean =>
  userId !== undefined && readIds().includes(userId);

export function rememberPinLength(userId: string, length: number): void {
  const others = readIds().filter((id) => id !== userId);
  try {
    localStorage.setItem(KEY, JSON.stringify(length > 4 ? [...others, userId] : others));
  } catch {
    // Forgotten, the longer PIN takes one more press.
  }
}
