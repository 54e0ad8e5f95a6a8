// The dashboard's card of returned items and what they cost the shop.

import type { ProductReturn, ReturnGroup, ReturnsReport } from '@shared/routes/returns';
import { plural } from '@shared/words';
import { api } from '../../lib/api';
import { dateTime, joinFacts, money, num } from '../../lib/format';
import { useLoad } from '../../state';
import {
  Badge,
  DateRange,
  Meter,
  SettingsCard,
  Skeleton,
  Stat,
  StatGrid,
  Subsection,
} from '../../ui';
import { AmountLine } from './AmountLine';
import { useMonthSoFar } from './use-month-so-far';

export function DashboardReturns() {
  const { days, period, isComplete } = useMonthSoFar();
  const { data, error, loading } = useLoad(
    () => api.returns.list(period.from, period.to),
    [period],
    { enabled: isComplete },
  );
  if (error) return null;
  return (
    <SettingsCard
      icon="refresh"
      title="Returned items"
      description="What customers brought back, from which dealer, why, and what the shop lost"
      aside={<DateRange {...days} />}
    >
      {loading || !data ? (
        <Skeleton className="h-5" />
      ) : data.count === 0 ? (
        <p className="text-muted">
          No items were returned in these dates. Record returns in Stock › Returned items.
        </p>
      ) : (
        <Returns report={data} />
      )}
    </SettingsCard>
  );
}

function Returns({ report }: { report: ReturnsReport }) {
  return (
    <>
      <StatGrid>
        <Stat inset label="Returns" value={num(report.count)} />
        <Stat inset label="Items returned" value={num(report.qty)} />
        <Stat inset label="Refunded to customers" value={money(report.refund)} />
        <Stat inset label="Loss to the shop" value={money(report.loss)} tone="danger" />
      </StatGrid>
      <div className="grid grid-cols-1 gap-x-8 gap-y-5 lg:grid-cols-3">
        <Losses
          title="By dealer"
          groups={report.byDealer}
          unnamed="No dealer"
          total={report.loss}
        />
        <Losses title="By reason" groups={report.byReason} unnamed="—" total={report.loss} />
        <Subsection title="Latest returns">
          {report.rows.slice(0, 5).map((row) => (
            <LatestReturn key={row.id} row={row} />
          ))}
        </Subsection>
      </div>
    </>
  );
}

function Losses(props: { title: string; groups: ReturnGroup[]; unnamed: string; total: number }) {
  const { title, groups, unnamed, total } = props;
  return (
    <Subsection title={title}>
      {groups.slice(0, 6).map(({ name, count, qty, loss }) => (
        <AmountLine key={name} name={name || unnamed} amount={loss}>
          <Meter
            tone="danger"
            className="*:last:min-w-30"
            fraction={total > 0 ? Math.max(0.04, loss / total) : 0}
            label={`${plural(count, 'return')} · ${plural(qty, 'item')}`}
          />
        </AmountLine>
      ))}
    </Subsection>
  );
}

function LatestReturn({ row }: { row: ProductReturn }) {
  return (
    <AmountLine
      name={row.productName}
      amount={row.loss}
      amountClassName={row.loss > 0 ? 'text-danger' : 'text-muted'}
    >
      <p className="text-xs text-muted">
        {joinFacts(`${num(row.qty)} ${row.unit}`, row.reason, row.dealer, dateTime(row.createdAt))}
      </p>
      {row.restocked && <Badge>Back in stock</Badge>}
    </AmountLine>
  );
}
