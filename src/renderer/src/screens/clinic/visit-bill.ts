// Turns a finished visit into an order, links the two, and puts the order on the register.
import { isUnsettled } from '@shared/order-steps';
import type { ClinicVisit } from '@shared/routes/clinic';
import type { Order, OrderHead } from '@shared/routes/orders';
import { clearIfSettled, swapTicket, useCart } from '../../features/cart/cart';
import { loadBill, openBill, releaseTicket } from '../../features/cart/open-bill';
import { api } from '../../lib/api';
import { unattachedBills } from './remembered';

const QUESTION = { title: 'Open this patient’s bill?', confirmLabel: 'Open bill' };

function assertUnsettled({ status, orderNo }: OrderHead): void {
  if (status === 'credit') throw new Error(`Bill ${orderNo} is on pay later. Collect it there.`);
  if (!isUnsettled(status)) throw new Error(`Bill ${orderNo} is already settled.`);
}

/** `voidedNo` is the number of the visit's voided bill, which still holds the plain line ids. */
async function saveBill(visit: ClinicVisit, voidedNo?: string | null): Promise<Order> {
  const { lines, customerName, note } = await api.clinic.billDraft(visit.id);
  const order = await api.orders.save({
    businessType: 'clinic',
    mode: 'retail',
    customerId: null,
    customerName,
    note,
    lines: lines.map(({ productId, name, qty, unitPrice, taxRate, note }, index) => ({
      // Line ids are unique across all orders, so these keep a visit from being billed twice.
      lineId: `${visit.id.slice(0, 8)}-${index}${voidedNo ? `-${voidedNo}` : ''}`,
      productId,
      name,
      qty,
      unitPrice,
      taxRate: taxRate ?? 0,
      notes: note ?? null,
    })),
  });
  unattachedBills.set(visit.id, order.id);
  return order;
}

/**
 * Continues with the order of an earlier attempt, if linking it failed. Returns null when the user
 * keeps the ticket that is on the register.
 */
export async function billVisit(visit: ClinicVisit): Promise<Order | null> {
  const earlierId = unattachedBills.get(visit.id);
  const earlier = earlierId ? await api.orders.get(earlierId) : null;
  await clearIfSettled(useCart.getState().orderId);
  if (!(await releaseTicket({ order: earlier }, QUESTION))) return null;

  const order =
    earlier && earlier.status !== 'void'
      ? earlier
      : await saveBill(visit, earlier?.orderNo ?? visit.orderNo);
  await api.clinic.attachBill(visit.id, order.id, order.orderNo);
  unattachedBills.set(visit.id, null);
  assertUnsettled(order);
  await swapTicket(() => loadBill({ order }));
  return order;
}

/** Brings back a linked bill that left the register, or never reached it. */
export async function reopenBill(visit: ClinicVisit): Promise<boolean> {
  const { items } = await api.orders.list({ search: visit.orderNo ?? '' });
  const candidates = await Promise.all(items.map(({ id }) => api.orders.get(id)));
  // The number alone won't do: two tills can give out the same one while they are offline.
  const order = candidates.find(
    (candidate) =>
      candidate?.orderNo === visit.orderNo &&
      (candidate?.customerName === visit.patient.name ||
        candidate?.items.some(({ id }) => id.startsWith(visit.id.slice(0, 8)))),
  );
  if (!order) throw new Error(`Bill ${visit.orderNo} has not reached this till yet.`);
  assertUnsettled(order);
  unattachedBills.set(visit.id, null);
  return openBill({ orderId: order.id }, QUESTION);
}
