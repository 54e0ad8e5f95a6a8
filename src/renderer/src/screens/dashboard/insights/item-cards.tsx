// The insight cards about what sells.

import type { InsightsReport, SoldLine } from '@shared/routes/insights';
import { plural } from '@shared/words';
import { formatDay, money, num } from '../../../lib/format';
import { Badge, type Column, DataTable, Meter, SettingsCard } from '../../../ui';
import { AmountLine } from '../AmountLine';
import { Rank } from './Rank';

/**
 * The date is formatted here, while the time is printed just as the row holds it. Quantity and
 * sales belong to the single sold line, not to the whole bill.
 */
const ACTIVITY_COLUMNS: Column<SoldLine>[] = [
  { header: 'Date', cell: ({ date }) => formatDay(date) },
  { header: 'Time', cell: ({ time }) => time },
  { header: 'Product', grow: true, className: 'font-semibold', cell: ({ product }) => product },
  { header: 'Category', cell: ({ category }) => category },
  { header: 'Customer type', cell: ({ customerType }) => customerType },
  { header: 'Age group', className: 'text-muted', cell: ({ ageGroup }) => ageGroup },
  { header: 'Qty', numeric: true, cell: ({ quantity }) => num(quantity) },
  { header: 'Item sales', numeric: true, cell: ({ sales }) => money(sales) },
];

/**
 * Rows are keyed by position because the same product can be sold twice at the same time, and no
 * column tells such lines apart. Nothing is cut here: the 100 in the description is plain text and
 * must be kept in step with what the report delivers. The height limit keeps a long list from
 * pushing the other cards far down.
 */
export function Activity({ report }: { report: InsightsReport }) {
  return (
    <SettingsCard
      icon="clock"
      title="Product sales by date and time"
      description="Latest 100 sold product lines in this period, using the shop's time zone"
    >
      <p className="text-xs text-muted">
        Customer age groups are not available yet. Your future membership integration can provide
        customer-reported demographics; preferences here reflect purchases, not inferred personal
        traits.
      </p>
      <DataTable
        label="Product sales by date and time"
        columns={ACTIVITY_COLUMNS}
        rows={report.activity}
        rowKey={(_, index) => index}
        className="max-h-82"
      />
    </SettingsCard>
  );
}

/**
 * The rank is the row's position, so the first row is highlighted whatever its figures are. The
 * rows must therefore arrive already in order of quantity sold.
 */
const PRODUCT_COLUMNS: Column<InsightsReport['products'][number]>[] = [
  { header: '#', className: 'pr-0', cell: (_, index) => <Rank index={index} /> },
  {
    header: 'Product',
    grow: true,
    className: 'font-semibold',
    // The title attribute gives the full name on hover when the column is too narrow for it.
    cell: ({ name }) => <span title={name}>{name}</span>,
  },
  {
    header: 'Category',
    hideBelow: 'sm',
    // The width limit sits on the inner span, so a long category is cut with an ellipsis inside
    // the badge while the badge's title still holds all of it.
    cell: ({ category }) => (
      <Badge tone="muted" title={category}>
        <span className="max-w-24 truncate">{category}</span>
      </Badge>
    ),
  },
  { header: 'Sold', numeric: true, cell: ({ qty }) => num(qty) },
  { header: 'Sales', numeric: true, cell: ({ revenue }) => money(revenue) },
  {
    header: 'Share',
    hideBelow: 'sm',
    // The share arrives as a percentage: 25 becomes a fraction of 0.25 for the bar and "25%" for
    // its label.
    cell: ({ share }) => <Meter fraction={share / 100} label={`${share}%`} className="w-26" />,
  },
];

/**
 * The product name is the row key, so the report must list each name once.
 */
export function BestSellers({ report }: { report: InsightsReport }) {
  return (
    <SettingsCard
      icon="star"
      title="Best-selling products"
      description="By quantity sold, with their category"
    >
      <DataTable
        label="Best-selling products"
        columns={PRODUCT_COLUMNS}
        rows={report.products}
        rowKey={({ name }) => name}
      />
    </SettingsCard>
  );
}

/**
 * Takes the first eight categories in the order received, without sorting them. With ten
 * categories the last two are left out, and the shares on show then need not add up to 100%. A
 * category without a top product loses that whole line, its quantity included.
 */
export function Categories({ report }: { report: InsightsReport }) {
  return (
    <SettingsCard
      icon="grid"
      title="Sales by category"
      description="Share of item sales, and each category's favourite"
    >
      {report.categories.slice(0, 8).map(({ name, revenue, share, topProduct, qty }) => (
        <AmountLine key={name} name={name} amount={revenue}>
          <Meter fraction={share / 100} label={`${share}%`} className="-my-0.5" />
          {topProduct && (
            <p className="truncate text-xs text-muted">
              Top: {topProduct} · {plural(qty, 'item')} sold
            </p>
          )}
        </AmountLine>
      ))}
    </SettingsCard>
  );
}
