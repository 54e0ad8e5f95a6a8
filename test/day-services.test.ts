// The first day of the trades that sell their work.
import { it } from 'vitest';
import { DAY_TIMEOUT_MS, workDay } from './trade-day';

it.each(['printing', 'carwash', 'clinic'] as const)(
  'sees a new %s business through its first day',
  workDay,
  DAY_TIMEOUT_MS,
);
