// Who may use housekeeping. All of its staff roles have the same rank, so no lowest role can say.
import { isReception, isWorker } from '@shared/housekeeping';
import type { User } from '@shared/routes/staff';
import { getSetting } from '../core/settings';

function assertHotel(): void {
  if (getSetting('businessType') !== 'hotel') {
    throw new Error('Housekeeping is available for hotels only.');
  }
}

export function assertReception({ role }: User): void {
  assertHotel();
  if (!isReception(role)) throw new Error('Reception or a manager must approve this action.');
}

export function assertWorker({ role }: User): void {
  assertHotel();
  if (!isWorker(role)) throw new Error('This action belongs to housekeeping or reception staff.');
}
