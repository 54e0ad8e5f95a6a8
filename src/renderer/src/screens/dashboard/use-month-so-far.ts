// A card's own span of days, which starts as the 1st of this month to today.
import { dayEnd, dayStart, todayIso } from '@shared/days';
import { useState } from 'react';

export function useMonthSoFar() {
  const [days, setDays] = useState(() => ({ from: `${todayIso().slice(0, 8)}01`, to: todayIso() }));
  return {
    /** The props of a `DateRange`. */
    days: { ...days, onChange: (from: string, to: string) => setDays({ from, to }) },
    period: { from: dayStart(days.from), to: dayEnd(days.to) },
    /** False while a day is cleared. */
    isComplete: days.from !== '' && days.to !== '',
  };
}
