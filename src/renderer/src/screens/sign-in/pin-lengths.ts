// Remembers how long each user's PIN is, so that the pad can submit a short one by itself.
import { isRecord, parseJson } from '@shared/values';
import { readLocal, writeLocal } from '../../lib/storage';
import { useApp } from '../../state';

const STORAGE_KEY = 'pelluvo.pinLengths';

const keyOf = (userId: string | undefined): string => `${useApp.getState().shopId} ${userId}`;

function readLengths(): Record<string, unknown> {
  const lengths = parseJson(readLocal(STORAGE_KEY));
  return isRecord(lengths) ? lengths : {};
}

/** Undefined for a user who has never signed in here with a PIN. */
export function pinLengthOf(userId: string | undefined): number | undefined {
  const length = readLengths()[keyOf(userId)];
  return typeof length === 'number' ? length : undefined;
}

export const rememberPinLength = (userId: string, length: number): void =>
  writeLocal(STORAGE_KEY, JSON.stringify({ ...readLengths(), [keyOf(userId)]: length }));
