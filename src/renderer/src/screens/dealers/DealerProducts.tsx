// The products of one dealer, shown under the dealer's row.
import type { DealerProductRow } from '@shared/routes/dealers';
import { api } from '../../lib/api';
import { money, num } from '../../lib/format';
import { useLoad } from '../../state';
import { Badge, type Column, DataTable, Loaded, LoadingNote } from '../../ui';
import { range } from './periods';

const COLUMNS: Column<DealerProductRow>[] = [
  { header: 'Product', cell: ({ name }) => name, className: 'font-medium' },
  {
    header: 'In stock',
    numeric: true,
    // The unit follows the number as it is stored, with no plural form.
    cell: ({ stockQty, unit }) => `${num(stockQty)} ${unit} left`,
    className: 'text-muted',
  },
  {
    header: 'Sold',
    numeric: true,
    // Only exactly 0 becomes a dash, so the products that did sell stand out by their badge.
    cell: ({ soldQty }) => (soldQty === 0 ? '—' : <Badge>{num(soldQty)} sold</Badge>),
  },
  { header: 'Sales', numeric: true, cell: ({ sales }) => money(sales), className: 'font-semibold' },
];

/**
 * Mounted only while its dealer's row is open, so the request is made on opening and not for every
 * dealer up front. An empty dealer is a valid value and asks for the products without one; only
 * the table's label changes for it.
 */
export function DealerProducts({ dealer, days }: { dealer: string; days: number }) {
  // Uses the same `range` as the dealer table, so both start on the same day. Dealer and days are
  // both dependencies, so a change of either loads again.
  const products = useLoad(() => api.dealers.products(dealer, ...range(days)), [dealer, days]);
  return (
    <Loaded
      load={products}
      placeholder={<LoadingNote>Loading products…</LoadingNote>}
      empty={<p className="p-2 text-muted">No products.</p>}
    >
      {(rows) => (
        <DataTable
          label={dealer ? `Products of ${dealer}` : 'Products without a dealer'}
          columns={COLUMNS}
          rows={rows}
          rowKey={({ id }) => id}
          className="isolate max-h-80 shadow-none [&_td]:h-11"
        />
      )}
    </Loaded>
  );
}
