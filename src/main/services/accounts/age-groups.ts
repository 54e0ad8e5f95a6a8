// Staff age groups. The users table is shared with other tills and has no column for them.
import { isRecord, trimmed } from '@shared/values';
import { readStored, writeStored } from '../core/settings';

const KEY = 'internal:staff.ageGroups';

/** By user id. */
export function readAgeGroups(): Record<string, string | undefined> {
  const stored = readStored(KEY);
  return isRecord(stored) ? (stored as Record<string, string>) : {};
}

/** Pass undefined to remove the entry. */
export function setAgeGroup(userId: string, ageGroup: string | undefined): void {
  writeStored(KEY, { ...readAgeGroups(), [userId]: trimmed(ageGroup) || undefined });
}
