// The detail pane's pieces for a running cover: its facts, asking for the bill, and closing it.

import { r2 } from '@shared/money';
import type { Table, TableSession } from '@shared/routes/tables';
import { useCart } from '../../features/cart/cart';
import { clearIfSettled } from '../../features/cart/catch-up';
import { changeStayBill } from '../../features/cart/open-bill';
import { api } from '../../lib/api';
import { elapsed, money, time } from '../../lib/format';
import { confirm, toast, useAction, type useLastChoice } from '../../state';
import { Button, Fact, Panel } from '../../ui';
import { runningBill } from './board';
import { useFloor, useSetStatus } from './use-floor';

export interface CoverProps {
  table: Table;
  session: TableSession;
  reload: () => Promise<void>;
  choose: ReturnType<typeof useLastChoice>;
}

export function CoverFacts({ session, now }: { session: TableSession; now: number }) {
  const { party } = useFloor().words;
  return (
    <Panel
      dense
      title="Cover"
      aside={<p className="text-xs text-muted">{elapsed(session.openedAt, now)} in service</p>}
    >
      <dl className="grid grid-cols-[2fr_3fr] gap-x-3 gap-y-2.5">
        <Fact label={party.charAt(0).toUpperCase() + party.slice(1)} value={session.guests} />
        <Fact label="Server" value={session.serverName ?? '—'} />
        <Fact label="Opened" value={time(session.openedAt)} />
        <Fact label="Running bill" value={money(runningBill(session))} isHighlighted />
      </dl>
    </Panel>
  );
}

export function RequestBill({ table, reload }: CoverProps) {
  const setStatus = useSetStatus(reload);
  return (
    <Button
      block
      icon="receipt"
      loading={setStatus.busy}
      disabled={table.status === 'bill_requested'}
      onClick={() => setStatus.run(table, 'bill_requested')}
    >
      Mark bill requested
    </Button>
  );
}

/** Otherwise the next sale would be saved on the closed cover, where the floor can't find it. */
async function unbindTicket(sessionId: string): Promise<void> {
  const { tableSessionId, orderId, setTable } = useCart.getState();
  if (tableSessionId !== sessionId) return;
  setTable(null, null, 1);
  await clearIfSettled(orderId);
}

async function billNote({ id, stay, unsettledOrderId }: TableSession): Promise<string> {
  const unsettled = 'The bill must already be settled.';
  const settled = 'Nothing is left to settle.';
  if (!stay) return unsettledOrderId ? unsettled : settled;
  const detail = await api.stay.detail(id);
  const { unbilled, owed } = detail;
  if (unbilled > 0) {
    return `${money(unbilled)} for this stay is not billed yet. To charge it, cancel and choose “Check out and settle the bill”.`;
  }
  // Late hours that are waived leave a bill with nothing on it.
  if (r2(detail.billed - detail.refunded - detail.settled - owed) !== 0) return unsettled;
  if (owed > 0) return `${money(owed)} is on pay later.`;
  if (detail.refunded === 0) return settled;
  return `${settled} ${money(detail.refunded)} was refunded. If the guests stayed those nights after all, add them to the bill by hand first.`;
}

/** Asks, then closes the cover. */
export function useCloseCover({ table, session, reload, choose }: CoverProps) {
  const { words, one } = useFloor();

  async function ask(): Promise<boolean> {
    const chore = words.reset.replace('Needs ', '');
    const isLastChoice = choose(table.id);
    const note = await billNote(session);
    if (!isLastChoice()) return false;
    return confirm({
      title: `Close the cover on ${table.code}?`,
      message: `${note} The ${one} will be marked for ${chore}.`,
      confirmLabel: 'Close cover',
      tone: 'danger',
    });
  }

  async function close(): Promise<boolean> {
    if (!(await ask())) return false;
    await changeStayBill(session.id, () => api.tables.close(session.id));
    return true;
  }

  return useAction(close, {
    failure: 'Could not close this cover.',
    async onDone(isClosed) {
      if (!isClosed) return;
      await Promise.all([unbindTicket(session.id), reload()]);
      toast.success('Cover closed.');
    },
  });
}

export function CloseCover(props: CoverProps) {
  const close = useCloseCover(props);
  return (
    <Button block icon="x" variant="danger" loading={close.busy} onClick={close.run}>
      Close cover
    </Button>
  );
}
