// The order behind the split bill: saved on opening, and read again after each share.
import { splitPayments } from '@shared/given-back';
import { isUnsettled } from '@shared/order-steps';
import type { Order } from '@shared/routes/orders';
import { useEffect, useEffectEvent, useState } from 'react';
import { useCart } from '../../../features/cart/cart';
import { saveUpToDate } from '../../../features/cart/catch-up';
import { contentOf } from '../../../features/cart/order-content';
import { attach } from '../../../features/payment';
import { api } from '../../../lib/api';
import { toast, useAction } from '../../../state';
import type { Share } from './shares';

export interface SplitBillProps {
  open: boolean;
  onClose: () => void;
  /** Called once, when the whole order is paid or put on pay later. */
  onPaid: (order: Order) => void;
}

const CHANGED = 'Another screen has changed this bill or taken a payment for it.';

export function useSplitBill({ open, onClose, onPaid }: SplitBillProps) {
  const [order, setOrder] = useState<Order | null>(null);
  const [share, setShare] = useState<Share | null>(null);

  const opening = useAction(
    () => saveUpToDate({ status: 'tendering', tip: useCart.getState().tip }),
    { failure: 'Could not open the bill.', onDone: setOrder },
  );
  const start = useEffectEvent(async () => {
    setOrder(null);
    if (!(await opening.run())) onClose();
  });
  useEffect(() => {
    if (open) void start();
  }, [open]);

  function announce(settled: Order) {
    setOrder(settled);
    if (settled.status === 'paid' || settled.status === 'credit') onPaid(settled);
    if (settled.status === 'paid') toast.success(`Table settled — receipt ${settled.orderNo}.`);
  }

  function finish() {
    useCart.getState().clear();
    setShare(null);
    onClose();
  }

  /** The last share was paid. The payment's result stays up while there is change to hand over. */
  function onSettled(settled: Order) {
    announce(settled);
    // A card can be approved after the dialog was closed; the recorder then handles the ticket.
    const hasChange =
      settled.payments.at(-1)?.meta.change || splitPayments(settled).givenBack.length > 0;
    if (open && settled.status === 'paid' && !hasChange) finish();
  }

  /** Reads the order again, then opens the payment of a share, unless that share is out of date. */
  const reread = useAction(async (id: string, next?: Share) => {
    const stored = await api.orders.get(id);
    if (!stored) return;
    if (!isUnsettled(stored.status)) {
      announce(stored);
      return finish();
    }
    setOrder(stored);
    const { storedContent, paid, hydrateFrom } = useCart.getState();
    const isEdited = contentOf(stored) !== storedContent;
    // Taking only the revision of another screen's edit would let the next save undo that edit.
    if (isEdited) await hydrateFrom(id, { keepsChanges: true });
    else attach(stored);
    if (!next) return;
    if (isEdited || stored.paid !== paid) toast.info(CHANGED, 'Choose the share again.');
    else setShare(next);
  });

  // A card can be approved after its dialog was closed, and that share must not be offered again.
  const paid = useCart((cart) => cart.paid);
  const onPaidChange = useEffectEvent((amount: number) => {
    if (open && order && !share && amount > order.paid) void reread.run(order.id);
  });
  useEffect(() => onPaidChange(paid), [paid]);

  function closeShare() {
    if (!order) return;
    if (!isUnsettled(order.status)) return finish();
    setShare(null);
    void reread.run(order.id);
  }

  const take = (next: Share) => order && void reread.run(order.id, next);

  return { order, busy: !order || reread.busy, share, take, closeShare, onSettled };
}
