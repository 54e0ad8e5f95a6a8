// The order behind the split bill: saved on opening, and read again after each share.
import { isUnsettled } from '@shared/order-steps';
import type { Order } from '@shared/routes/orders';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useCart } from '../../../features/cart/cart';
import { contentOf } from '../../../features/cart/order-content';
import { saveTicket } from '../../../features/cart/save-ticket';
import { attach } from '../../../features/payment';
import { api, quiet } from '../../../lib/api';
import { toast, toastFailure, useAction } from '../../../state';
import { prepareBill } from '../bill-steps';
import { remainingOf, type Share } from './shares';

export interface SplitBillProps {
  open: boolean;
  onClose: () => void;
  /** Called once, when the whole order is paid or put on pay later. */
  onPaid: (order: Order) => void;
}

export function useSplitBill({ open, onClose, onPaid }: SplitBillProps) {
  const [order, setOrder] = useState<Order | null>(null);
  const [share, setShare] = useState<Share | null>(null);
  /** What the bill still owed on screen when the share was chosen. */
  const dueThen = useRef(0);
  /** Resolves to whether the bill could be opened. A share can be chosen before that. */
  const opening = useRef(Promise.resolve(false));

  function leave() {
    setShare(null);
    onClose();
  }

  const start = useEffectEvent(async (isOpen: () => boolean) => {
    const isPayable = await prepareBill(isOpen);
    if (!isOpen()) return false;
    const { tip } = useCart.getState();
    const saving = isPayable && saveTicket({ status: 'tendering', tip });
    const saved =
      saving && (await saving.catch((error) => toastFailure(error, 'Could not open the bill.')));
    if (!isOpen()) return false;
    if (saved) setOrder(saved);
    else leave();
    return Boolean(saved);
  });
  useEffect(() => {
    if (!open) return;
    let isOpen = true;
    setOrder(null);
    opening.current = start(() => isOpen);
    return () => {
      isOpen = false;
    };
  }, [open]);

  function announce(settled: Order) {
    setOrder(settled);
    if (settled.status === 'paid' || settled.status === 'credit') onPaid(settled);
    if (settled.status === 'paid') toast.success(`Table settled — receipt ${settled.orderNo}.`);
  }

  function finish({ id }: Order) {
    // What was rung up during the payment is on a ticket of its own.
    if (useCart.getState().orderId === id) useCart.getState().clear();
    leave();
  }

  function onSettled(settled: Order) {
    announce(settled);
    // A card can be approved after its dialog was closed. Otherwise that stays up with the result.
    if (open && !share) finish(settled);
  }

  const reread = useAction(async (id: string) => {
    const stored = await api.orders.get(id);
    if (!stored) return;
    if (!isUnsettled(stored.status)) {
      announce(stored);
      return finish(stored);
    }
    setOrder(stored);
    const { storedContent, hydrateFrom } = useCart.getState();
    // Taking only the revision of another screen's edit would let the next save undo that edit.
    if (contentOf(stored) === storedContent) attach(stored);
    else await hydrateFrom(id, { keepsChanges: true });
  });

  // A card can be approved after its dialog was closed, and that share must not be offered again.
  const paid = useCart((cart) => cart.paid);
  const onPaidChange = useEffectEvent((amount: number) => {
    if (open && order && !share && amount > order.paid) void reread.run(order.id);
  });
  useEffect(() => onPaidChange(paid), [paid]);

  function take(next: Share, due: number) {
    dueThen.current = due;
    setShare(next);
  }

  /** Returns whether the share that was chosen still fits the bill. */
  async function checkShare(): Promise<boolean> {
    if (!(await opening.current)) return false;
    const { orderId, storedContent } = useCart.getState();
    const stored = orderId && (await quiet('orders:get', { id: orderId }).catch(() => null));
    // The payment itself says that a bill was settled, or can't be read.
    if (!stored || !isUnsettled(stored.status)) return true;
    const isSame = contentOf(stored) === storedContent && remainingOf(stored) === dueThen.current;
    if (!isSame) toast.info('This bill has just changed.', 'Choose the share again.');
    return isSame;
  }

  function closeShare() {
    if (order && !isUnsettled(order.status)) return finish(order);
    setShare(null);
    if (order) void reread.run(order.id);
  }

  // Until the order has been read, nobody knows which of its shares are paid.
  const busy = reread.busy || (!order && paid > 0);
  return { order, busy, share, take, checkShare, closeShare, onSettled };
}
