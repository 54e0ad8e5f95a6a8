// Sales, profit and stock by dealer for a period.
import { r2 } from '@shared/money';
import { sumOf } from '@shared/numbers';
import type { DealerRow } from '@shared/routes/dealers';
import { plural } from '@shared/words';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { api } from '../../lib/api';
import { money, num } from '../../lib/format';
import { useLoad } from '../../state';
import {
  Button,
  type Column,
  cx,
  DataTable,
  EmptyState,
  Loaded,
  LoadingNote,
  Page,
  Segmented,
  Stat,
  StatGrid,
  TitleCell,
} from '../../ui';
import { DealerProducts } from './DealerProducts';
import { PERIODS, range } from './periods';

/**
 * Rounded because subtracting decimals can leave a tiny remainder. Sales of 120.50 at a cost of
 * 80.25 give 40.25. The profit column and the totals both use it, so they agree on what profit is.
 */
const profitOf = ({ sales, cost }: DealerRow): number => r2(sales - cost);

const COLUMNS: Column<DealerRow>[] = [
  {
    header: 'Dealer',
    // One row may have the empty string as its dealer: it gathers the products with none set, and
    // the italic text stands in for the name.
    cell: ({ dealer, bills }) => (
      <TitleCell
        title={dealer || <span className="font-normal text-muted italic">No dealer set</span>}
        detail={bills > 0 ? `${plural(bills, 'bill')} in this period` : 'No sales in this period'}
      />
    ),
  },
  { header: 'Products', numeric: true, hideBelow: 'md', cell: ({ products }) => num(products) },
  {
    header: 'In stock',
    numeric: true,
    hideBelow: 'sm',
    // The small second line is the value of that stock, not its price per item.
    cell: ({ stockQty, stockValue }) => (
      <>
        {num(stockQty)}
        <p className="text-xs text-muted">{money(stockValue)}</p>
      </>
    ),
  },
  { header: 'Sold', numeric: true, hideBelow: 'sm', cell: ({ soldQty }) => num(soldQty) },
  { header: 'Sales', numeric: true, cell: ({ sales }) => money(sales), className: 'font-semibold' },
  {
    header: 'Profit',
    numeric: true,
    // Only a real loss turns red; a profit of exactly 0 keeps the normal colour.
    cell: (row) => (
      <span className={cx('font-semibold', profitOf(row) < 0 ? 'text-danger' : 'text-brand-ink')}>
        {money(profitOf(row))}
      </span>
    ),
  },
];

/**
 * Loads one row per dealer for the chosen period and opens a dealer's products beneath its row.
 * The page counts as empty when no row has a dealer name, even if the row without a dealer is
 * there. Clicking the open row closes it, and clicking another moves the expansion, so at most one
 * dealer is open.
 */
export function DealerPage() {
  const navigate = useNavigate();
  // Must be one of the values in PERIODS, or the control would start with nothing selected.
  const [days, setDays] = useState(30);
  /** The empty string is the row of the products without a dealer. */
  const [openDealer, setOpenDealer] = useState<string | null>(null);
  // `range` is called inside the loader, so each load takes the current time as the end of the
  // period. Called outside, it would be worked out again on every render, to no use. Its pair of
  // start and end is spread into two arguments.
  const report = useLoad(() => api.dealers.report(...range(days)), [days], { live: true });

  return (
    <Page
      title="Dealers"
      subtitle="The dealers you buy from, and how much of their products you sold."
      actions={
        <Segmented
          aria-label="Period"
          options={PERIODS}
          value={days}
          onChange={(next) => {
            setDays(next);
            // Closes the open row along with the change of period, so the new report starts folded
            // and no product request goes out for a dealer nobody has picked in it.
            setOpenDealer(null);
          }}
        />
      }
    >
      <Loaded
        load={report}
        placeholder={<LoadingNote>Loading dealers…</LoadingNote>}
        isEmpty={({ dealers }) => !dealers.some(({ dealer }) => dealer)}
        empty={
          <EmptyState
            icon="truck"
            title="No dealers yet"
            detail="Open a product in Stock and type who you buy it from in Dealer. Each dealer then shows here with what sold."
            action={
              <Button variant="primary" icon="box" onClick={() => navigate('/inventory')}>
                Open Stock
              </Button>
            }
          />
        }
      >
        {({ dealers }) => (
          <>
            <DealerTotals rows={dealers} />
            <DataTable
              label="Dealers"
              columns={COLUMNS}
              rows={dealers}
              rowKey={({ dealer }) => dealer}
              onRowClick={({ dealer }) => setOpenDealer(dealer === openDealer ? null : dealer)}
              expansion={({ dealer }) =>
                dealer === openDealer && <DealerProducts dealer={dealer} days={days} />
              }
            />
            <p className="max-w-4xl text-xs leading-relaxed text-muted">
              Sold counts paid and pay-later bills from every branch; refunded and voided bills are
              left out. Profit uses each product's cost as set today. In stock is this branch's,
              valued at cost. Set or change a product's dealer in Stock.
            </p>
          </>
        )}
      </Loaded>
    </Page>
  );
}

/**
 * The first figure counts only rows with a dealer name, while the sums include the row without
 * one. With three named dealers and that extra row it shows 3, yet the sales are those of all four
 * rows.
 */
function DealerTotals({ rows }: { rows: readonly DealerRow[] }) {
  // Each row's profit is already rounded, but adding decimals can bring back a remainder, as 0.1 +
  // 0.2 does, so the sum is rounded once more. The colour is chosen from this rounded figure, the
  // same one that is shown.
  const profit = r2(sumOf(rows, profitOf));
  return (
    <StatGrid>
      <Stat label="Dealers" value={num(rows.filter(({ dealer }) => dealer).length)} />
      <Stat label="Items sold" value={num(sumOf(rows, ({ soldQty }) => soldQty))} />
      <Stat label="Sales" value={money(sumOf(rows, ({ sales }) => sales))} />
      <Stat label="Profit" value={money(profit)} tone={profit < 0 ? 'danger' : 'brand'} />
      <Stat label="Stock value" value={money(sumOf(rows, ({ stockValue }) => stockValue))} />
    </StatGrid>
  );
}
