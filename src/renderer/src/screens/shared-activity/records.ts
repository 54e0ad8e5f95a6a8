// Reads the parts of a shared record that the conflict view shows.
import type { LiveChange, LiveRow } from '@shared/routes/live';
import { parseJson, recordOf } from '@shared/values';

const KIND_TITLES: Partial<Record<string, string>> = {
  housekeeping_tasks: 'Cleaning task',
  table_sessions: 'Stay or table session',
};

export const spaced = (value: unknown): string => String(value).replaceAll('_', ' ');

/** Undefined when the record was removed from this copy. */
export const ownRow = ({ entity, rows }: LiveChange): LiveRow | undefined => rows[entity]?.[0];

export function recordTitle(change: LiveChange): string {
  const row = ownRow(change);
  const title = row?.order_no || row?.name || row?.description;
  return title ? String(title) : (KIND_TITLES[change.entity] ?? spaced(change.entity));
}

/** Each check's name and whether it is done. Unreadable text has none. */
export function checklistEntries(json: string): [string, boolean][] {
  const checklist = parseJson(json);
  return Object.entries(recordOf(checklist)).map(([name, done]) => [name, Boolean(done)]);
}
