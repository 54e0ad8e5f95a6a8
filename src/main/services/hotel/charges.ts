// Computes what a stay costs at a given moment: nights, extra guests and late hours.
import { guestTime } from '@shared/days';
import { LOCALE } from '@shared/locale';
import { r2 } from '@shared/money';
import { sumOf } from '@shared/numbers';
import type { StayChargeLine, StayCharges } from '@shared/routes/stay';
import { HOUR_MS, LATE_GRACE_MS, nightsBetween } from '@shared/stay';
import { plural } from '@shared/words';
import { type CoverRow, getSpace } from '../floor/listing';

const dayLabel = (time: number) =>
  new Date(time).toLocaleDateString(LOCALE, { day: 'numeric', month: 'short' });

function roomLabel(roomId: string): string {
  const room = getSpace(roomId);
  return room ? room.name || `Room ${room.code}` : 'Room';
}

export type ChargeKey = StayChargeLine['key'];

type Counts = Omit<StayCharges, 'lines' | 'total'>;

function count(cover: CoverRow, now: number): Counts {
  const { opened_at: checkIn, check_out_at: checkOut, guests } = cover;
  const overdueMs = cover.status === 'open' && checkOut !== null ? Math.max(0, now - checkOut) : 0;
  const isLate = cover.auto_late !== 0 && overdueMs > LATE_GRACE_MS;
  return {
    // An open-ended stay stops counting when its guests leave.
    nights: nightsBetween(checkIn, checkOut ?? cover.closed_at ?? now),
    extraGuests: Math.max(0, guests - (cover.base_guests ?? guests)),
    lateHours: isLate ? Math.ceil(overdueMs / HOUR_MS) : 0,
    overdueMs,
  };
}

function describe(key: ChargeKey, cover: CoverRow, counts: Counts, qty: number, billed: number) {
  const { opened_at: checkIn, check_out_at: checkOut } = cover;
  const before = billed > 0 ? `, ${billed} billed before` : '';
  switch (key) {
    case 'nights': {
      const days =
        checkOut === null ? '' : ` (${dayLabel(guestTime(checkIn))} – ${dayLabel(checkOut)})`;
      return `${roomLabel(cover.table_id)} · ${plural(qty, 'night')}${before}${days}`;
    }
    case 'extra': {
      const { extraGuests, nights } = counts;
      const length = before
        ? plural(qty, 'guest night') + before
        : `${extraGuests} × ${plural(nights, 'night')}`;
      return `Extra guest${extraGuests > 1 ? 's' : ''} · ${length}`;
    }
    case 'late':
      return `Late check-out · ${plural(qty, 'hour')}${before}`;
  }
}

/** `billedQty` tells how much of a charge other bills carry. Without it, the whole stay counts. */
export function stayCharges(
  cover: CoverRow,
  now = Date.now(),
  billedQty: (key: ChargeKey) => number = () => 0,
): StayCharges {
  const counts = count(cover, now);
  const charges: [key: ChargeKey, qty: number, price: number | null][] = [
    ['nights', counts.nights, cover.rate],
    ['extra', counts.extraGuests * counts.nights, cover.extra_person_rate],
    ['late', counts.lateHours, cover.hourly_rate],
  ];
  const lines = charges.flatMap(([key, wholeQty, price]): StayChargeLine[] => {
    const billed = billedQty(key);
    const qty = wholeQty - billed;
    if (!(qty > 0 && price && price > 0)) return [];
    const name = describe(key, cover, counts, qty, billed);
    return [{ key, name, qty, unitPrice: price, total: r2(qty * price) }];
  });
  return { ...counts, lines, total: r2(sumOf(lines, ({ total }) => total)) };
}
