// The dashboard's five headline figures.

import { RECEIPT_TARGET } from '@shared/routes/reports';
import { plural } from '@shared/words';
import { money, num } from '../../lib/format';
import { Meter, Stat } from '../../ui';
import { DeltaBadge, type Figures } from './figures';

/**
 * The receipt count drives three of the tiles: the meters under revenue and receipts, the wording
 * under the average ticket, and the receipts figure. The other values come straight from the
 * report, which may still be undefined.
 */
export function Headline({ stats, loading }: Figures) {
  const receipts = stats?.ordersToday ?? 0;
  // `||` instead of `??` makes a target of 0 fall back to the default as well, so a stored 0 does
  // not become the divisor of the meter below.
  const target = stats?.targetCups || RECEIPT_TARGET;
  // One element placed in two tiles, so the bar under revenue also measures receipts, not money.
  // 30 receipts against a target of 120 give 0.25, and the fraction passes 1 once the target is
  // beaten.
  const progress = <Meter fraction={receipts / target} />;
  // Blanks a tile's main value during a load, even if an earlier report is still held.
  const shown = (value: string) => (loading ? null : value);
  return (
    // The icons give way where five tiles share a narrow row.
    <div className="grid grid-cols-2 gap-3 lg:grid-cols-[1.3fr_1fr_1fr_1fr_1fr] lg:max-xl:[&_dl+span]:hidden">
      <Stat
        label="Total revenue"
        icon="card"
        tone="brand"
        size="lg"
        className="max-lg:col-span-2"
        value={shown(money(stats?.revenue))}
        footer={
          <div className="flex h-2 items-center gap-2.5 *:first:flex-1">
            {progress}
            <DeltaBadge percent={stats?.revenueDelta} decimals={0} />
          </div>
        }
      />
      <Stat
        label="On progress"
        icon="clock"
        tone="warn"
        value={shown(num(stats?.ordersActive))}
        sub="orders active"
        footer={
          <div className="grid grid-cols-4 gap-1">
            {[1, 2, 3, 4].map((segment) => (
              <Meter key={segment} tone="warn" fraction={segment < 4 ? 1 : 0} />
            ))}
          </div>
        }
      />
      <Stat
        label="Average ticket"
        icon="check"
        tone="brand"
        value={shown(money(stats?.avgTicket))}
        sub={plural(receipts, 'receipt')}
      />
      <Stat
        label="Receipts"
        icon="chart"
        value={shown(num(receipts))}
        sub={`Target ${target}`}
        footer={progress}
      />
      <Stat label="In queue" icon="cart" value={shown(num(stats?.queue))} sub="awaiting service" />
    </div>
  );
}
