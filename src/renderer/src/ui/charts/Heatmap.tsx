// Amounts by weekday and hour, as a grid of tinted squares.

import { hourName } from '@shared/words';
import { Fragment } from 'react';
import { money } from '../../lib/format';

/**
 * The same for every chart, so it is built once when the module loads.
 */
const HOURS = [...Array(24).keys()].map((hour) => ({ hour, name: hourName(hour) }));

export interface HeatmapProps {
  /** One row of 24 amounts per weekday. */
  heat: readonly (readonly number[])[];
  /**
   * In the order of the rows in `heat`, which are looked up by position. The names serve as React
   * keys, so they must differ.
   */
  weekdays: readonly string[];
}

export function Heatmap({ heat, weekdays }: HeatmapProps) {
  // At least 1, which keeps the division below valid when there are no sales.
  const top = Math.max(1, ...heat.flat());
  return (
    <div className="overflow-x-auto">
      <div className="grid min-w-180 grid-cols-[2.5rem_repeat(24,minmax(0,1fr))] items-center gap-1 text-2xs whitespace-nowrap text-muted">
        <span />
        {HOURS.map(({ hour, name }) => (
          <span key={hour}>{hour % 3 === 0 && name}</span>
        ))}
        {weekdays.map((weekday, day) => (
          <Fragment key={weekday}>
            <span className="font-semibold">{weekday.slice(0, 3)}</span>
            {HOURS.map(({ hour, name }) => {
              // A missing row or hour counts as zero and leaves its square empty. Other amounts
              // start at an opacity of 0.12 so that small ones remain visible: with a top of 400,
              // an amount of 100 gets 0.12 + 0.22 = 0.34, and 400 gets 1.
              const value = heat[day]?.[hour] ?? 0;
              return (
                <div
                  key={hour}
                  title={`${weekday} ${name}: ${money(value)}`}
                  className="h-7 overflow-hidden rounded-md border border-line"
                >
                  {value > 0 && (
                    <div
                      style={{ opacity: 0.12 + (0.88 * value) / top }}
                      className="h-full bg-brand"
                    />
                  )}
                </div>
              );
            })}
          </Fragment>
        ))}
      </div>
    </div>
  );
}
