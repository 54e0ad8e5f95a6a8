// Who owes the shop what, earliest due first.
import { balanceOf } from '@shared/orders';
import type { Order } from '@shared/routes/orders';
import { plural } from '@shared/words';
import { useEffect, useState } from 'react';
import { api } from '../../lib/api';
import { date, money, num, relative } from '../../lib/format';
import { emitCreditChanged, toast, useAction, useLoad, useOpened } from '../../state';
import {
  Avatar,
  Badge,
  Button,
  type Column,
  DataTable,
  EmptyState,
  IconButton,
  Loaded,
  Page,
  SearchField,
  SkeletonRows,
  Stat,
  StatGrid,
  TitleCell,
  useScan,
} from '../../ui';
import { CollectModal } from './CollectModal';
import { paymentsOf } from './PaidSoFar';

/**
 * Shows the open pay-later bills that match the search, with their totals, and starts collecting
 * on one. A row's Collect button fetches the bill again and passes that copy to CollectModal only
 * if its status is still credit. The list reloads on the credit:changed window event, and
 * emitCreditChanged is called after a collection or when a bill turns out to be settled. A bill
 * without a due date never counts as late.
 */
const isLate = ({ creditDueAt }: Order): boolean =>
  creditDueAt !== null && creditDueAt < Date.now();

/**
 * These columns need nothing from the component, so they are built once. The buttons column
 * depends on openBill and is appended at render.
 */
const COLUMNS: Column<Order>[] = [
  { header: 'Customer', className: 'w-full', cell: (bill) => <Customer bill={bill} /> },
  { header: 'Bill', numeric: true, hideBelow: 'md', cell: ({ total }) => money(total) },
  {
    header: 'Paid',
    numeric: true,
    hideBelow: 'md',
    cell: ({ paid }) => money(paid),
    className: 'text-brand-ink',
  },
  {
    header: 'Owes',
    numeric: true,
    cell: (bill) => money(balanceOf(bill)),
    className: 'text-lg font-bold text-warn',
  },
];

export function PendingPayments() {
  const [search, setSearch] = useState('');
  // A scan replaces the search text just as typing does, so both take the same path to the list.
  useScan(setSearch);
  // Blank text is sent as undefined, so a search of spaces asks for the unfiltered list. Typing
  // waits 200 ms before loading, while clearing the field loads without delay.
  const bills = useLoad(() => api.orders.credit(search.trim() || undefined), [search], {
    debounceMs: search ? 200 : 0,
    live: true,
  });
  // The defaults keep the figures at zero until the first load arrives; the subtitle tells that
  // state apart by testing bills.data itself.
  const { count = 0, outstanding = 0, items = [] } = bills.data ?? {};
  // Counted from the loaded rows against the clock at render, unlike count and outstanding, which
  // come ready-made in the response.
  const lateCount = items.filter(isLate).length;
  // Also raised when a card payment is recorded after its dialog has gone.
  useEffect(() => {
    // Adding and removing must use the same function, so the effect runs again whenever reload
    // changes identity.
    window.addEventListener('credit:changed', bills.reload);
    return () => window.removeEventListener('credit:changed', bills.reload);
  }, [bills.reload]);

  const [collecting, collect, closeCollect] = useOpened<Order>();
  // Another till may have collected since the list was loaded.
  const openBill = useAction(({ id }: Order) => api.orders.get(id), {
    opens: true,
    // The modal gets the fetched bill and not the row, so its balance is the current one. For any
    // status but credit no modal opens, and the event is emitted so that the outdated row can go.
    onDone(bill) {
      if (bill?.status === 'credit') return collect(bill);
      toast.info('This receipt is already fully paid.');
      emitCreditChanged();
    },
  });

  const buttons: Column<Order> = {
    header: 'Actions',
    hideHeader: true,
    // The row serves only for its id here; its figures may be out of date by the time the button
    // is pressed.
    cell: (bill) => <RowButtons bill={bill} onCollect={() => openBill.run(bill)} />,
  };

  return (
    <Page
      eyebrow="Money still owed"
      title="Pay later"
      subtitle={
        bills.data ? `${plural(count, 'bill')} open · ${money(outstanding)} to collect` : 'Loading…'
      }
      actions={
        <Button icon="refresh" loading={bills.loading} onClick={bills.reload}>
          Refresh
        </Button>
      }
      className="pt-1 low:gap-3"
    >
      <StatGrid className="low:*:py-2.5">
        <Stat icon="cash" label="To collect" value={money(outstanding)} tone="warn" />
        <Stat icon="receipt" label="Open bills" value={num(count)} />
        <Stat
          icon="clock"
          label="Past their date"
          value={num(lateCount)}
          tone={lateCount > 0 ? 'danger' : 'plain'}
        />
      </StatGrid>
      <SearchField
        placeholder="Search by customer name, phone or bill number…"
        data-scan="refuse"
        value={search}
        onChange={setSearch}
      />
      <Loaded
        load={bills}
        placeholder={<SkeletonRows count={6} />}
        empty={
          <EmptyState
            icon="clock"
            title={search ? `Nobody matches “${search}”` : 'Nobody owes the shop anything'}
            detail="When a known customer takes goods and pays later, choose Pay later on the payment screen. Their bill waits here until it is paid."
          />
        }
      >
        {() => (
          <DataTable
            fill
            label="Pay-later bills"
            columns={[...COLUMNS, buttons]}
            rows={items}
            rowKey={({ id }) => id}
          />
        )}
      </Loaded>
      <CollectModal
        bill={collecting}
        onClose={closeCollect}
        onDone={() => {
          // This runs after a part payment as well. The bill then stays in the list, and the
          // reload brings its lower balance.
          closeCollect();
          emitCreditChanged();
        }}
      />
    </Page>
  );
}

function Customer({ bill }: { bill: Order }) {
  const { customerName, creditPhone, creditDueAt, orderNo } = bill;
  // Bills without a credit time fall back to when they were created.
  const given = relative(bill.creditedAt ?? bill.createdAt);
  return (
    <TitleCell
      lead={<Avatar name={customerName || '?'} />}
      title={
        <span className="flex flex-wrap items-center gap-x-2 gap-y-0.5">
          <span className="truncate">{customerName}</span>
          {creditPhone && <span className="text-xs font-normal text-muted">{creditPhone}</span>}
          {creditDueAt !== null && (
            <Badge icon="calendar" tone={isLate(bill) ? 'danger' : 'info'}>
              {isLate(bill) ? 'Was due' : 'Due'} {date(creditDueAt)}
            </Badge>
          )}
        </span>
      }
      detail={`Bill ${orderNo} · given ${given} · ${plural(paymentsOf(bill).length, 'payment')} so far`}
    />
  );
}

/**
 * Each row has its own print action, so only the button that was pressed shows as loading.
 */
function RowButtons({ bill, onCollect }: { bill: Order; onCollect: () => void }) {
  const print = useAction(() => api.print.receipt(bill.id), {
    // A printer problem arrives as a result with ok false, not as a thrown error, so both outcomes
    // are handled here.
    onDone: (result) =>
      result.ok
        ? toast.success('Bill sent to the printer.')
        : toast.error('The printer did not respond.', result.error),
  });
  return (
    <div className="flex justify-end gap-2">
      <IconButton
        icon="print"
        label="Print the bill with the balance"
        loading={print.busy}
        onClick={print.run}
      />
      <Button variant="primary" icon="cash" onClick={onCollect}>
        Collect
      </Button>
    </div>
  );
}
