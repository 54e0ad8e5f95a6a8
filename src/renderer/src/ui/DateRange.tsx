// A pair of day pickers for filtering by a span of days.
import { cx } from './cx';
import { DateField } from './DateField';

export interface DateRangeProps {
  /** "YYYY-MM-DD". Empty means no limit. */
  from: string;
  to: string;
  onChange: (from: string, to: string) => void;
  /** Replaces the captions with a dash between the fields. */
  compact?: boolean;
  className?: string;
}

export function DateRange({ from, to, onChange, compact, className }: DateRangeProps) {
  const change = (first: string, last: string) =>
    first && last && first > last ? onChange(last, first) : onChange(first, last);
  const captioned = 'flex items-center gap-2 text-xs font-semibold text-muted';
  return (
    <div className={cx('flex flex-wrap items-center gap-2', className)}>
      <div className={captioned}>
        {!compact && 'From'}
        <DateField
          look="button"
          aria-label="From date"
          placeholder="Any day"
          value={from}
          max={to}
          onChange={(day) => change(day, to)}
        />
      </div>
      <div className={captioned}>
        {compact ? '–' : 'To'}
        <DateField
          look="button"
          aria-label="To date"
          placeholder="Any day"
          value={to}
          min={from}
          onChange={(day) => change(from, day)}
        />
      </div>
    </div>
  );
}
