// The first day of the trades that sell their work.
import { it } from 'vitest';
import { workDay } from '../trade-day';

it.each(['printing', 'carwash', 'clinic'] as const)(
  'sees a new %s business through its first day',
  workDay,
);
