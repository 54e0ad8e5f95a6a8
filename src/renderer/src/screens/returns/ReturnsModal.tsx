// Lists returned goods by period, and records a return.

import { dayEnd, dayStart, isoDay, todayIso } from '@shared/days';
import type { ProductReturn, ReturnsReport } from '@shared/routes/returns';
import { plural } from '@shared/words';
import { useState } from 'react';
import { api } from '../../lib/api';
import { dateTime, money, num } from '../../lib/format';
import { toastFailure, useDraft, useLoad } from '../../state';
import {
  Badge,
  Button,
  type Column,
  DataTable,
  DateRange,
  EmptyState,
  Loaded,
  Modal,
  SearchField,
  SkeletonRows,
  TitleCell,
} from '../../ui';
import { dealerLabel } from './ProductChoice';
import { ReturnForm } from './ReturnForm';

/**
 * Kept outside the component because no cell depends on its state; the table gets the same array
 * on each render.
 */
const COLUMNS: Column<ProductReturn>[] = [
  {
    header: 'Date',
    cell: ({ createdAt, userName }) => (
      <>
        {dateTime(createdAt)}
        {userName && <p className="max-w-44 truncate text-xs text-muted">by {userName}</p>}
      </>
    ),
  },
  {
    header: 'Product',
    grow: true,
    // `filter(Boolean)` drops a missing customer or receipt, so no stray separators appear. The
    // dealer part is never empty, because `dealerLabel` says "No dealer" when there is none.
    cell: ({ productName, dealer, customerName, receiptNo, note }) => (
      <TitleCell
        title={productName}
        detail={
          <div className="whitespace-normal wrap-anywhere">
            {[dealerLabel(dealer), customerName, receiptNo && `Receipt ${receiptNo}`]
              .filter(Boolean)
              .join(' · ')}
            {note && <p className="italic">{note}</p>}
          </div>
        }
      />
    ),
  },
  { header: 'Qty', numeric: true, cell: ({ qty, unit }) => `${num(qty)} ${unit}` },
  { header: 'Reason', cell: ({ reason }) => reason },
  { header: 'Refund', numeric: true, cell: ({ refund }) => money(refund) },
  {
    header: 'Loss',
    numeric: true,
    cell: ({ loss }) => (
      <span className={loss > 0 ? 'font-semibold text-danger' : undefined}>{money(loss)}</span>
    ),
  },
  {
    header: 'Stock',
    cell: ({ restocked }) =>
      restocked ? <Badge>Back in stock</Badge> : <Badge tone="muted">Not resold</Badge>,
  },
];

export interface ReturnsModalProps {
  open: boolean;
  onClose: () => void;
  /** Called after each recorded return, which may have changed the stock. */
  onChanged?: () => void;
}

/**
 * The form and the toolbar take turns in the same place, depending on whether `view.values.form`
 * is set. The list stays below both, so earlier returns can be seen while a new one is entered.
 * Only its empty notice is hidden while the form is open.
 */
export function ReturnsModal({ open, onClose, onChanged }: ReturnsModalProps) {
  // Starts with 30 days, as both ends count: 29 days ago up to and including today. The function
  // form works the dates out once, not on every render.
  const [{ from, to }, setDays] = useState(() => ({ from: isoDay(-29), to: todayIso() }));
  const [search, setSearch] = useState('');
  // Null means that no form is shown. Each press of "Record a return" sets a new `{}`, which gives
  // every form an identity of its own; a plain `true` couldn't tell a form from the one opened
  // after it. `closeForm` passes on the values of the render it was created in, and so names the
  // form that was open then.
  const view = useDraft({ form: null as object | null }, { open });
  /** Leaves alone the next form, which may be open by the time of a response. */
  const closeForm = () => view.markSaved(view.values);

  // A cleared date leaves its side open: the start becomes 0 and the end becomes the present
  // moment. A blank search is sent as undefined. Nothing is requested while the dialog is closed.
  // With search text, a change waits 250 ms so that typing doesn't send a request per letter;
  // without it, new dates load at once.
  const report = useLoad(
    () =>
      api.returns
        .list(from ? dayStart(from) : 0, to ? dayEnd(to) : Date.now(), search.trim() || undefined)
        .catch((error) => {
          // The toast tells the user, and throwing the error again lets `useLoad` see the failure
          // too. Without the throw, the load would count as successful with no data.
          toastFailure(error, 'Could not load returned items.');
          throw error;
        }),
    [from, to, search],
    { enabled: open, debounceMs: search ? 250 : 0 },
  );

  return (
    <Modal
      open={open}
      onClose={onClose}
      size="xl"
      icon="refresh"
      title="Returned items"
      subtitle="Items customers brought back: why, from which dealer, and what the shop lost"
    >
      {/* A minimum height keeps the search field in place while the list changes. */}
      <div className="flex min-h-[min(30rem,65vh)] flex-col gap-3.5">
        {view.values.form ? (
          <ReturnForm
            onCancel={closeForm}
            onSaved={() => {
              // The reload isn't awaited, so the form closes and the caller hears of the change
              // without waiting for the list.
              closeForm();
              void report.reload();
              onChanged?.();
            }}
          />
        ) : (
          <div data-toolbar className="flex flex-wrap items-center gap-2.5">
            <DateRange from={from} to={to} onChange={(from, to) => setDays({ from, to })} />
            <SearchField
              value={search}
              onChange={setSearch}
              placeholder="Product, dealer, reason or customer…"
            />
            <Button variant="primary" icon="plus" onClick={() => view.set({ form: {} })}>
              Record a return
            </Button>
          </div>
        )}
        <Loaded
          load={report}
          placeholder={<SkeletonRows count={5} />}
          isEmpty={({ count }) => count === 0}
          empty={
            <EmptyState
              className={view.values.form ? 'hidden!' : undefined}
              icon="refresh"
              title="No returned items in these dates"
              detail="Record a return when a customer brings something back. It can go straight back into stock."
            />
          }
        >
          {(data) => <ReturnsTable report={data} />}
        </Loaded>
      </div>
    </Modal>
  );
}

/**
 * The totals come from the report itself and aren't added up from the rows. The caller shows this
 * table only when `count` isn't 0.
 */
function ReturnsTable({ report }: { report: ReturnsReport }) {
  return (
    <>
      <div className="flex flex-wrap gap-2 *:h-7 *:px-3 *:text-xs">
        <Badge tone="muted">{plural(report.count, 'return')}</Badge>
        <Badge tone="muted">{plural(report.qty, 'item')}</Badge>
        <Badge tone="warn">{money(report.refund)} refunded</Badge>
        <Badge tone="danger">{money(report.loss)} lost</Badge>
      </div>
      <DataTable
        label="Returned items"
        columns={COLUMNS}
        rows={report.rows}
        rowKey={({ id }) => id}
        className="max-h-[calc(90vh-14rem)]"
      />
    </>
  );
}
