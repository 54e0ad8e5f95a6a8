// Remembers which users have a PIN longer than four digits, so that the pad doesn't submit early.
import { parseJson } from '@shared/values';
import { readLocal, writeLocal } from '../../lib/storage';

const STORAGE_KEY = 'pelluvo.longPins';

function readIds(): string[] {
  const ids = parseJson(readLocal(STORAGE_KEY));
  return Array.isArray(ids) ? ids : [];
}

export const hasLongPin = (userId: string | undefined): boolean =>
  userId !== undefined && readIds().includes(userId);

export function rememberPinLength(userId: string, length: number): void {
  const others = readIds().filter((id) => id !== userId);
  writeLocal(STORAGE_KEY, JSON.stringify(length > 4 ? [...others, userId] : others));
}
