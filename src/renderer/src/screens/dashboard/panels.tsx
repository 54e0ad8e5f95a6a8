// The dashboard's chart panels.
import { num } from '../../lib/format';
import { EmptyState, Icon, SettingsCard, Skeleton, TitleCell } from '../../ui';
import { BarList, BarRow, LineChart, RadarChart, RadialGauge } from '../../ui/charts';
import { DeltaBadge, type Figures } from './figures';

/**
 * A chart can be empty although there were receipts, when none fell within its hours. Then the
 * text names the first label, as in "No takings from 08:00 on." With 0 receipts or no report it
 * passes undefined, which leaves the wording to the chart.
 */
export function SalesStatistic({ stats, loading }: Figures) {
  const labels = stats?.seriesLabels ?? [];
  return (
    <SettingsCard
      icon="chart"
      title="Sales statistic"
      description="Revenue by category through the trading day"
      aside={<DeltaBadge percent={stats?.revenueDelta} decimals={1} />}
      className="lg:col-span-2"
    >
      {loading ? (
        <Skeleton className="h-75" />
      ) : (
        <LineChart
          series={stats?.series ?? []}
          labels={labels}
          emptyText={stats?.ordersToday ? `No takings from ${labels[0]} on.` : undefined}
        />
      )}
    </SettingsCard>
  );
}

/**
 * Without a report the gauge stands at 100. The message about reorder levels needs a loaded report
 * as well as an empty list, or it would claim full stock before anything is known. When neither
 * rows nor message appear, the `empty:hidden` class removes the box along with its border.
 */
export function ServiceScore({ stats, loading }: Figures) {
  // The first three entries only. Inside the loop below, the same name means one product's reorder
  // level, a number, and hides this list.
  const lowStock = stats?.lowStock.slice(0, 3) ?? [];
  return (
    <SettingsCard icon="star" title="Service score">
      <div className="my-auto">
        <RadialGauge
          value={stats?.score ?? 100}
          sublabel={`${num(stats?.complaints)} of ${num(stats?.ordersToday)} refunded`}
        />
      </div>
      <div className="flex flex-col gap-2.5 border-t border-line pt-4 empty:hidden">
        {lowStock.map(({ id, name, stockQty, lowStock }) => (
          <TitleCell
            key={id}
            title={name}
            detail={`${num(stockQty)} left · reorder at ${num(lowStock)}`}
            lead={
              <span className="grid size-8 place-items-center rounded-full bg-warn-soft text-warn">
                <Icon name="warning" size={15} />
              </span>
            }
          />
        ))}
        {stats && lowStock.length === 0 && !loading && (
          <p className="text-center text-muted">Every line is above its reorder level.</p>
        )}
      </div>
    </SettingsCard>
  );
}

/**
 * The radar takes the first seven items and the bars the first four, both in the report's order,
 * so the report decides which items lead. Names serve as the bars' keys and must differ.
 */
export function ItemsPerformance({ stats, loading }: Figures) {
  const items = (stats?.topItems ?? []).map(({ name, revenue }) => ({
    label: name,
    value: revenue,
  }));
  // The longest bar's value, taken over all the items, not just the four with bars: 40, 250 and 90
  // give 250. The 1 keeps the scale above zero when there are no items, where `Math.max` would
  // otherwise give -Infinity, or when none has revenue.
  const max = Math.max(1, ...items.map(({ value }) => value));
  return (
    <SettingsCard icon="coffee" title="Items performance">
      {loading ? (
        <Skeleton className="min-h-60 flex-1" />
      ) : items.length === 0 ? (
        <EmptyState
          icon="coffee"
          title="No sales yet"
          detail="Ring up a few items to see what is moving."
        />
      ) : (
        <>
          <div className="my-auto *:w-full *:max-w-85">
            <RadarChart axes={items.slice(0, 7)} />
          </div>
          <BarList>
            {items.slice(0, 4).map((item) => (
              <BarRow key={item.label} {...item} max={max} />
            ))}
          </BarList>
        </>
      )}
    </SettingsCard>
  );
}
