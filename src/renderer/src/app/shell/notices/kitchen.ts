// Decides what to tell a member of staff about each new state of the kitchen queue.
import { isInTeam } from '@shared/kitchen';
import type { Role } from '@shared/roles';
import type { KitchenTicket, KitchenTicketState } from '@shared/routes/kitchen';
import type { Notice } from './notice';

/** Narrower than the kitchen team: a manager may cook, but isn't told about every new order. */
const isCook = (role: Role): boolean => role === 'chef' || role === 'barista';

export const hearsKitchen = (role: Role): boolean => isCook(role) || isInTeam(role, 'service');

export interface KitchenNews {
  notices: Notice[];
  alert: 'normal' | 'urgent' | null;
  /** How many tickets wait for this user. */
  waiting: number;
}

const entryOf = ({ table, orderNo }: KitchenTicket) => `${table} - ${orderNo}`;

interface Topic {
  state: KitchenTicketState;
  concerns: (role: Role) => boolean;
  single: (ticket: KitchenTicket) => Notice;
  /** Replaces the single notices at sign-in. A topic without one is silent and has no badge. */
  summary?: (entries: string[]) => Notice;
}

const TOPICS: readonly Topic[] = [
  {
    state: 'ready',
    concerns: (role) => isInTeam(role, 'service'),
    single: ({ table, orderNo }) => ({
      kind: 'success',
      title: `${table}: order ${orderNo} is ready to collect.`,
    }),
    summary: (entries) =>
      entries.length === 1
        ? { kind: 'success', title: `Order ready to collect: ${entries[0]}.` }
        : {
            kind: 'success',
            title: `${entries.length} orders are ready to collect.`,
            detail: entries.join(', '),
          },
  },
  {
    state: 'returned',
    concerns: (role) => isInTeam(role, 'service'),
    single: ({ table, orderNo, returned }) => ({
      kind: 'error',
      title: `${table}: order ${orderNo} was sent back by the kitchen.`,
      ...(returned && {
        detail: `Not available: ${returned.items.join(', ')}. ${returned.reason}`,
      }),
    }),
    summary: (entries) => ({
      kind: 'error',
      title:
        entries.length === 1
          ? `Order sent back by the kitchen: ${entries[0]}.`
          : `${entries.length} orders were sent back by the kitchen.`,
      detail: 'Open Kitchen & service to change and resend.',
    }),
  },
  {
    state: 'queued',
    concerns: isCook,
    single: (ticket) => ({ kind: 'info', title: `New order for the kitchen: ${entryOf(ticket)}.` }),
    summary: (entries) => ({
      kind: 'info',
      title:
        entries.length === 1
          ? `Order waiting for the kitchen: ${entries[0]}.`
          : `${entries.length} orders are waiting for the kitchen.`,
    }),
  },
  {
    state: 'bill_requested',
    concerns: (role) => isInTeam(role, 'counter'),
    single: ({ table, orderNo }) => ({
      kind: 'success',
      title: `${table}: bill ${orderNo} is waiting at the counter.`,
    }),
  },
];

function lateNotice(ticket: KitchenTicket, role: Role, now: number): Notice | null {
  const { state, table, orderNo, startedAt, prepMinutes } = ticket;
  if (state !== 'preparing' || !startedAt || !prepMinutes) return null;
  const minutesOver = (now - startedAt) / 60_000 - prepMinutes;
  if (minutesOver <= 0) return null;
  const over = Math.max(1, Math.round(minutesOver));
  return isCook(role)
    ? {
        kind: 'warn',
        title: `Order ${orderNo} for ${table} is running late.`,
        detail: `${over} min past its ${prepMinutes} min cooking time. Service has been told.`,
      }
    : {
        kind: 'warn',
        title: `${table}: order ${orderNo} is delayed in the kitchen.`,
        detail: `The chef's ${prepMinutes} min cooking time is up (${over} min over). Let the guest know.`,
      };
}

/** Returns a function that compares each queue with the one before it. */
export function watchKitchen(role: Role) {
  const topics = TOPICS.filter(({ concerns }) => concerns(role));
  const reportedLate = new Set<string>();
  /** Null until the first response, which may well be empty. */
  let seen: Map<string, KitchenTicketState> | null = null;

  return (tickets: readonly KitchenTicket[], now: number): KitchenNews => {
    const news: KitchenNews = { notices: [], alert: null, waiting: 0 };
    for (const { state, single, summary } of topics) {
      const inState = tickets.filter((ticket) => ticket.state === state);
      if (summary) news.waiting += inState.length;
      const changed = inState.filter(({ orderId }) => seen?.get(orderId) !== state);
      if (changed.length === 0) continue;
      if (seen) news.notices.push(...changed.map(single));
      else if (summary) news.notices.push(summary(changed.map(entryOf)));
      if (state === 'returned') news.alert = 'urgent';
      else if (summary) news.alert ??= 'normal';
    }
    for (const ticket of tickets) {
      const key = `${ticket.orderId}:${ticket.startedAt}`;
      const late = lateNotice(ticket, role, now);
      if (!late || reportedLate.has(key)) continue;
      reportedLate.add(key);
      news.notices.push(late);
      news.alert = 'urgent';
    }
    seen = new Map(tickets.map(({ orderId, state }) => [orderId, state]));
    return news;
  };
}
