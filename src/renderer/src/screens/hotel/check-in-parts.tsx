// The pieces of the check-in form: the number of guests, and the estimate of the room charge.
import { clamp } from '@shared/numbers';
import { MAX_STAY_GUESTS, nightsBetween } from '@shared/stay';
import { plural } from '@shared/words';
import { numberOr, PartySize, parsePricing } from '../../features/spaces';
import { money } from '../../lib/format';
import { AmountRow, Notice } from '../../ui';
import type { FieldsProps } from './fields';
import type { StayValues } from './stay-form';

/**
 * Takes the number of guests and warns as soon as it exceeds what the room sleeps. More guests
 * than that are allowed; the notice says whether they cost extra, judged by the price typed in the
 * same form.
 */
export function GuestCount({ values, set, capacity }: FieldsProps & { capacity: number }) {
  const { guests } = values;
  // Offers four more than the room sleeps, but at least 8 and at most the limit for a stay. A room
  // for 2 would give 6 and therefore offers 8; a room for 6 offers 10 if the limit allows it.
  const max = clamp(capacity + 4, 8, MAX_STAY_GUESTS);
  const extraRate = numberOr(values.extraPersonRate);
  return (
    <div>
      <PartySize
        label="How many guests"
        value={guests}
        onChange={(guests) => set({ guests })}
        max={max}
        capacity={capacity}
        className="grid-cols-[repeat(auto-fit,minmax(2.75rem,1fr))] *:h-11"
      />
      {guests > capacity && (
        <Notice tone="warn" className="mt-2.5 py-2!">
          {guests - capacity} more than the room sleeps
          {extraRate > 0
            ? ` — ${money(extraRate)} each per night is added.`
            : '. Set an extra-person price below to charge for them.'}
        </Notice>
      )}
    </div>
  );
}

/**
 * Amounts stay numbers here and are formatted when drawn, while the labels are finished text. The
 * first row is the room itself; a second one exists only with extra guests.
 */
export interface Estimate {
  nights: string;
  rows: { label: string; amount: number }[];
  total: number;
}

/**
 * Four guests in a room for 2, for 2 nights at 3000 with 500 per extra person, give 2 × 3000 =
 * 6000 and 2 × 2 × 500 = 2000, together 8000.
 */
export function estimateStay(values: StayValues, capacity: number, checkOutAt: number): Estimate {
  const { rate, extraPersonRate } = parsePricing(values);
  // Counts from the present moment, since the guests are about to check in. The result can
  // therefore change between two calls with the same values.
  const count = nightsBetween(Date.now(), checkOutAt);
  const nights = plural(count, 'night');
  const extraGuests = values.guests - capacity;
  const rows = [{ label: `${nights} × ${money(rate)}`, amount: count * rate }];
  // With free beds left the difference is negative, and a row for it would lower the total.
  if (extraGuests > 0) {
    rows.push({
      label: `${extraGuests} extra × ${nights} × ${money(extraPersonRate)}`,
      amount: extraGuests * count * extraPersonRate,
    });
  }
  return { nights, rows, total: rows.reduce((sum, { amount }) => sum + amount, 0) };
}

export function EstimateBox({ estimate }: { estimate: Estimate }) {
  return (
    <dl className="flex flex-col gap-1 rounded-field border border-line bg-surface px-3.5 py-3">
      {estimate.rows.map(({ label, amount }) => (
        <AmountRow key={label} label={label} value={money(amount)} />
      ))}
      <AmountRow kind="total" label="Estimated total" value={money(estimate.total)} />
    </dl>
  );
}
