// What can be done with a saved order: reprint it, save it, void it or bring it to the register.
import { describeGivenBack, splitPayments } from '@shared/given-back';
import { isStepAllowed, isUnsettled } from '@shared/order-steps';
import type { Order } from '@shared/routes/orders';
import { clearIfSettled, hasUnsavedChanges, swapTicket, useCart } from '../../features/cart/cart';
import { claimOnline, releaseOnline } from '../../features/cart/online-orders';
import { holdOrder } from '../../features/cart/park';
import { setAside } from '../../features/cart/set-aside';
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
      message: `Voiding it gives back ${givenBack}.`,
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

/** Puts a website order on the register. Returns false if the current ticket stays. */
export async function continueBilling({ id }: Order): Promise<boolean> {
  const cart = useCart.getState();
  const isAnotherTicket = cart.orderId !== id;
  if (isAnotherTicket && cart.lines.length > 0) {
    const confirmed = await confirm({
      title: 'Replace the current ticket?',
      message:
        'The register already has items on it. Park or clear that ticket before continuing this one.',
      confirmLabel: 'Discard current and continue',
      tone: 'danger',
    });
    if (!confirmed) return false;
  }

  await claimOnline(id);
  const resumed = await api.orders.resume(id).catch((error) => {
    releaseOnline(id);
    throw error;
  });
  if (!resumed || !isUnsettled(resumed.status)) {
    throw new Error('It was settled or closed on another screen.');
  }
  // It is on the register already, and the stored version lacks what was rung up since.
  if (!isAnotherTicket && hasUnsavedChanges()) return true;
  return swapTicket(async () => {
    if (isAnotherTicket && !(await setAside())) {
      await holdOrder(id);
      return false;
    }
    cart.clear();
    await cart.hydrateFrom(id);
    return true;
  });
}
