// The first day of the trades that sell goods over a counter.
import { it } from 'vitest';
import { workDay } from '../trade-day';

it.each(['retail', 'pharmacy', 'hardware', 'jewellery'] as const)(
  'sees a new %s business through its first day',
  workDay,
);
