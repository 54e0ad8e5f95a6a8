// PayPal orders, captures and refunds. None of these throws: a failure is a result.
import { createHash } from 'node:crypto';
import { isAmount, r2 } from '@shared/money';
import { paypalPaymentsOf } from '@shared/refunds';
import type { Order } from '@shared/routes/orders';
import type {
  PayPalCaptureResult,
  PayPalOrderInput,
  PayPalOrderResult,
  PayPalOrderStatus,
  PayPalRefundInput,
  PayPalRefundResult,
} from '@shared/routes/paypal';
import { type Json, recordOf, recordsOf, trimmed } from '@shared/values';
import { sql } from '../../database/sql';
import { failureText } from '../core/failure';
import { pinBusiness } from '../core/pin-business';
import { getOrder as getBill } from '../sales/orders';
import { hasEnded, saveAttempt } from '../sales/payment-attempts';
import { GatewayError, optionalText } from './http';
import { getConfig, paypalRequest } from './paypal-account';

/** PayPal refuses decimals in these. */
const WHOLE_UNIT_CURRENCIES = ['HUF', 'JPY', 'TWD'];

/** The payer's phone lands here. The till learns of the approval by polling, so it is a dummy. */
const LANDING_URL = 'https://example.com/orvane-pos';

async function asResult<Result>(work: () => Promise<Result>) {
  try {
    return await work();
  } catch (error) {
    return { ok: false, error: failureText(error) };
  }
}

/** An id with a slash or a dot segment would otherwise select another endpoint. */
function pathSegment(id: unknown): string {
  if (typeof id !== 'string' || /^\.{0,2}$/.test(id)) throw new Error('That is not a PayPal id.');
  return encodeURIComponent(id);
}

/** `refunded` is what was returned before: rounding each refund up would return more than was taken. */
function moneyOf(amount: number, currency: unknown, refunded = 0) {
  if (!isAmount(amount) || amount <= 0) throw new Error('The amount must be greater than zero.');
  const code = (trimmed(currency) || getConfig().currency).toUpperCase();
  // Rounding down would leave a fraction on the bill that PayPal can't be asked for.
  const value = WHOLE_UNIT_CURRENCIES.includes(code)
    ? String(Math.ceil(r2(refunded + amount)) - Math.ceil(refunded))
    : amount.toFixed(2);
  return { currency_code: code, value };
}

/**
 * The id of the request for an order. A retry of the same share repeats it; another share must not,
 * or it would be paid by the guest who approved the first one.
 */
function orderRequestId({ orderId, amount, share }: PayPalOrderInput): string {
  const row = sql<{ earlier: number }>(
    'SELECT COUNT(*) AS earlier FROM payments WHERE order_id = ?',
  ).get(orderId);
  const digest = share && createHash('sha256').update(share).digest('hex').slice(0, 8);
  return [orderId, amount.toFixed(2), digest, row?.earlier].filter(Boolean).join('-');
}

/**
 * The id of the request for a refund, which a retry repeats and a second refund of the same amount
 * does not. Refunds count under any method, because one that PayPal refused is booked as cash
 * although its id may be used up.
 */
function refundRequestId(captureId: string, amount: number, bill: Order | null): string {
  const earlier = bill?.payments.filter((payment) => -payment.amount === r2(amount)).length;
  return `ref-${captureId}-${amount.toFixed(2)}${earlier ? `-${earlier}` : ''}`;
}

const orderOf = (reply: Json) => ({
  providerOrderId: optionalText(reply.id),
  status: optionalText(reply.status),
});

const payerOf = (reply: Json) => ({
  payerEmail: optionalText(recordOf(reply.payer).email_address),
});

const captureIn = (reply: Json): Json | undefined =>
  recordsOf(recordOf(recordsOf(reply.purchase_units)[0]?.payments).captures)[0];

/** A capture with one of these has taken nothing, or has given it back. */
const REFUSED: readonly unknown[] = ['DECLINED', 'FAILED', 'REFUNDED'];

function captureResultOf(reply: Json): PayPalCaptureResult {
  const capture = captureIn(reply);
  const amount = Number(recordOf(capture?.amount).value) || 0;
  const ok = reply.status === 'COMPLETED' && capture?.status === 'COMPLETED' && amount > 0;
  const status = optionalText(capture?.status) ?? optionalText(reply.status) ?? 'unknown';
  return {
    ok,
    ...orderOf(reply),
    ...payerOf(reply),
    ...(capture && { captureId: optionalText(capture.id), capturedAmount: amount }),
    ...(!ok && {
      error: `Payment status is ${status}; captured funds are not confirmed.`,
      isOpen: !REFUSED.includes(capture?.status),
    }),
  };
}

const getOrder = (id: string): Promise<Json> =>
  paypalRequest(`/v2/checkout/orders/${pathSegment(id)}`);

/** An order that can't be paid any more, and has taken no money. */
async function isDead({ id, status }: Json): Promise<boolean> {
  if (status === 'COMPLETED') return captureResultOf(await getOrder(String(id))).isOpen === false;
  return status === 'VOIDED' || (status === 'APPROVED' && hasEnded(String(id)));
}

/** PayPal responds to a repeated request id with the order as it is now. */
async function requestOrder(id: string, body: Json): Promise<Json> {
  let reply = await paypalRequest('/v2/checkout/orders', { requestId: id, body });
  while (await isDead(reply)) {
    const requestId = `${id}-${reply.id}`;
    reply = await paypalRequest('/v2/checkout/orders', { requestId, body });
  }
  return reply;
}

export const createPaymentOrder = (input: PayPalOrderInput): Promise<PayPalOrderResult> =>
  asResult(async () => {
    const { orderId, orderNo } = input;
    const amount = moneyOf(input.amount, input.currency);
    const unit = {
      reference_id: orderId,
      invoice_id: `${orderNo}-${Date.now().toString(36)}`,
      description: (input.description || `Order ${orderNo}`).slice(0, 127),
      amount,
    };
    const experience_context = {
      user_action: 'PAY_NOW',
      shipping_preference: 'NO_SHIPPING',
      return_url: `${LANDING_URL}/return`,
      cancel_url: `${LANDING_URL}/cancel`,
    };
    const reply = await requestOrder(orderRequestId(input), {
      intent: 'CAPTURE',
      purchase_units: [unit],
      payment_source: { paypal: { experience_context } },
    });
    const link = recordsOf(reply.links).find(
      ({ rel }) => rel === 'payer-action' || rel === 'approve',
    );
    return { ok: true, ...orderOf(reply), approveUrl: optionalText(link?.href) };
  });

export const getPaymentOrder = (providerOrderId: string): Promise<PayPalOrderStatus> =>
  asResult(async () => {
    const reply = await getOrder(providerOrderId);
    const capture = captureIn(reply) && captureResultOf(reply);
    return { ok: true, ...orderOf(reply), ...payerOf(reply), ...(capture && { capture }) };
  });

export async function capturePaymentOrder(providerOrderId: string): Promise<PayPalCaptureResult> {
  const business = pinBusiness();
  try {
    const reply = await paypalRequest(
      `/v2/checkout/orders/${pathSegment(providerOrderId)}/capture`,
      { requestId: `cap-${providerOrderId}`, body: {}, isFull: true },
    );
    return captureResultOf(reply);
  } catch (error) {
    const isOpen = outcomeOf(error) !== undefined;
    // PayPal can go on reporting the order as approved, and a new try would charge the same card.
    if (!isOpen && business.isOpen()) {
      saveAttempt({ id: providerOrderId, revision: 0, attempt: null }, true);
    }
    return { ok: false, error: failureText(error), isOpen };
  }
}

export const orderIdOfCapture = (captureId: string): string | null =>
  sql<{ orderId: string }>(
    `SELECT order_id AS orderId FROM payments WHERE method = 'paypal' AND reference = ? AND amount > 0`,
  ).get(captureId)?.orderId ?? null;

/** Undefined if PayPal has refused the request. */
function outcomeOf(error: unknown): PayPalRefundResult['outcome'] {
  if (!(error instanceof GatewayError)) return 'unsent';
  const { status } = error;
  // PayPal answers 409 while an earlier request with the same id is still running.
  if (status === null || status < 400 || status >= 500 || status === 408 || status === 409) {
    return 'unknown';
  }
  return status === 401 || status === 429 ? 'unsent' : undefined;
}

export async function refundCapture(input: PayPalRefundInput): Promise<PayPalRefundResult> {
  try {
    const { captureId } = input;
    const path = `/v2/payments/captures/${pathSegment(captureId)}/refund`;
    const bill = getBill(orderIdOfCapture(captureId) ?? '');
    const taken = paypalPaymentsOf(bill).find(({ payment }) => payment.reference === captureId);
    const refunded = taken ? r2(taken.payment.amount - taken.left) : 0;
    const amount = moneyOf(input.amount, input.currency, refunded);
    const reply = await paypalRequest(path, {
      requestId: refundRequestId(captureId, input.amount, bill),
      // PayPal refuses an empty note.
      body: { amount, note_to_payer: trimmed(input.note).slice(0, 255) || undefined },
    });
    if (!reply.status) return { ok: false, outcome: 'unknown' };
    const ok = reply.status === 'COMPLETED' || reply.status === 'PENDING';
    return { ok, refundId: optionalText(reply.id) };
  } catch (error) {
    return { ok: false, error: failureText(error), outcome: outcomeOf(error) };
  }
}
