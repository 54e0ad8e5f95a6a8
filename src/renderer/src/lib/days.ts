// Calendar days and clock times as this computer's user reads them, whatever the universal time is.

/** Local date and time as a date-time field takes them: "2026-02-11T23:45". */
export function localDate(time: number): string {
  // An emptied field gives no time, and takes none.
  if (Number.isNaN(time)) return '';
  const offset = new Date(time).getTimezoneOffset() * 60_000;
  return new Date(time - offset).toISOString().slice(0, 16);
}

/** The day of a time: "2026-02-11". */
export const dayString = (time: number) => localDate(time).slice(0, 10);

function at(day: string, ...clock: number[]): number {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number);
  return new Date(year, month - 1, date, ...clock).getTime();
}

/** The first and the last millisecond of a day. */
export const dayStart = (day: string) => at(day, 0);
export const dayEnd = (day: string) => at(day, 23, 59, 59, 999);

const HOUR = new Intl.DateTimeFormat(undefined, { hour: 'numeric' });

/** "9 AM" or "09", as the locale has it. */
export const hourName = (hour: number) => HOUR.format(new Date(2000, 0, 1, hour % 24));
