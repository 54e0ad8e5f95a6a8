// The one screen through which the till takes money for a ticket, or for one share of it.

import { BALANCE_TOLERANCE } from '@shared/money';
import type { Order } from '@shared/routes/orders';
import { useLayoutEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { money } from '../../lib/format';
import { Badge, Modal } from '../../ui';
import { useCart } from '../cart/cart';
import { isShare, type PaymentCall, payableOf } from './bill';
import { CashStage } from './CashStage';
import { ChooseStage } from './ChooseStage';
import { CreditStage } from './CreditStage';
import { DoneStage } from './DoneStage';
import { createPayment, type PaymentState } from './payment';

export interface PaymentModalProps {
  open: boolean;
  onClose: () => void;
  /** Called once the order is fully paid, and after it went on pay later. */
  onPaid: (order: Order) => void;
  /** The seat whose share is paid. */
  seat?: number | null;
  /** What a share comes to; with it the modal takes this amount in place of the whole ticket. */
  amountOverride?: number;
  /** Kept with every payment taken here. */
  tenderMeta?: Record<string, unknown>;
}

function subtitleOf({ seat }: PaymentCall, orderNo: string | null, table: string | null): string {
  if (seat !== null) return `Seat ${seat} share · ${table ?? ''}`;
  return orderNo ? `Receipt ${orderNo}` : 'New ticket';
}

function titleOf({ stage, outcome }: PaymentState): string {
  if (stage !== 'done') return 'Take payment';
  return outcome?.onCredit ? 'Saved to pay later' : 'Payment complete';
}

export function PaymentModal(props: PaymentModalProps) {
  const { open } = props;
  const [payment] = useState(createPayment);
  const state = useStore(payment.store);
  const { stage, busy, taken, outcome, call } = state;
  const table = useCart((cart) => cart.tableLabel);
  const customer = useCart((cart) => cart.customerName);
  const cartNo = useCart((cart) => cart.orderNo);
  const orderNo = state.order?.orderNo ?? cartNo;
  const latest = useRef(props);
  useLayoutEffect(() => {
    latest.current = props;
  });

  useLayoutEffect(() => {
    if (!open) return;
    const { seat = null, amountOverride: amount, tenderMeta: meta } = latest.current;
    const onPaid = (order: Order) => latest.current.onPaid(order);
    return payment.open({ seat, amount, meta, onPaid });
  }, [open, payment]);

  async function leaveUnrecorded() {
    if (await payment.release()) props.onClose();
  }

  function close() {
    if (busy) return;
    if (taken) {
      void leaveUnrecorded();
      return;
    }
    // At once: an item scanned a moment later belongs to the next sale.
    const settled = outcome && (outcome.onCredit || outcome.balanceDue <= BALANCE_TOLERANCE);
    if (settled && !isShare(call)) useCart.getState().clear();
    props.onClose();
  }

  async function back() {
    if (await payment.release()) payment.store.setState({ stage: 'choose' });
  }

  const common = {
    payable: payableOf(state),
    busy: busy || !state.checked,
    unrecorded: taken !== null,
    onBack: back,
  };
  return (
    <Modal
      open={open}
      onClose={close}
      dismissible={!busy}
      size="lg"
      icon={stage === 'done' ? 'check' : 'card'}
      title={titleOf(state)}
      subtitle={subtitleOf(call, orderNo, table)}
      badge={stage !== 'done' && <Badge>{money(payableOf(state))} due</Badge>}
    >
      {stage === 'choose' && <ChooseStage payment={payment} state={state} onClose={close} />}
      {stage === 'cash' && (
        <CashStage
          {...common}
          value={state.received}
          onChange={(received) => payment.store.setState({ received })}
          onSettle={(amount) => payment.settle({ method: 'cash', amount })}
        />
      )}
      {stage === 'credit' && (
        <CreditStage
          {...common}
          initialName={customer ?? ''}
          reference={orderNo ?? ''}
          alreadyPaid={state.bill.paid}
          paidNow={state.paidNow}
          onPaidNow={(paidNow) => payment.store.setState({ paidNow })}
          onSave={payment.putOnCredit}
        />
      )}
      {stage === 'done' && outcome && (
        <DoneStage outcome={outcome} seat={call.seat} onClose={close} />
      )}
    </Modal>
  );
}
