// The modal that takes payment for a ticket or for a share of it.

import { BALANCE_TOLERANCE } from '@shared/money';
import type { Order } from '@shared/routes/orders';
import { useLayoutEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { money } from '../../lib/format';
import { useHoldAutoLock } from '../../state';
import { Badge, Modal } from '../../ui';
import { useCart } from '../cart/cart';
import { isShare, type PaymentOptions, payableOf } from './bill';
import { CashStage } from './CashStage';
import { ChooseStage } from './ChooseStage';
import { CreditStage } from './CreditStage';
import { DoneStage } from './DoneStage';
import { createPayment, type PaymentState } from './payment';

export interface PaymentModalProps {
  open: boolean;
  onClose: () => void;
  /** Called when the order is fully paid or put on pay later. */
  onPaid: (order: Order) => void;
  /** The seat whose share is paid. */
  seat?: number | null;
  /** The amount of a share, charged instead of the whole ticket. */
  amountOverride?: number;
  /** Stored with every payment taken here. */
  tenderMeta?: Record<string, unknown>;
}

function subtitleOf(
  { seat }: PaymentOptions,
  orderNo: string | null,
  table: string | null,
): string {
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
  const { stage, busy, pending, outcome, options } = state;
  const table = useCart((cart) => cart.tableLabel);
  const customer = useCart((cart) => cart.customerName);
  const cartNo = useCart((cart) => cart.orderNo);
  const orderNo = state.order?.orderNo ?? cartNo;
  useHoldAutoLock(open && stage !== 'done');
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
    if (await payment.resolvePending()) props.onClose();
  }

  function close() {
    if (busy) return;
    if (pending) {
      void leaveUnrecorded();
      return;
    }
    // Clear immediately, so that the next scan starts a new sale.
    const settled = outcome && (outcome.onCredit || outcome.balanceDue <= BALANCE_TOLERANCE);
    if (settled && !isShare(options)) useCart.getState().clear();
    props.onClose();
  }

  async function back() {
    if (await payment.resolvePending()) payment.store.setState({ stage: 'choose' });
  }

  const common = {
    payable: payableOf(state),
    busy: busy || !state.billReady,
    unrecorded: pending !== null,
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
      subtitle={subtitleOf(options, orderNo, table)}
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
        <DoneStage outcome={outcome} seat={options.seat} onClose={close} />
      )}
    </Modal>
  );
}
