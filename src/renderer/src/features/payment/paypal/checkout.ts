// Opens the PayPal order that a customer approves.
import { textOf } from '@shared/values';
import { quiet } from '../../../lib/api';
import { currencyCode } from '../../../lib/format';
import type { Ticket } from '../recorder/ticket';

/** A repeated request returns the order of an earlier try, which may be approved or paid by now. */
export const APPROVED: readonly unknown[] = ['APPROVED', 'COMPLETED'];

export async function createCheckout({ orderId, orderNo, payable, meta }: Ticket) {
  const { ok, error, providerOrderId, approveUrl, status } = await quiet('paypal:createOrder', {
    orderId,
    orderNo: orderNo ?? 'new',
    amount: payable,
    currency: currencyCode(),
    description: `Order ${orderNo}`,
    share: textOf(meta.share),
  });
  if (ok && providerOrderId && (approveUrl || APPROVED.includes(status)))
    return { providerOrderId, approveUrl };
  throw new Error(error ?? 'PayPal did not return a checkout link.');
}
