// Every saved order, newest first, with a search, a date range and a status filter.

import { dayEnd, dayStart } from '@shared/days';
import type { Order, OrderListQuery, OrderStatus } from '@shared/routes/orders';
import { plural } from '@shared/words';
import { useEffect, useState } from 'react';
import { api } from '../../lib/api';
import { useAction, useLoad, useOpened } from '../../state';
import {
  Button,
  DataTable,
  DateRange,
  EmptyState,
  Loaded,
  Page,
  SearchField,
  Segmented,
  useScan,
} from '../../ui';
import { COLUMNS } from './columns';
import { OrderDetail } from './OrderDetail';
import { requireOrder } from './order-actions';
import { type Refundable, RefundModal } from './RefundModal';

const PAGE = 25;

/**
 * 'all' and 'waiting' are not order statuses, so toQuery never passes them on as `status`: the
 * first lifts the restriction and the second becomes a flag of its own.
 */
type StatusFilter = OrderStatus | 'all' | 'waiting';

const STATUS_FILTERS: { value: StatusFilter; label: string }[] = [
  { value: 'all', label: 'All' },
  { value: 'paid', label: 'Paid' },
  { value: 'credit', label: 'Pay later' },
  { value: 'waiting', label: 'Waiting' },
  { value: 'held', label: 'Parked' },
  { value: 'refunded', label: 'Refunded' },
  { value: 'void', label: 'Void' },
];

/**
 * The starting state, and the base that a scan returns to, so that a leftover date or status can't
 * hide the scanned receipt. Pages count from 0, and an empty string means no limit.
 */
const NO_FILTERS = { status: 'all' as StatusFilter, search: '', from: '', to: '', page: 0 };
type Filters = typeof NO_FILTERS;

/**
 * Fields that don't restrict the list become undefined, including a search of nothing but spaces
 * and `waiting`, which is true or undefined but never false. Page 2 gives an offset of 50, which
 * skips the first 50 receipts.
 */
const toQuery = ({ status, search, from, to, page }: Filters): OrderListQuery => ({
  status: status === 'all' || status === 'waiting' ? undefined : status,
  waiting: status === 'waiting' || undefined,
  search: search.trim() || undefined,
  from: from ? dayStart(from) : undefined,
  to: to ? dayEnd(to) : undefined,
  limit: PAGE,
  offset: page * PAGE,
});

/**
 * The search wins over the dates: with both set, the title quotes the search.
 */
function emptyTitle({ search, from, to }: Filters): string {
  if (search) return `No receipts match “${search}”`;
  return from || to ? 'No receipts in these dates' : 'No receipts yet';
}

/** A receipt, in the drawer or in the refund form. */
interface Shown {
  detail?: Order;
  refund?: Refundable;
}

/**
 * Loads the order and, for a refund, its returns in parallel. Which of the two fields comes back
 * filled decides which dialog opens. If either request fails, the whole read fails, so the refund
 * form never opens without the returns.
 */
async function readReceipt(id: string, isForRefund = false): Promise<Shown> {
  const [order, returns] = await Promise.all([
    requireOrder(id),
    isForRefund ? api.returns.ofReceipt(id) : null,
  ]);
  return returns ? { refund: { order, returns } } : { detail: order };
}

export function OrdersPage() {
  const [filters, setFilters] = useState(NO_FILTERS);
  const { status, search, from, to, page } = filters;
  // `page: 0` stands before the changes, so a new search, date or status starts at the first page,
  // while a change that names a page itself overrides it.
  const filter = (changes: Partial<Filters>) =>
    setFilters((current) => ({ ...current, page: 0, ...changes }));
  // A printed bill carries its number as a barcode.
  useScan((code) => setFilters({ ...NO_FILTERS, search: code }));

  const hasOnline = useLoad(api.orders.hasOnline, []).data;
  // The debounce applies whenever there is search text, also when only the page changes.
  const orders = useLoad(() => api.orders.list(toQuery(filters)), [filters], {
    debounceMs: search ? 220 : 0,
  });
  const total = orders.data?.total ?? 0;

  // A void or a refund can take the only order off the last page.
  const lastPage = Math.max(0, Math.ceil(total / PAGE) - 1);
  // Before any data has arrived the total counts as 0, so the page is judged only against a
  // current load. If the total falls from 26 to 25, lastPage drops from 1 to 0 and page 1 is past
  // the end.
  const isPastTheEnd = orders.isCurrent && page > lastPage;
  useEffect(() => {
    if (isPastTheEnd) setFilters((current) => ({ ...current, page: lastPage }));
  }, [isPastTheEnd, lastPage]);

  // readReceipt fills one of the two fields, so opening the refund form from the drawer replaces
  // the receipt there, and one `close` serves both.
  const [shown, show, close] = useOpened<Shown>();
  // One action for both dialogs: a refund that is slow to open must not come up over the next receipt.
  const { run: open } = useAction(readReceipt, { opens: true, onDone: show });

  return (
    <Page
      eyebrow="Transaction history"
      title="Receipts"
      subtitle={
        orders.data
          ? `${plural(total, 'receipt')} ${from || to ? 'in these dates' : 'on this terminal'}`
          : null
      }
      actions={
        <Button icon="refresh" loading={orders.loading} onClick={orders.reload}>
          Refresh
        </Button>
      }
      toolbar={
        <>
          <SearchField
            placeholder="Search by receipt number, customer or staff name…"
            data-scan="refuse"
            className="min-w-[min(25rem,100%)]"
            value={search}
            onChange={(search) => filter({ search })}
          />
          <DateRange from={from} to={to} onChange={(from, to) => filter({ from, to })} />
          {(from || to) && (
            <Button size="sm" icon="x" onClick={() => filter({ from: '', to: '' })}>
              Any date
            </Button>
          )}
          <Segmented
            aria-label="Status"
            options={STATUS_FILTERS.filter(({ value }) => hasOnline || value !== 'waiting')}
            value={status}
            onChange={(status) => filter({ status })}
          />
        </>
      }
    >
      <Loaded
        load={orders}
        isEmpty={({ total }) => total === 0}
        empty={
          <EmptyState
            icon="receipt"
            title={emptyTitle(filters)}
            detail="Completed sales appear here with everything you need to reprint or refund them."
          />
        }
      >
        {({ items }) => (
          <DataTable
            fill
            label="Receipts"
            columns={COLUMNS}
            rows={items}
            rowKey={({ id }) => id}
            onRowClick={({ id }) => open(id)}
            paging={{ page, pageSize: PAGE, total, onChange: (page) => filter({ page }) }}
          />
        )}
      </Loaded>
      <OrderDetail
        order={shown?.detail ?? null}
        onClose={close}
        onRefund={({ id }) => open(id, true)}
        onChanged={orders.reload}
      />
      <RefundModal receipt={shown?.refund ?? null} onClose={close} onDone={orders.reload} />
    </Page>
  );
}
