// What can be done with a saved order: reprint it, save it or void it.
import { describeGivenBack, splitPayments } from '@shared/given-back';
import { isStepAllowed } from '@shared/order-steps';
import type { Order } from '@shared/routes/orders';
import { clearIfSettled } from '../../features/cart/catch-up';
import { attemptOn } from '../../features/payment';
import { api } from '../../lib/api';
import { money } from '../../lib/format';
import { confirm, requestOverride, toast } from '../../state';

export async function requireOrder(id: string): Promise<Order> {
  const order = await api.orders.get(id);
  if (!order) throw new Error('Receipt not found.');
  return order;
}

export async function reprint({ id }: Order): Promise<void> {
  const result = await api.print.receipt(id, { copy: 'customer' });
  if (result.ok) toast.success('Customer copy sent to the printer.');
  else toast.error('The printer did not respond.', result.error);
}

export async function savePdf({ id }: Order): Promise<void> {
  const path = await api.print.pdf(id);
  if (!path) return;
  toast.success('Saved as PDF.', path);
  void api.sys.showItem(path);
}

/** Returns what voiding the stored ticket gives back, in words. Throws if it can't be voided. */
async function readGivenBack(id: string): Promise<string> {
  if (attemptOn(id)) {
    throw new Error('A payment on this receipt is still open. Finish or cancel it first.');
  }
  const order = await requireOrder(id);
  if (!isStepAllowed('void', order.status)) {
    throw new Error('It was settled or closed on another screen.');
  }
  return describeGivenBack(splitPayments({ ...order, status: 'void' }).givenBack, money);
}

/** Returns false if the user or the manager declined. */
export async function voidTicket({ id, orderNo }: Order): Promise<boolean> {
  const givenBack = await readGivenBack(id);
  const isAgreed =
    !givenBack ||
    (await confirm({
      title: 'Void a part-paid ticket?',
      // Named, because on a slow till the question can come up after another receipt was opened.
      message: `Voiding ${orderNo} gives back ${givenBack}.`,
      confirmLabel: 'Void it',
      tone: 'danger',
    }));
  const approver =
    isAgreed &&
    (await requestOverride(`Voiding receipt ${orderNo}`, 'manager', { orderId: id, amount: 0 }));
  if (!approver) return false;
  // Another till may have taken money for it since the question.
  if ((await readGivenBack(id)) !== givenBack) {
    throw new Error('A payment was taken on this receipt meanwhile. Check it and try again.');
  }
  await api.orders.void(id, `Voided by ${approver.name}`);
  toast.success('Receipt voided.', givenBack && `Give back ${givenBack}.`);
  // The ticket may still be on this till's register.
  await clearIfSettled(id);
  return true;
}
