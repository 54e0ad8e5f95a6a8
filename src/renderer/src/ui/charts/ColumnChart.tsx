// Vertical bars of amounts, some of them stressed.
import { motion } from 'motion/react';
import { compactMoney, money } from '../../lib/format';
import { cx } from '../cx';
import { useDrawIn } from './drawing';

/** With more columns than this, the amounts and every second label are left out. */
const MAX_LABELLED = 12;

export interface ColumnChartProps {
  /**
   * `label` is also the React key, so it must be unique among the columns.
   */
  columns: readonly { label: string; value: number; note: string; isStressed: boolean }[];
}

export function ColumnChart({ columns }: ColumnChartProps) {
  const drawIn = useDrawIn();
  // At least 1, so that no columns or only zeros don't lead to a division by zero. With amounts of
  // 50 and 200 the bars are 25% and 100% high; a zero still gets a sliver of 2%.
  const top = Math.max(1, ...columns.map(({ value }) => value));
  // Twelve columns still show everything; with thirteen, the second, fourth and so on lose their
  // label. Those labels are made invisible, not removed, so the columns keep their alignment.
  const isDense = columns.length > MAX_LABELLED;
  return (
    <div className={cx('flex text-2xs whitespace-nowrap text-muted', isDense ? 'gap-1' : 'gap-2')}>
      {columns.map(({ label, value, note, isStressed }, i) => {
        // Serves as tooltip and accessible name, so the exact amount stays available when the one
        // above the bar is shortened or left out.
        const description = `${label}: ${money(value)} · ${note}`;
        return (
          <div
            key={label}
            role="img"
            aria-label={description}
            title={description}
            className="group flex min-w-0 flex-1 flex-col items-center gap-2"
          >
            <div className="mt-5 flex h-40 w-full items-end justify-center">
              <motion.div
                initial={{ height: '0%' }}
                animate={{ height: `${Math.max(2, (value / top) * 100)}%` }}
                transition={drawIn(0.6, i * 0.02)}
                className={cx(
                  'relative w-full max-w-16 rounded-t-lg transition-colors',
                  isStressed ? 'bg-brand' : 'bg-brand/25 group-hover:bg-brand/45',
                )}
              >
                {!isDense && value !== 0 && (
                  <span
                    className={cx(
                      'absolute bottom-full left-1/2 mb-1 -translate-x-1/2 font-semibold',
                      isStressed && 'text-ink',
                    )}
                  >
                    {compactMoney(value)}
                  </span>
                )}
              </motion.div>
            </div>
            <span className={cx(isDense && i % 2 === 1 && 'invisible')}>{label}</span>
          </div>
        );
      })}
    </div>
  );
}
