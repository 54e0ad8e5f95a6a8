// PayPal orders, captures and refunds. None of these throws: a failure is a result.
import { isAmount, r2 } from '@shared/money';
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

function moneyOf(amount: number, currency: unknown) {
  if (!isAmount(amount) || amount <= 0) throw new Error('The amount must be greater than zero.');
  const code = (trimmed(currency) || getConfig().currency).toUpperCase();
  // Rounding down would leave a fraction on the bill that PayPal can't be asked for.
  const value = WHOLE_UNIT_CURRENCIES.includes(code)
    ? String(Math.ceil(r2(amount)))
    : amount.toFixed(2);
  return { currency_code: code, value };
}

/**
 * Makes a request id that a retry repeats and a second payment of the same amount does not.
 * `amount` is negative for a refund. Refunds count under any method, because one that PayPal
 * refused is booked as cash although its id may be used up.
 */
function requestId(
  prefix: string,
  orderId: string | null,
  amount: number,
  currency: string,
): string {
  const sent = (value: number) =>
    Math.sign(value) * Number(moneyOf(Math.abs(value), currency).value);
  const earlier = sql<{ amount: number }>(
    `SELECT amount FROM payments
     WHERE order_id = ? AND (amount < 0 OR (method = 'paypal' AND amount > 0))`,
  )
    .all(orderId)
    .filter((payment) => sent(payment.amount) === sent(amount)).length;
  return `${prefix}-${Math.abs(amount).toFixed(2)}${earlier > 0 ? `-${earlier}` : ''}`;
}

const orderOf = (reply: Json) => ({
  providerOrderId: optionalText(reply.id),
  status: optionalText(reply.status),
});

const payerOf = (reply: Json) => ({
  payerEmail: optionalText(recordOf(reply.payer).email_address),
});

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
    const reply = await paypalRequest('/v2/checkout/orders', {
      requestId: requestId(orderId, orderId, input.amount, amount.currency_code),
      body: {
        intent: 'CAPTURE',
        purchase_units: [unit],
        payment_source: { paypal: { experience_context } },
      },
    });
    const link = recordsOf(reply.links).find(
      ({ rel }) => rel === 'payer-action' || rel === 'approve',
    );
    return { ok: true, ...orderOf(reply), approveUrl: optionalText(link?.href) };
  });

export const getPaymentOrder = (providerOrderId: string): Promise<PayPalOrderStatus> =>
  asResult(async () => {
    const reply = await paypalRequest(`/v2/checkout/orders/${pathSegment(providerOrderId)}`);
    return { ok: true, ...orderOf(reply), ...payerOf(reply) };
  });

export const capturePaymentOrder = (providerOrderId: string): Promise<PayPalCaptureResult> =>
  asResult(async () => {
    const reply = await paypalRequest(
      `/v2/checkout/orders/${pathSegment(providerOrderId)}/capture`,
      { requestId: `cap-${providerOrderId}`, body: {} },
    );
    const [capture] = recordsOf(recordOf(recordsOf(reply.purchase_units)[0]?.payments).captures);
    const amount = Number(recordOf(capture?.amount).value) || 0;
    const ok = reply.status === 'COMPLETED' && capture?.status === 'COMPLETED' && amount > 0;
    const status = optionalText(capture?.status) ?? optionalText(reply.status) ?? 'unknown';
    return {
      ok,
      ...orderOf(reply),
      ...payerOf(reply),
      ...(capture && { captureId: optionalText(capture.id), capturedAmount: amount }),
      ...(!ok && { error: `Payment status is ${status}; captured funds are not confirmed.` }),
    };
  });

const orderIdOfCapture = (captureId: string): string | null =>
  sql<{ orderId: string }>(
    `SELECT order_id AS orderId FROM payments WHERE method = 'paypal' AND reference = ? AND amount > 0`,
  ).get(captureId)?.orderId ?? null;

function refundOutcome(error: unknown): PayPalRefundResult['outcome'] {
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
    const amount = moneyOf(input.amount, input.currency);
    const orderId = orderIdOfCapture(captureId);
    const reply = await paypalRequest(path, {
      requestId: requestId(`ref-${captureId}`, orderId, -input.amount, amount.currency_code),
      // PayPal refuses an empty note.
      body: { amount, note_to_payer: trimmed(input.note).slice(0, 255) || undefined },
    });
    if (!reply.status) return { ok: false, outcome: 'unknown' };
    const ok = reply.status === 'COMPLETED' || reply.status === 'PENDING';
    return { ok, refundId: optionalText(reply.id) };
  } catch (error) {
    return { ok: false, error: failureText(error), outcome: refundOutcome(error) };
  }
}
