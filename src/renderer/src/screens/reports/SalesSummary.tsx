// The Z report on screen: the period's figures and the cash to count the drawer against.
import { BALANCE_TOLERANCE } from '@shared/money';
import type { GstReport } from '@shared/routes/gst';
import { SERIES_COLORS, type ZReport } from '@shared/routes/reports';
import { halvesText } from '../../features/reports';
import { joinFacts, money, num } from '../../lib/format';
import { CardGrid, EmptyState, SettingsCard, Skeleton, Stat } from '../../ui';
import { BarList, BarRow, LineChart } from '../../ui/charts';
import { DRAWER_NOTE } from './figures';

/**
 * Shared with SummaryPlaceholder, so that the tiles do not move when the figures replace the
 * skeletons.
 */
const TILES = 'grid grid-cols-2 gap-3 lg:grid-cols-4';

interface SalesSummaryProps {
  z: ZReport;
  /**
   * When null, the tax tile still shows z.tax but has no note on halves, refunds or what is due.
   */
  gst: GstReport | null;
  /**
   * Undefined makes the tile read "Tax collected". An empty string would not, as the default
   * covers undefined alone.
   */
  taxLabel: string | undefined;
  /** Completes "No sales recorded …". */
  when: string;
}

/** The tile's own figure is before refunds. */
const taxStatus = (gst: GstReport): string =>
  joinFacts(
    `${halvesText(gst)}${gst.refundedTax > 0 ? ' after refunds' : ''}`,
    gst.due.total > BALANCE_TOLERANCE ? `${money(gst.due.total)} to pay` : 'paid',
  );

/**
 * Draws what it is given and loads nothing. The tax tile joins two sources: its figure comes from
 * z and its note from gst. That note says "paid" once the amount due is within BALANCE_TOLERANCE,
 * so a rounding remainder does not show as a debt.
 */
export function SalesSummary(props: SalesSummaryProps) {
  const { z, gst, taxLabel = 'Tax collected', when } = props;
  // A day can have payments without sales, such as a collected debt.
  if (z.orderCount === 0 && z.byMethod.length === 0) {
    // Both tests must hold to get here. With no receipts but one tender in byMethod, the full
    // summary is drawn, since that money still has to be counted in the drawer.
    return (
      <EmptyState
        icon="chart"
        title={`No sales recorded ${when}`}
        detail="Take a payment and the numbers will appear here."
      />
    );
  }
  // The hour labels and the points of the line come from the same array, so they match by
  // position. The number after each name in the bar lists differs in meaning: orders for staff,
  // quantity sold for categories. The tiles for discounts and voids take a warning colour as soon
  // as their figure is above zero.
  return (
    <>
      <div className={TILES}>
        <Stat label="Gross sales" value={money(z.grossSales)} tone="brand" size="lg" />
        <Stat
          label="Net sales"
          value={money(z.netSales)}
          sub={`after ${money(z.refunds)} refunded`}
        />
        <Stat label={taxLabel} value={money(z.tax)} sub={gst && taxStatus(gst)} />
        <Stat label="Gratuities" value={money(z.tips)} sub="paid out to staff" />
        <Stat label="Receipts" value={num(z.orderCount)} />
        <Stat label="Average ticket" value={money(z.avgTicket)} />
        <Stat
          label="Discounts given"
          value={money(z.discounts)}
          tone={z.discounts > 0 ? 'warn' : 'plain'}
        />
        <Stat label="Voided tickets" value={num(z.voids)} tone={z.voids > 0 ? 'danger' : 'plain'} />
      </div>
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-[minmax(0,3fr)_minmax(0,2fr)]">
        <SettingsCard icon="chart" title="Trade through the day">
          <div className="my-auto">
            {z.byHour.length === 0 ? (
              <p className="text-muted">No hourly data in this range.</p>
            ) : (
              <LineChart
                height={220}
                showLegend={false}
                labels={z.byHour.map(({ hour }) => hour)}
                series={[
                  {
                    name: 'Sales',
                    color: SERIES_COLORS[0],
                    points: z.byHour.map(({ amount }) => amount),
                  },
                ]}
              />
            )}
          </div>
        </SettingsCard>
        <SettingsCard icon="cash" title="Drawer reconciliation">
          <Stat
            inset
            size="lg"
            tone="brand"
            label="Expected cash"
            value={money(z.cashExpected)}
            sub={DRAWER_NOTE}
          />
          <Bars
            rows={z.byMethod.map(({ method, count, amount }) => [method, method, count, amount])}
          />
          <p className="text-xs text-muted">
            Count the drawer against the expected figure and note any variance on the printed
            report. The PDF includes a signature line.
          </p>
        </SettingsCard>
      </div>
      <CardGrid>
        <SettingsCard icon="users" title="By staff member">
          <Bars
            rows={z.byUser.map(({ userId, name, orders, amount }) => [
              userId,
              name,
              orders,
              amount,
            ])}
            empty="No sales attributed yet."
          />
        </SettingsCard>
        <SettingsCard icon="grid" title="By category">
          <Bars
            rows={z.byCategory.map(({ category, qty, amount }) => [
              category,
              category,
              qty,
              amount,
            ])}
            empty="No items sold yet."
          />
        </SettingsCard>
      </CardGrid>
    </>
  );
}

/**
 * The key is apart from the name because two staff members may share a name; their rows use the
 * user id. Methods and categories are their own key.
 */
type Bar = [key: string, name: string, count: number, amount: number];

function Bars({ rows, empty }: { rows: Bar[]; empty?: string }) {
  // The drawer card passes no text for an empty list, so there nothing is drawn in place of the
  // bars.
  if (rows.length === 0) return empty && <p className="text-muted">{empty}</p>;
  // One scale for the whole list, so that bars can be compared. An amount may be negative, so its
  // size is what counts: 400, -900 and 250 give 900. The floor of 1 keeps the scale above zero
  // when the list holds nothing but zeros.
  const max = Math.max(1, ...rows.map(([, , , amount]) => Math.abs(amount)));
  return (
    <BarList>
      {rows.map(([key, name, count, amount]) => (
        <BarRow key={key} label={`${name} · ${num(count)}`} value={amount} max={max} />
      ))}
    </BarList>
  );
}

/**
 * Eight skeletons for the eight tiles of SalesSummary: two rows of four on a wide window, four
 * rows of two on a narrow one. Change the number when a tile is added or removed.
 */
export function SummaryPlaceholder() {
  return (
    <div className={TILES}>
      {[...Array(8).keys()].map((tile) => (
        <Skeleton key={tile} className="h-24" />
      ))}
    </div>
  );
}
