// The error a cashier sees when an order's status doesn't allow a step.
import { isStepAllowed, type OrderStep } from '@shared/order-steps';
import type { OrderStatus } from '@shared/routes/orders';

const CLOSED = 'This receipt is already closed and cannot be edited.';

/** Hold and resume never throw: they leave an order in any other status unchanged. */
type GuardedStep = Exclude<OrderStep, 'hold' | 'resume'>;

const MESSAGES: Record<GuardedStep, Partial<Record<OrderStatus, string>> & { default: string }> = {
  save: { default: CLOSED },
  tender: {
    paid: 'This receipt is already fully paid.',
    void: 'This receipt was voided.',
    default: CLOSED,
  },
  putOnCredit: {
    credit: 'This bill is already on pay later.',
    default: 'Only an unpaid bill can be put on pay later.',
  },
  void: {
    paid: 'Paid receipts must be refunded, not voided.',
    credit:
      'The goods on a pay-later bill have already left the shop. Collect the balance instead.',
    default: CLOSED,
  },
  refund: { default: 'Only a paid receipt can be refunded.' },
};

export function assertStepAllowed(step: GuardedStep, status: OrderStatus): void {
  if (isStepAllowed(step, status)) return;
  throw new Error(MESSAGES[step][status] ?? MESSAGES[step].default);
}
