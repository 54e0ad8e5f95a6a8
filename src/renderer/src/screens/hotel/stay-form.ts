// The values that the check-in form and the change-of-stay form share, and what they send.

import { localDate } from '@shared/days';
import type { GuestDetails } from '@shared/routes/stay';
import type { RoomPricing } from '@shared/routes/tables';
import { type PriceTexts, parsePricing } from '../../features/spaces';

export const ID_TYPES = [
  'National ID (NIC)',
  'Passport',
  'Driving licence',
  'Aadhaar',
  'Voter ID',
  'Other',
] as const;

export const DEFAULT_CHECK_OUT_TIME = '12:00';

export type GuestTexts = Record<keyof GuestDetails, string>;

export interface StayValues extends PriceTexts, GuestTexts {
  guests: number;
  /** The check-out day; empty for an open-ended stay. */
  day: string;
  time: string;
}

export const guestTextsOf = (guest: Partial<GuestDetails>): GuestTexts => ({
  guestName: guest.guestName ?? '',
  guestPhone: guest.guestPhone ?? '',
  idType: guest.idType ?? ID_TYPES[0],
  idNumber: guest.idNumber ?? '',
});

/** The values of a date field and a time field that show this moment. */
export function splitTime(moment: number): Pick<StayValues, 'day' | 'time'> {
  const [day = '', time = ''] = localDate(moment).split('T');
  return { day, time };
}

/** The local moment that the two fields name; null without a day. */
export const combine = ({ day, time }: Pick<StayValues, 'day' | 'time'>): number | null =>
  day ? new Date(`${day}T${time || DEFAULT_CHECK_OUT_TIME}`).getTime() : null;

/** The same time of day on the next day, which is 23 or 25 hours later over a clock change. */
export function nextDay(moment: number): number {
  const date = new Date(moment);
  return date.setDate(date.getDate() + 1);
}

/** Everything that both forms send, except the check-out. */
export const toTerms = (values: StayValues): RoomPricing & GuestDetails & { guests: number } => ({
  ...parsePricing(values),
  guests: values.guests,
  guestName: values.guestName || null,
  guestPhone: values.guestPhone || null,
  idType: values.idNumber.trim() ? values.idType : null,
  idNumber: values.idNumber || null,
});
