// The payment store: takes payment for a ticket or a share of it, and records it exactly once.

import { r2 } from '@shared/money';
import type { CartLine, Order, TenderResult } from '@shared/routes/orders';
import { messageOf } from '@shared/values';
import { createStore, type StoreApi } from 'zustand';
import { quiet } from '../../lib/api';
import { money } from '../../lib/format';
import { confirm, emitCreditChanged, toast, useApp } from '../../state';
import { useCart } from '../cart/cart';
import { saveTicket } from '../cart/save-ticket';
import {
  attach,
  type Charge,
  cartBill,
  computeBill,
  type PaymentOptions,
  reloadIfChanged,
} from './bill';
import type { Method } from './methods';
import {
  createPending,
  findRecorded,
  type Payment,
  type PendingPayment,
  requireStatus,
  resultOf,
} from './pending';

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

export interface PaymentState extends Charge {
  stage: Stage;
  /** The method last chosen. */
  picked: Method['id'];
  /** The main process has confirmed the bill. No payment is accepted before that. */
  billReady: boolean;
  /** Why the bill could not be opened. */
  billError: string | null;
  /** The cash received, as typed. */
  received: string;
  /** The up-front part of a pay-later bill, as typed. */
  paidNow: string;
  /** The order as last saved or paid here. */
  order: Order | null;
  pending: PendingPayment | null;
  busy: boolean;
  outcome: Outcome | null;
}

const INITIAL_STATE = {
  stage: 'choose',
  picked: 'cash',
  billReady: false,
  billError: null,
  gratuity: 0,
  received: '',
  paidNow: '',
  order: null,
  pending: null,
  busy: false,
  outcome: null,
} as const;

const NO_OPTIONS: PaymentOptions = { seat: null, onPaid: () => {} };

/** Prints automatically. A failure is ignored: the sale is valid without a receipt. */
function printReceipt(order: Order, seat: number | null): void {
  quiet('print:receipt', { orderId: order.id, opts: { seat } }).catch(() => {});
}

export type PaymentStore = ReturnType<typeof createPayment>;

export function createPayment() {
  const store: StoreApi<PaymentState> = createStore(() => ({
    ...INITIAL_STATE,
    options: NO_OPTIONS,
    bill: cartBill(),
  }));
  const { getState: get, setState: set } = store;
  let lastBillRequest = 0;
  let saving: Promise<Order> | null = null;
  let savedLines: readonly CartLine[] | null = null;

  /** Runs one task at a time and shows its error. Calls made meanwhile are ignored. */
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

  /**
   * Saves the ticket with this tip unless it is already saved. Concurrent callers share one save.
   */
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

  /** Loads what is due. Lines may have been added or removed since the last payment. */
  async function loadBill(): Promise<void> {
    const request = ++lastBillRequest;
    const { orderId, tip, lines } = useCart.getState();
    // An unsaved ticket writes nothing here, so the modal may still be closed.
    set({ billReady: false, billError: null, busy: orderId !== null });
    try {
      const bill = orderId ? await ensureOrder(tip) : await computeBill();
      if (request !== lastBillRequest) return;
      if (lines !== useCart.getState().lines) return loadBill();
      set({ bill, billReady: true, busy: false });
    } catch (error) {
      if (request !== lastBillRequest) return;
      set({ billError: messageOf(error), stage: 'choose', busy: false });
      toast.error('Could not open the bill.', messageOf(error));
    }
  }

  async function retry(): Promise<void> {
    // If the order can't be fetched, `loadBill` fails too and shows the error.
    if (await reloadIfChanged().catch(() => true)) await loadBill();
  }

  /** Starts a payment. Returns a cleanup function. */
  function open(options: PaymentOptions): () => void {
    savedLines = null;
    set({ ...INITIAL_STATE, options, bill: cartBill() });
    void loadBill();
    // A slow barcode lookup can add a line after the modal has opened.
    const unwatch = useCart.subscribe(({ lines }, before) => {
      const { busy, pending, stage } = get();
      if (lines !== before.lines && !busy && !pending && stage !== 'done') void loadBill();
    });
    return () => {
      lastBillRequest++;
      unwatch();
    };
  }

  async function send(pending: PendingPayment): Promise<TenderResult> {
    const order = await ensureOrder(get().bill.tip);
    const result = await quiet('orders:tender', { ...pending.payment, orderId: order.id });
    return { ...result, change: r2(result.change + pending.change) };
  }

  /** Records the payment exactly once. On failure it stays pending for the next attempt. */
  async function record(payment: Payment): Promise<TenderResult> {
    const earlier = get().pending;
    const pending = earlier ?? createPending(payment, get(), useApp.getState().user?.name);
    try {
      const recorded = earlier && (await findRecorded(earlier, get().order));
      return accept(recorded ?? (await send(pending)));
    } catch (error) {
      set({ pending });
      throw error;
    }
  }

  /** Applies a recorded payment: the balance is now due, and the tip is part of the order. */
  function accept(result: TenderResult): TenderResult {
    const { order } = result;
    attach(order);
    const { lines, hydrateFrom } = useCart.getState();
    // Another screen changed the lines. Reload them, or the next save would undo that.
    if (lines === savedLines && order.subtotal !== get().order?.subtotal) {
      hydrateFrom(order.id).catch(() => {});
    }
    set({ order, bill: order, pending: null, gratuity: 0, received: '', paidNow: '' });
    return result;
  }

  function finish({ order, change, balanceDue, fullyPaid }: TenderResult): void {
    const { options } = get();
    set({ stage: 'done', outcome: { order, change, balanceDue, onCredit: false } });
    if (!fullyPaid) return;
    printReceipt(order, options.seat);
    options.onPaid(order);
  }

  const settle = (payment: Payment): Promise<void> =>
    run('That payment could not be recorded.', async () => {
      if (get().billReady) finish(await record(payment));
    });

  /** Closes an order whose earlier payments already cover its total. */
  const closePaid = (): Promise<void> =>
    run('The sale could not be finished.', async () => {
      const { billReady, bill } = get();
      if (!billReady) return;
      const { id: orderId } = await ensureOrder(bill.tip);
      const result = await quiet('orders:tender', { orderId, method: 'cash', amount: 0 }).catch(
        async (error) => resultOf(await requireStatus(orderId, 'paid', error)),
      );
      finish(accept(result));
    });

  const putOnCredit = (form: PayLaterForm): Promise<void> =>
    run('The bill could not be put on pay later.', async () => {
      const { bill, gratuity, paidNow, pending, billReady, options } = get();
      if (!billReady) return;
      const amount = r2(Number(paidNow));
      // Recording clears `paidNow`, so a retry doesn't take the up-front part again.
      if (pending || amount > 0) await record({ method: 'cash', amount, meta: { upfront: true } });
      else await ensureOrder(r2(bill.tip + gratuity));

      const orderId = get().order?.id ?? '';
      const order = await quiet('orders:putOnCredit', {
        ...form,
        orderId,
        phone: form.phone || null,
        note: form.note || null,
      }).catch((error) => requireStatus(orderId, 'credit', error));
      const balanceDue = r2(order.total - order.paid);
      set({ order, stage: 'done', outcome: { order, change: 0, balanceDue, onCredit: true } });
      printReceipt(order, null);
      emitCreditChanged();
      options.onPaid(order);
    });

  /**
   * Returns whether the stage may be left. A pending payment must be recorded or given back first.
   */
  async function resolvePending(): Promise<boolean> {
    const { pending } = get();
    if (!pending) return true;
    let missing = false;
    await run('That payment could not be recorded.', async () => {
      const recorded = await findRecorded(pending, get().order);
      if (recorded) finish(accept(recorded));
      else missing = true;
    });
    const amount = money(pending.payment.amount + pending.change);
    const givenBack =
      missing &&
      (await confirm({
        title: 'This payment is not recorded',
        message: `${amount} was taken. Give it back to the customer, or stay and record it.`,
        confirmLabel: 'It was given back',
        tone: 'danger',
      }));
    if (givenBack) set({ pending: null });
    return givenBack;
  }

  return { store, open, retry, settle, closePaid, putOnCredit, resolvePending, run };
}
