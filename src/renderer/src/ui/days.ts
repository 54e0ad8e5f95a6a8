// Days as local "YYYY-MM-DD" texts, which sort and compare as they stand.

export interface Month {
  year: number;
  /** From 0 for January. */
  month: number;
}

const two = (value: number) => String(value).padStart(2, '0');

export function iso(year: number, month: number, day: number): string {
  return `${String(year).padStart(4, '0')}-${two(month + 1)}-${two(day)}`;
}

export function todayIso(): string {
  const now = new Date();
  return iso(now.getFullYear(), now.getMonth(), now.getDate());
}

/** A day's month; nothing for an empty or unreadable text. */
export function parse(day: string): Month | null {
  const date = read(day);
  return date && { year: date.getFullYear(), month: date.getMonth() };
}

function read(day: string): Date | null {
  const parts = /^(\d{4})-(\d\d)-(\d\d)$/.exec(day);
  if (!parts) return null;
  const date = new Date(Number(parts[1]), Number(parts[2]) - 1, Number(parts[3]));
  return iso(date.getFullYear(), date.getMonth(), date.getDate()) === day ? date : null;
}

const READABLE = new Intl.DateTimeFormat(undefined, {
  day: 'numeric',
  month: 'short',
  year: 'numeric',
});

export function formatDay(day: string): string {
  const date = read(day);
  return date ? READABLE.format(date) : '';
}

const WEEKDAY = new Intl.DateTimeFormat(undefined, { weekday: 'short' });

/** Weekday labels, Sunday first: 2 January 2000 was one. */
export const WEEK = Array.from({ length: 7 }, (_, i) => WEEKDAY.format(new Date(2000, 0, 2 + i)));

/** The 42 days of a month's page, from the Sunday on or before its first. */
export function monthPage({ year, month }: Month): string[] {
  const before = new Date(year, month, 1).getDay();
  return Array.from({ length: 42 }, (_, i) => {
    const date = new Date(year, month, 1 - before + i);
    return iso(date.getFullYear(), date.getMonth(), date.getDate());
  });
}
