// The bar of parked tickets above the products. Tapping one resumes it.
import { BALANCE_TOLERANCE } from '@shared/money';
import { useEffect } from 'react';
import { useCart } from '../../features/cart/cart';
import { resumeParked } from '../../features/cart/open-bill';
import { useParkCount } from '../../features/cart/park';
import { api } from '../../lib/api';
import { elapsed, money } from '../../lib/format';
import { useAction, useLoad } from '../../state';
import { Button, Icon, scrollSideways } from '../../ui';
import { isPartPaid, voidParked } from './void-parked';

const POLL_MS = 20_000;

export function HeldTicketsBar() {
  const parkCount = useParkCount();
  const { data: tickets = [], refresh } = useLoad(api.orders.held, [parkCount], {
    pollMs: POLL_MS,
  });
  // The ticket was just paid or cleared, so the list may have changed.
  useEffect(
    () =>
      useCart.subscribe(({ lines }, before) => {
        if (lines.length === 0 && before.lines.length > 0) void refresh();
      }),
    [refresh],
  );
  const clear = useAction(() => voidParked(tickets), { onDone: refresh });
  if (tickets.length === 0) return null;

  return (
    <section
      aria-label="Parked tickets"
      className="flex shrink-0 items-center gap-2 border-b border-line bg-surface py-2 pr-3 pl-5 low:py-0"
    >
      <span className="flex shrink-0 items-center gap-1.5 text-xs font-semibold text-muted">
        <Icon name="clock" size={15} />
        Parked · {tickets.length}
      </span>
      <ul
        // The newest comes first, and would be resumed by a tap on its way to the one before.
        data-place={tickets.map(({ id }) => id).join()}
        onWheel={scrollSideways}
        // The edge fades, so that an amount that is cut off doesn't read as a smaller one.
        className="flex min-w-0 flex-1 scroll-pr-10 gap-2 overflow-x-auto overflow-y-hidden mask-r-from-[calc(100%-2.5rem)] p-1 pr-10 [scrollbar-width:none]"
      >
        {tickets.map((ticket) => (
          <li key={ticket.id} className="shrink-0">
            <button
              type="button"
              onClick={() => resumeParked(ticket).then(refresh)}
              className="control press reach flex h-9 items-center low:h-8 gap-2 rounded-full border border-line bg-raised px-3.5 text-xs text-muted hover:border-brand"
            >
              <span className="font-semibold text-ink">{ticket.orderNo}</span>
              {ticket.customerName && (
                <span className="max-w-32 truncate font-semibold text-ink">
                  {ticket.customerName}
                </span>
              )}
              <span className="font-bold text-brand-ink">{money(ticket.total)}</span>
              {isPartPaid(ticket) && (
                <span className="font-semibold text-warn">
                  {ticket.total - ticket.paid > BALANCE_TOLERANCE ? 'Part paid' : 'Paid'}
                </span>
              )}
              <span>{elapsed(ticket.createdAt)}</span>
            </button>
          </li>
        ))}
      </ul>
      <Button size="sm" variant="plain" onClick={clear.run}>
        Clear all
      </Button>
    </section>
  );
}
