// What the housekeeping page loads, and the words and types that its views share.
import { isWorker } from '@shared/housekeeping';
import type { FoundItem, HousekeepingTaskStatus } from '@shared/routes/housekeeping';
import type { Table } from '@shared/routes/tables';
import { quiet } from '../../lib/api';
import type { Action } from '../../state';
import type { IconName } from '../../ui';

export const TASK_STATUS = {
  pending: { label: 'Waiting for cleaning', icon: 'clock', tile: 'bg-ink/5 text-muted' },
  in_progress: { label: 'Cleaning', icon: 'sparkle', tile: 'bg-info-soft text-info' },
  inspection: { label: 'Awaiting inspection', icon: 'eye', tile: 'bg-warn-soft text-warn' },
  completed: { label: 'Approved', icon: 'check', tile: 'bg-brand-soft text-brand-ink' },
} satisfies Record<HousekeepingTaskStatus, { label: string; icon: IconName; tile: string }>;

/** Runs any of the page's writes, one at a time; then closes the dialogs and reloads the view. */
export type Step = Action<[write: () => Promise<unknown>]>;

export const roomOptions = (rooms: readonly Table[]) => [
  { value: '', label: 'Choose room' },
  ...rooms.map(({ id, name, code }) => ({ value: id, label: name || code })),
];

/** The rooms, and the staff who can be assigned a task. */
export async function loadChoices() {
  const branch = await quiet('auth:branch');
  const [users, rooms] = await Promise.all([
    quiet('auth:users', { branchId: branch.id }),
    quiet('tables:list'),
  ]);
  return { rooms, staff: users.filter(({ role }) => isWorker(role)) };
}

/** Keeps a response to a few megabytes. The photos of older items follow with the next polls. */
const PHOTOS_PER_LOAD = 40;

/** Returns a function that loads the register. A photo never changes, so each is loaded once. */
export function createFoundLoader(): () => Promise<FoundItem[]> {
  const photos = new Map<string, string | null>();
  return async () => {
    const items = await quiet('housekeeping:found', { photosOf: [] });
    const missing = items.map(({ id }) => id).filter((id) => !photos.has(id));
    const photosOf = missing.slice(0, PHOTOS_PER_LOAD);
    if (photosOf.length > 0) {
      for (const { id, photo_data } of await quiet('housekeeping:found', { photosOf })) {
        if (photosOf.includes(id)) photos.set(id, photo_data);
      }
    }
    return items.map((item) => ({ ...item, photo_data: photos.get(item.id) ?? null }));
  };
}
