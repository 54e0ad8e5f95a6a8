// Checks guests in, and changes the terms of a running stay.
import { ownBooking } from '@shared/booking';
import { r2 } from '@shared/money';
import type { CheckInInput, StayDetail, StayPatch } from '@shared/routes/stay';
import type { TableSession } from '@shared/routes/tables';
import { MAX_STAY_GUESTS } from '@shared/stay';
import { textOrNull, trimmed } from '@shared/values';
import { sql, transaction } from '../../database/sql';
import { audit, sentFields } from '../core/audit';
import { type CoverRow, getTable } from '../floor/listing';
import { assertRoomReady, seatGuests } from '../floor/seating';
import { clampInt, clearOwnBooking } from '../floor/tables';
import { stayCharges } from './charges';
import { listDocuments, storeDocuments, validateDocuments } from './documents';
import { stayBalance, stayRow, syncStayBill } from './stay-bill';

/** Unlike a room's price, 0 is a price of its own here: a free stay. */
function priceOr(value: unknown, fallback: number | null): number {
  // Number('') is 0, which would turn a price field left blank into a free stay. NaN sends it to
  // the fallback instead.
  const price = trimmed(value) === '' ? Number.NaN : Number(value);
  // Negative and unreadable prices take the fallback too, and without one the price is 0. The
  // others are rounded to cents, so 80.005 is stored as 80.01.
  return Number.isFinite(price) && price >= 0 ? r2(price) : (fallback ?? 0);
}

/** Returns null for an open-ended stay. Throws `refusal` unless the time is after `earliest`. */
function cleanCheckOut(value: unknown, earliest: number, refusal: string): number | null {
  // No time given means open-ended. Anything else has to be a valid time, so a mistyped one can't
  // pass for an open stay.
  if (value === null || value === undefined) return null;
  const time = new Date(Number(value)).getTime();
  // Written as a negation because NaN > earliest is false: an unreadable time is refused along
  // with one that is too early or equal.
  if (!(time > earliest)) throw new Error(refusal);
  return time;
}

/** Applies the patch to the cover's terms and stores them. The caller has checked `checkOutAt`. */
function writeTerms(cover: CoverRow, patch: StayPatch): void {
  // Undefined keeps the stored text, while an empty text is stored as null. This is how a patch
  // clears a phone number.
  const text = (given: unknown, stored: string | null, maxLength: number) =>
    given === undefined ? stored : textOrNull(given, maxLength);
  // A null check-out is an answer, open-ended, so it is told apart from undefined, which keeps the
  // stored time. Without a stored base, the guests counted before this patch become the base:
  // going from 2 to 3 then makes one extra guest.
  sql(
    `UPDATE table_sessions SET check_out_at = ?, guests = ?, rate = ?, extra_person_rate = ?,
       hourly_rate = ?, base_guests = ?, auto_late = ?, guest_name = ?, guest_phone = ?,
       id_type = ?, id_number = ?
     WHERE id = ?`,
  ).run(
    patch.checkOutAt === undefined ? cover.check_out_at : patch.checkOutAt,
    clampInt(patch.guests, cover.guests, 1, MAX_STAY_GUESTS),
    priceOr(patch.rate, cover.rate),
    priceOr(patch.extraPersonRate, cover.extra_person_rate),
    priceOr(patch.hourlyRate, cover.hourly_rate),
    cover.base_guests ?? cover.guests,
    patch.autoLate === undefined ? cover.auto_late : Number(Boolean(patch.autoLate)),
    text(patch.guestName, cover.guest_name, 80),
    text(patch.guestPhone, cover.guest_phone, 30),
    text(patch.idType, cover.id_type, 30),
    text(patch.idNumber, cover.id_number, 40),
    cover.id,
  );
}

/** The cover as the floor plan lists it, with its bill and totals. Throws if it is closed. */
function findSession({ id, table_id }: CoverRow): TableSession {
  // The lookup goes by table, which may be empty or have other guests by now, so the cover's id
  // has to match too.
  const session = getTable(table_id)?.session;
  if (session?.id !== id) throw new Error('That stay has already been closed.');
  return session;
}

/**
 * Everything that can be refused without writing is checked first. The rest is one transaction, so
 * a bill that can't be saved takes the new cover back with it and leaves the room free.
 */
export function checkIn(input: CheckInInput, userId: string) {
  const room = getTable(input.tableId);
  if (!room) throw new Error('That room no longer exists.');
  if (room.session) throw new Error(`${room.code} already has guests in it.`);
  assertRoomReady(room);
  const guests = clampInt(input.guests, 1, 1, MAX_STAY_GUESTS);
  const checkOutAt = cleanCheckOut(input.checkOutAt, Date.now(), 'Check-out has to be after now.');
  const documents = validateDocuments(input.documents);

  return transaction(() => {
    const cover = stayRow(seatGuests(room.id, guests, input.serverId || null, userId).id);
    // Gives a booking only if it is meant for this arrival. One for a later date lends the guests
    // no name.
    const booking = ownBooking(room.booking, cover.opened_at);
    // The room's prices under the cover's column names, so that writeTerms falls back on them for
    // each price the input lacks or gets wrong.
    const roomTerms = {
      rate: room.rate,
      extra_person_rate: room.extraPersonRate,
      hourly_rate: room.hourlyRate,
      base_guests: room.seats,
    };
    // The checked values come after the spread input and replace its raw ones. A blank name or
    // phone counts as not given, hence || and not ??, and is taken from the booking.
    writeTerms(
      { ...cover, ...roomTerms },
      {
        ...input,
        checkOutAt,
        guests,
        autoLate: true,
        guestName: trimmed(input.guestName) || booking?.name,
        guestPhone: trimmed(input.guestPhone) || booking?.phone,
      },
    );
    // Uses the same arrival time as the lookup above, so the booking that is removed is the one
    // whose name was taken.
    clearOwnBooking(room.id, cover.opened_at);
    // Charges as of the arrival itself, not of a clock that has moved on since. A free stay gets
    // no bill, and orderId is null.
    const { orderId } = syncStayBill(cover.id, userId, { now: cover.opened_at });
    // After everything that can be refused, because a rollback doesn't delete files.
    storeDocuments(cover.id, room.code, documents, userId);
    audit(userId, 'stay.checked_in', 'table', room.id, {
      room: room.code,
      guests,
      checkOutAt,
      documents: documents.length,
    });
    return { session: findSession(cover), orderId };
  });
}

/**
 * The new check-out is measured against the arrival and not against now, so guests can be given a
 * time that has already passed. They are then late from that time on.
 */
export function updateStay(sessionId: string, patch: StayPatch, userId: string) {
  const cover = stayRow(sessionId);
  if (cover.status === 'closed') throw new Error('The guests have already checked out.');
  const checkOutAt =
    patch.checkOutAt === undefined
      ? cover.check_out_at
      : cleanCheckOut(
          patch.checkOutAt,
          cover.opened_at,
          'Check-out has to be after the guests checked in.',
        );

  // If the bill can't be saved now, the new terms stay and the next sync applies them.
  writeTerms(cover, { ...patch, checkOutAt });
  // Asks for the exact charges, because changed terms may also lower the late hours on the bill,
  // which a plain sync lets stand.
  const { charges } = syncStayBill(sessionId, userId, { isExact: true });
  // Read again after the sync for the new total and the guest count as it was stored. The cover
  // from above still has the old terms.
  const session = findSession(cover);
  audit(userId, 'stay.updated', 'table', cover.table_id, {
    fields: sentFields(patch),
    checkOutAt,
    guests: session.guests,
  });
  return { session, charges };
}

/**
 * Only reads. Charges that have come up since the last sync show as unbilled here and don't reach
 * a bill.
 */
export function stayDetail(sessionId: string): StayDetail {
  const cover = stayRow(sessionId);
  return {
    charges: stayCharges(cover),
    ...stayBalance(cover),
    documents: listDocuments(sessionId),
    checkedInAt: cover.opened_at,
  };
}
