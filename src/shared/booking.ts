// Whose booking a space holds: that of the party in it, or of somebody still to come.
import { dayString, guestTime } from './days';

/**
 * Whether a party that arrives at `time` can be the one that booked. Bookings name a day, not an
 * hour, and an undated one is for the next party. Shortly after midnight, whoever booked the new day is
 * still to come.
 */
export const isBookedBy = (from: number | null, time: number): boolean =>
  from === null || dayString(from) <= dayString(guestTime(time));

/** The booking of a party that arrives at `time`, or null if the space is booked for others. */
export const ownBooking = <Booked extends { from: number | null }>(
  booking: Booked | null,
  time: number,
): Booked | null => (booking && isBookedBy(booking.from, time) ? booking : null);
