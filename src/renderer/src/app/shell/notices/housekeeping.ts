// Sums up a hotel's unread housekeeping changes and found property in one notice.
import type { HousekeepingNotices } from '@shared/routes/housekeeping';
import { plural } from '@shared/words';
import type { Notice } from './notice';

export function housekeepingNotice({ tasks, properties }: HousekeepingNotices): Notice | null {
  const count = tasks.length + properties.length;
  if (count === 0) return null;
  return {
    kind: 'success',
    title: plural(count, 'housekeeping update'),
    detail: [
      ...tasks.slice(0, 3).map(({ room, status }) => `${room}: ${status.replaceAll('_', ' ')}`),
      ...properties.slice(0, 2).map(({ description }) => `Found property: ${description}`),
    ].join(' · '),
  };
}
