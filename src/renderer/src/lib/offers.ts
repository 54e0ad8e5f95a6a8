// The default values of a new offer.
import type { Offer } from '@shared/routes/offers';

const WEEK_MS = 7 * 24 * 3_600_000;

export function fresh(): Offer {
  const now = Date.now();
  return {
    id: '',
    name: '',
    kind: 'combo',
    items: [],
    freeItems: [],
    startsAt: now,
    endsAt: now + WEEK_MS,
    pricing: 'price',
    value: 0,
    active: true,
  };
}
