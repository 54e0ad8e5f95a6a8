// Computes what a stay costs at a given moment: nights, extra guests and late hours.
import { r2 } from '@shared/money';
import { sumOf } from '@shared/numbers';
import type { StayChargeLine, StayCharges } from '@shared/routes/stay';
import { HOUR_MS, nightsBetween } from '@shared/stay';
import { plural } from '@shared/words';
import { type CoverRow, getSpace } from '../floor/listing';

/** Guests who leave within this time pay nothing; after it, hours count from the check-out time. */
const LATE_GRACE_MS = 15 * 60_000;

const dayLabel = (time: number) =>
  new Date(time).toLocaleDateString(undefined, { day: 'numeric', month: 'short' });

function roomLabel(roomId: string): string {
  const room = getSpace(roomId);
  return room ? room.name || `Room ${room.code}` : 'Room';
}

function chargeLine(
  key: StayChargeLine['key'],
  name: string,
  qty: number,
  price: number | null,
): StayChargeLine {
  const unitPrice = price ?? 0;
  return { key, name, qty, unitPrice, total: r2(qty * unitPrice) };
}

export function stayCharges(cover: CoverRow, now = Date.now()): StayCharges {
  const { opened_at: checkIn, check_out_at: checkOut, guests } = cover;
  // An open-ended stay stops counting when its guests leave.
  const nights = nightsBetween(checkIn, checkOut ?? cover.closed_at ?? now);
  const extraGuests = Math.max(0, guests - (cover.base_guests ?? guests));
  const overdueMs = cover.status === 'open' && checkOut !== null ? Math.max(0, now - checkOut) : 0;
  const isLate = cover.auto_late !== 0 && overdueMs > LATE_GRACE_MS;
  const lateHours = isLate ? Math.ceil(overdueMs / HOUR_MS) : 0;

  const length = plural(nights, 'night');
  const days = checkOut === null ? '' : ` (${dayLabel(checkIn)} – ${dayLabel(checkOut)})`;
  const extras = `Extra guest${extraGuests > 1 ? 's' : ''} · ${extraGuests} × ${length}`;
  const lines = [
    chargeLine('nights', `${roomLabel(cover.table_id)} · ${length}${days}`, nights, cover.rate),
    chargeLine('extra', extras, extraGuests * nights, cover.extra_person_rate),
    chargeLine(
      'late',
      `Late check-out · ${plural(lateHours, 'hour')}`,
      lateHours,
      cover.hourly_rate,
    ),
  ].filter(({ qty, unitPrice }) => qty > 0 && unitPrice > 0);
  const total = r2(sumOf(lines, (line) => line.total));
  return { nights, extraGuests, lateHours, overdueMs, lines, total };
}

/** What remains of the charges when other bills carry the quantity `billedQty` of them. */
export const unbilledLines = (
  charges: readonly StayChargeLine[],
  billedQty: (key: StayChargeLine['key']) => number,
): StayChargeLine[] =>
  charges.flatMap((charge) => {
    const billed = billedQty(charge.key);
    if (billed === 0) return charge;
    const qty = charge.qty - billed;
    const name = `${charge.name}, ${billed} billed before`;
    return qty > 0 ? { ...charge, name, qty, total: r2(qty * charge.unitPrice) } : [];
  });
