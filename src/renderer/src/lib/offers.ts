// What the offers page starts a new offer from.
import type { Offer } from '@shared/routes/offers';

const WEEK = 7 * 24 * 3_600_000;

export function fresh(): Offer {
  const now = Date.now();
  return {
    id: '',
    name: '',
    kind: 'combo',
    items: [],
    freeItems: [],
    startsAt: now,
    endsAt: now + WEEK,
    pricing: 'price',
    value: 0,
    active: true,
  };
}
