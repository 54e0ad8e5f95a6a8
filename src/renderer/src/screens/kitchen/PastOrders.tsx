// The kitchen tickets that have left the board, with a search and a range of days.

import { LOCALE } from '@shared/locale';
import type { KitchenTicket } from '@shared/routes/kitchen';
import type { OrderStatus } from '@shared/routes/orders';
import { plural } from '@shared/words';
import { useState } from 'react';
import { api } from '../../lib/api';
import { money, num } from '../../lib/format';
import { useLoad } from '../../state';
import {
  Badge,
  type BadgeTone,
  EmptyState,
  Loaded,
  LoadingNote,
  SearchField,
  Segmented,
} from '../../ui';
import { STATE_LABELS } from './labels';
import { TicketGrid } from './TicketCard';

const RANGES = [
  { value: 1, label: 'Today' },
  { value: 7, label: 'Last 7 days' },
  { value: 30, label: 'Last 30 days' },
];

const PAST_LABEL: Partial<Record<OrderStatus, { text: string; tone: BadgeTone }>> = {
  paid: { text: 'Paid', tone: 'success' },
  void: { text: 'Voided', tone: 'danger' },
  credit: { text: 'Pay later', tone: 'warn' },
};

const WHEN = new Intl.DateTimeFormat(LOCALE, {
  day: 'numeric',
  month: 'short',
  hour: 'numeric',
  minute: '2-digit',
});

/** `current` holds the ids of the orders on the board, which are not listed a second time. */
export function PastOrders({ current }: { current: readonly string[] }) {
  const [days, setDays] = useState(1);
  const [text, setText] = useState('');
  const search = text.trim();
  const history = useLoad(() => api.kitchen.history(days, search || undefined), [days, search], {
    live: true,
    debounceMs: search ? 250 : 0,
  });
  const rows = (history.data ?? []).filter(({ orderId }) => !current.includes(orderId));

  return (
    <>
      <div data-toolbar className="flex flex-wrap items-center gap-2.5">
        <SearchField
          placeholder="Find an order, table or waiter..."
          value={text}
          onChange={setText}
        />
        <Segmented
          aria-label="Period"
          className="narrow:w-full narrow:*:flex-auto"
          value={days}
          onChange={setDays}
          options={RANGES}
        />
        <p className="min-w-20 text-right font-semibold text-muted narrow:text-left">
          {history.data && plural(rows.length, 'order')}
        </p>
      </div>
      <Loaded
        load={history}
        placeholder={<LoadingNote>Loading past orders...</LoadingNote>}
        isEmpty={() => rows.length === 0}
        empty={
          <EmptyState
            icon="receipt"
            title="No past orders"
            detail={search ? 'Nothing matches this search.' : 'Finished orders are kept here.'}
          />
        }
      >
        {() => (
          <TicketGrid label="Past orders">
            {rows.map((ticket) => (
              <PastOrder key={ticket.orderId} {...ticket} />
            ))}
          </TicketGrid>
        )}
      </Loaded>
    </>
  );
}

function PastOrder(ticket: KitchenTicket) {
  const { table, orderNo, server, state, orderStatus, closedAt, updatedAt, items, total } = ticket;
  const { text, tone } = PAST_LABEL[orderStatus] ?? { text: STATE_LABELS[state], tone: 'muted' };
  return (
    <li className="flex min-w-0 flex-col rounded-card border border-line bg-surface p-4 wrap-anywhere shadow-card">
      <div className="flex items-start justify-between gap-3">
        <h2 className="text-base font-bold">
          {table} - {orderNo}
        </h2>
        <Badge tone={tone}>{text}</Badge>
      </div>
      <p className="text-xs text-muted">
        {server} - {WHEN.format(closedAt ?? updatedAt)}
      </p>
      <ul className="my-3 flex-1 space-y-1">
        {items.map(({ qty, name, notes }, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: items have no id and are replaced as a whole.
          <li key={i}>
            {num(qty)} x {name}
            {notes && <span className="text-muted"> - {notes}</span>}
          </li>
        ))}
      </ul>
      <p className="flex items-baseline justify-between border-t border-line pt-2.5 text-muted">
        Total <span className="text-base font-bold text-ink">{money(total)}</span>
      </p>
    </li>
  );
}
