// The checks that every kitchen operation starts with.
import { hasKitchen, isInTeam, type Team } from '@shared/kitchen';
import type { User } from '@shared/routes/staff';
import { getSetting } from '../core/settings';

/** Throws unless the business is a restaurant or a hotel. */
export function hospitality(): void {
  if (hasKitchen(getSetting('businessType'))) return;
  throw new Error('Kitchen workflow is available for Restaurant/Cafe and Hotel businesses only.');
}

/** Throws `refusal` unless the user belongs to the team. Checks the business type first. */
export function assertInTeam(user: User, team: Team, refusal: string): void {
  hospitality();
  if (!isInTeam(user.role, team)) throw new Error(refusal);
}
