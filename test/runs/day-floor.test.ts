// The first day of the trades that seat or lodge their guests.
import { it } from 'vitest';
import { workDay } from '../trade-day';

it.each(['restaurant', 'hotel', 'studio'] as const)(
  'sees a new %s business through its first day',
  workDay,
);
