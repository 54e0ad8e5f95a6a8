// The time and the day in the header.
import { useEffect, useState } from 'react';
import { time } from '../../lib/format';

const DAY = new Intl.DateTimeFormat(undefined, {
  weekday: 'short',
  day: 'numeric',
  month: 'short',
});

export function Clock() {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 20_000);
    return () => clearInterval(timer);
  }, []);
  return (
    <div className="shrink-0 text-right leading-tight max-sm:hidden narrow:hidden">
      <p className="text-sm font-bold text-ink">{time(now)}</p>
      <p className="text-xs text-muted">{DAY.format(now)}</p>
    </div>
  );
}
