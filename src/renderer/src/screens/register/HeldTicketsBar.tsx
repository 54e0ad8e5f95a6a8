// The bar of parked tickets above the products. Tapping one resumes it.

import type { Order } from '@shared/routes/orders';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useCart } from '../../features/cart/cart';
import { claimOnline, isOnlineOrder } from '../../features/cart/online-orders';
import { setAside } from '../../features/cart/set-aside';
import { api } from '../../lib/api';
import { elapsed, money } from '../../lib/format';
import { confirm, toast } from '../../state';
import { Button, Icon } from '../../ui';

const POLL_MS = 20_000;

/** Returns the parked tickets and a function that reloads them. */
function useHeldTickets(): [readonly Order[], () => Promise<void>] {
  const [tickets, setTickets] = useState<readonly Order[]>([]);
  const lastRequest = useRef(0);
  const load = useCallback(async () => {
    const request = ++lastRequest.current;
    const held = await api.orders.held();
    if (request === lastRequest.current) setTickets(held);
  }, []);

  // The ticket was just paid, parked or cleared, so the list may have changed.
  const isEmpty = useCart(({ lines }) => lines.length === 0);
  const wasEmpty = useRef(isEmpty);
  useEffect(() => {
    if (isEmpty && !wasEmpty.current) load().catch(() => {});
    wasEmpty.current = isEmpty;
  }, [isEmpty, load]);
  useEffect(() => {
    const poll = () => void load().catch(() => {});
    poll();
    const timer = setInterval(poll, POLL_MS);
    return () => clearInterval(timer);
  }, [load]);
  return [tickets, load];
}

const showRefusal = (detail?: string) => toast.error('Could not continue this order.', detail);

/** Loads a parked ticket into the register. Returns false if it was refused. */
async function resumeTicket({ id }: Order): Promise<boolean> {
  if (isOnlineOrder(id)) {
    try {
      await claimOnline(id);
    } catch (error) {
      showRefusal((error as Error).message);
      return false;
    }
  }
  const resumed = await api.orders.resume(id);
  if (resumed?.status !== 'open') {
    showRefusal(resumed ? 'It was settled on another screen.' : 'It no longer exists.');
    return false;
  }
  if (useCart.getState().orderId !== id) await setAside();
  await useCart.getState().hydrateFrom(id);
  return true;
}

export function HeldTicketsBar() {
  const [tickets, reload] = useHeldTickets();
  const busy = useRef(false);
  if (tickets.length === 0) return null;

  /** Runs one task at a time. The request client shows any error. */
  async function run(task: () => Promise<void>) {
    if (busy.current) return;
    busy.current = true;
    await task().catch(() => {});
    busy.current = false;
  }

  const resume = (ticket: Order) =>
    run(async () => {
      const replace =
        useCart.getState().lines.length === 0 ||
        (await confirm({
          title: 'Replace the current ticket?',
          message:
            'The register already has items on it. Park or clear that ticket before resuming another.',
          confirmLabel: 'Discard current and resume',
          tone: 'danger',
        }));
      if (!replace) return;
      const resumed = await resumeTicket(ticket);
      await reload();
      if (resumed) toast.success(`Resumed ticket ${ticket.orderNo}.`);
    });

  const clearAll = () =>
    run(async () => {
      const count = tickets.length;
      const confirmed = await confirm({
        title: 'Void every parked ticket?',
        message: `${count} parked ticket${count === 1 ? '' : 's'} will be voided. This is recorded in the audit log.`,
        confirmLabel: 'Void them all',
        tone: 'danger',
      });
      if (!confirmed) return;
      for (const { id } of tickets) await api.orders.void(id, 'Bulk void of parked tickets');
      await reload();
      toast.info('Parked tickets voided.');
    });

  return (
    <section
      aria-label="Parked tickets"
      className="flex shrink-0 items-center gap-2 border-b border-line bg-surface py-2 pr-3 pl-5"
    >
      <span className="flex shrink-0 items-center gap-1.5 text-xs font-semibold text-muted">
        <Icon name="clock" size={15} />
        Parked · {tickets.length}
      </span>
      <ul className="flex min-w-0 flex-1 gap-2 overflow-x-auto overflow-y-hidden p-1 [scrollbar-width:none]">
        {tickets.map((ticket) => (
          <li key={ticket.id} className="shrink-0">
            <button
              type="button"
              onClick={() => resume(ticket)}
              className="control press reach flex h-9 items-center gap-2 rounded-full border border-line bg-raised px-3.5 text-xs text-muted hover:border-brand"
            >
              <span className="font-semibold text-ink">{ticket.orderNo}</span>
              <span className="font-bold text-brand-ink">{money(ticket.total)}</span>
              <span>{elapsed(ticket.createdAt)}</span>
            </button>
          </li>
        ))}
      </ul>
      <Button size="sm" variant="plain" onClick={clearAll}>
        Clear all
      </Button>
    </section>
  );
}
