// Taking the money for one ticket or one share of it: what is due, what was taken, what is recorded.

import { r2 } from '@shared/money';
import type { CartLine, Order, TenderResult } from '@shared/routes/orders';
import { createStore, type StoreApi } from 'zustand';
import { quiet } from '../../lib/api';
import { money } from '../../lib/format';
import { confirm, tellCreditChanged, toast, useApp } from '../../state';
import { useCart } from '../cart/cart';
import { saveTicket } from '../cart/save-ticket';
import {
  type Asked,
  attach,
  computedBill,
  type PaymentCall,
  reloadChanged,
  shownBill,
} from './bill';
import type { Method } from './methods';
import { findRecorded, type Payment, type Taken, take } from './taken';

export type Stage = 'choose' | 'cash' | 'credit' | 'done';

export interface PayLaterForm {
  customerName: string;
  phone: string;
  dueAt: number | null;
  note: string;
}

export interface Outcome {
  order: Order;
  change: number;
  balanceDue: number;
  onCredit: boolean;
}

export interface PaymentState extends Asked {
  stage: Stage;
  /** The way to pay that was last chosen. */
  picked: Method['id'];
  /** The bill is known for certain. Before that no money may be taken. */
  checked: boolean;
  /** Why the bill could not be opened. */
  problem: string | null;
  /** As typed, the cash handed over. */
  received: string;
  /** As typed, the part of a pay-later bill that is paid at once. */
  paidNow: string;
  /** The order as last saved or paid here. */
  order: Order | null;
  taken: Taken | null;
  busy: boolean;
  outcome: Outcome | null;
}

const START = {
  stage: 'choose',
  picked: 'cash',
  checked: false,
  problem: null,
  gratuity: 0,
  received: '',
  paidNow: '',
  order: null,
  taken: null,
  busy: false,
  outcome: null,
} as const;

const NO_CALL: PaymentCall = { seat: null, onPaid: () => {} };

const messageOf = (error: unknown): string => (error as Error).message;

/** The till prints by itself; without a printer, the sale stands all the same. */
function printReceipt(order: Order, seat: number | null): void {
  quiet('print:receipt', { orderId: order.id, opts: { seat } }).catch(() => {});
}

export type PaymentStore = ReturnType<typeof createPayment>;

export function createPayment() {
  const store: StoreApi<PaymentState> = createStore(() => ({
    ...START,
    call: NO_CALL,
    bill: shownBill(),
  }));
  const { getState: get, setState: set } = store;
  let checks = 0;
  let saving: Promise<Order> | null = null;
  let savedLines: readonly CartLine[] | null = null;

  /** One thing at a time: a second press while the first one runs does nothing. */
  async function run(failure: string, task: () => Promise<void>): Promise<void> {
    if (get().busy) return;
    set({ busy: true });
    try {
      await task();
    } catch (error) {
      toast.error(failure, messageOf(error));
    }
    set({ busy: false });
  }

  /** The ticket as it stands, saved with this gratuity. Two callers at once share one save. */
  async function ensureOrder(tip: number): Promise<Order> {
    while (saving) await saving;
    const { lines, tableSessionId } = useCart.getState();
    const { order } = get();
    if (order?.tip === tip && lines === savedLines) return order;
    saving = saveTicket({ status: 'tendering', tableSessionId, tip });
    try {
      const saved = await saving;
      savedLines = lines;
      set({ order: saved });
      return saved;
    } finally {
      saving = null;
    }
  }

  /** Works out what is owed. After the last payment, items may have come or gone. */
  async function check(): Promise<void> {
    const mine = ++checks;
    const { orderId, tip, lines } = useCart.getState();
    // A ticket without an order can be left meanwhile: nothing is written.
    set({ checked: false, problem: null, busy: orderId !== null });
    try {
      const bill = orderId ? await ensureOrder(tip) : await computedBill();
      if (mine !== checks) return;
      if (lines !== useCart.getState().lines) return check();
      set({ bill, checked: true, busy: false });
    } catch (error) {
      if (mine !== checks) return;
      set({ problem: messageOf(error), stage: 'choose', busy: false });
      toast.error('Could not open the bill.', messageOf(error));
    }
  }

  async function retry(): Promise<void> {
    // A failed look at the order fails again in the check, which tells of it.
    if (await reloadChanged().catch(() => true)) await check();
  }

  /** Answers the function that ends the payment, whatever is still under way. */
  function open(call: PaymentCall): () => void {
    savedLines = null;
    set({ ...START, call, bill: shownBill() });
    void check();
    // The last item was scanned in a hurry, and the till has only now found it.
    const unwatch = useCart.subscribe(({ lines }, before) => {
      const { busy, taken, stage } = get();
      if (lines !== before.lines && !busy && !taken && stage !== 'done') void check();
    });
    return () => {
      checks++;
      unwatch();
    };
  }

  async function send(taken: Taken): Promise<TenderResult> {
    const order = await ensureOrder(get().bill.tip);
    const result = await quiet('orders:tender', { ...taken.payment, orderId: order.id });
    return { ...result, change: r2(result.change + taken.change) };
  }

  /** Puts money that was taken on the order, exactly once. What fails is kept for the next try. */
  async function record(payment: Payment): Promise<TenderResult> {
    const earlier = get().taken;
    const taken = earlier ?? take(payment, get(), useApp.getState().user?.name);
    try {
      const recorded = earlier && (await findRecorded(earlier, get().order));
      return accept(recorded ?? (await send(taken)));
    } catch (error) {
      set({ taken });
      throw error;
    }
  }

  /** From here on the rest is due, and the gratuity is part of the order. */
  function accept(result: TenderResult): TenderResult {
    const { order } = result;
    attach(order);
    const { lines, hydrateFrom } = useCart.getState();
    // Another screen changed the items meanwhile: the next save from here would undo that.
    if (lines === savedLines && order.subtotal !== get().order?.subtotal) {
      hydrateFrom(order.id).catch(() => {});
    }
    set({ order, bill: order, taken: null, gratuity: 0, received: '', paidNow: '' });
    return result;
  }

  function finish({ order, change, balanceDue, fullyPaid }: TenderResult): void {
    const { call } = get();
    set({ stage: 'done', outcome: { order, change, balanceDue, onCredit: false } });
    if (!fullyPaid) return;
    printReceipt(order, call.seat);
    call.onPaid(order);
  }

  const settle = (payment: Payment): Promise<void> =>
    run('That payment could not be recorded.', async () => {
      if (get().checked) finish(await record(payment));
    });

  /** What was paid covers what is left on the ticket: it is settled without new money. */
  const closePaid = (): Promise<void> =>
    run('The sale could not be finished.', async () => {
      const { checked, bill } = get();
      if (!checked) return;
      const { id: orderId } = await ensureOrder(bill.tip);
      finish(accept(await quiet('orders:tender', { orderId, method: 'cash', amount: 0 })));
    });

  const putOnCredit = (form: PayLaterForm): Promise<void> =>
    run('The bill could not be put on pay later.', async () => {
      const { bill, gratuity, paidNow, taken, checked, call } = get();
      if (!checked) return;
      const amount = r2(Number(paidNow));
      // Once recorded, the part is no longer typed in: the next try goes on from there.
      if (taken || amount > 0) await record({ method: 'cash', amount, meta: { upfront: true } });
      else await ensureOrder(r2(bill.tip + gratuity));

      const orderId = get().order?.id ?? '';
      const order = await quiet('orders:putOnCredit', {
        ...form,
        orderId,
        phone: form.phone || null,
        note: form.note || null,
      });
      const balanceDue = r2(order.total - order.paid);
      set({ order, stage: 'done', outcome: { order, change: 0, balanceDue, onCredit: true } });
      printReceipt(order, null);
      tellCreditChanged();
      call.onPaid(order);
    });

  /** Whether the stage may be left. Money that isn't recorded goes back to the customer first. */
  async function release(): Promise<boolean> {
    const { taken } = get();
    if (!taken) return true;
    let missing = false;
    await run('That payment could not be recorded.', async () => {
      const recorded = await findRecorded(taken, get().order);
      if (recorded) finish(accept(recorded));
      else missing = true;
    });
    const amount = money(taken.payment.amount + taken.change);
    const givenBack =
      missing &&
      (await confirm({
        title: 'This payment is not recorded',
        message: `${amount} was taken. Give it back to the customer, or stay and record it.`,
        confirmLabel: 'It was given back',
        tone: 'danger',
      }));
    if (givenBack) set({ taken: null });
    return givenBack;
  }

  return { store, open, retry, settle, closePaid, putOnCredit, release, run };
}
