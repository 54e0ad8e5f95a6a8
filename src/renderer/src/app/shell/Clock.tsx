// The time and date in the header.
import { LOCALE } from '@shared/locale';
import { time } from '../../lib/format';
import { useNow } from '../../state/use-now';

const DAY = new Intl.DateTimeFormat(LOCALE, {
  weekday: 'short',
  day: 'numeric',
  month: 'short',
});

export function Clock() {
  const now = useNow(20_000);
  return (
    <div className="shrink-0 text-right leading-tight max-sm:hidden narrow:hidden">
      <p className="text-sm font-bold text-ink">{time(now)}</p>
      <p className="text-xs text-muted">{DAY.format(now)}</p>
    </div>
  );
}
