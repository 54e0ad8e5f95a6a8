// Single-use UPI QR codes from the shop's Razorpay account, which confirms their payment.
import { isAmount } from '@shared/money';
import { sumOf } from '@shared/numbers';
import type { TestResult } from '@shared/routes/call';
import type { UpiGatewayConfig, UpiGatewayQr, UpiGatewayQrStatus } from '@shared/routes/upi';
import { type Json, messageOf, parseJson, recordOf, recordsOf, trimmed } from '@shared/values';
import { openExternal } from '../../platform/links';
import { audit } from '../core/audit';
import { getSetting } from '../core/settings';
import { deleteSecret, getSecret, hasSecret, SECRET_KEYS, setSecret } from '../core/vault';
import { basicAuth, fetchText, optionalText } from './http';

const KEY_ID_FORM = /^rzp_(live|test)_[A-Za-z0-9]{8,}$/;
const QR_LIFETIME_S = 1200;

const isQrId = (id: unknown): boolean => typeof id === 'string' && /^qr_[A-Za-z0-9]+$/.test(id);

const apiBase = (): string =>
  (process.env.RAZORPAY_API_BASE || 'https://api.razorpay.com').replace(/\/+$/, '');

export function getConfig(): UpiGatewayConfig {
  const keyId = getSecret(SECRET_KEYS.upiKeyId) ?? '';
  const mode = (['live', 'test'] as const).find((name) => keyId.startsWith(`rzp_${name}_`)) ?? null;
  return {
    provider: 'razorpay',
    configured: keyId !== '' && hasSecret(SECRET_KEYS.upiKeySecret),
    keyId,
    mode,
  };
}

export function saveConfig(
  input: { keyId: string; keySecret?: string },
  userId: string,
): UpiGatewayConfig {
  const keyId = trimmed(input.keyId);
  const keySecret = trimmed(input.keySecret);
  if (!KEY_ID_FORM.test(keyId)) {
    throw new Error(
      'A Razorpay Key ID starts with rzp_live_ or rzp_test_. Copy it from Razorpay → Account & Settings → API Keys.',
    );
  }
  if (!keySecret && !hasSecret(SECRET_KEYS.upiKeySecret)) {
    throw new Error('Paste the Key Secret too. Razorpay shows it once, when the key is made.');
  }
  setSecret(SECRET_KEYS.upiKeyId, keyId);
  if (keySecret) setSecret(SECRET_KEYS.upiKeySecret, keySecret);
  const config = getConfig();
  const { provider, mode } = config;
  audit(userId, 'upi.gateway_connected', 'settings', null, { provider, mode });
  return config;
}

export function disconnect(userId: string): UpiGatewayConfig {
  for (const key of [SECRET_KEYS.upiKeyId, SECRET_KEYS.upiKeySecret].filter(hasSecret))
    deleteSecret(key);
  audit(userId, 'upi.gateway_disconnected', 'settings', null, { provider: 'razorpay' });
  return getConfig();
}

/** Returns a request function bound to the current keys, so a save can't mix two key pairs. */
function qrCodesClient() {
  const keyId = getSecret(SECRET_KEYS.upiKeyId);
  const keySecret = getSecret(SECRET_KEYS.upiKeySecret);
  if (!keyId || !keySecret) {
    throw new Error('Automatic UPI is not connected. A manager sets it up in Settings → Payments.');
  }
  const headers = {
    Authorization: basicAuth(keyId, keySecret),
    'Content-Type': 'application/json',
  };
  return async (method: 'GET' | 'POST', path: string, body?: Json): Promise<Json> => {
    const url = `${apiBase()}/v1/payments/qr_codes${path}`;
    const init = { method, headers, body: body && JSON.stringify(body) };
    const { ok, status, text } = await fetchText('Razorpay', url, init);
    const reply = recordOf(parseJson(text));
    if (ok) return reply;
    throw new Error(
      status === 401
        ? 'Razorpay did not accept the API key. Check the Key ID and Key Secret in Settings → Payments.'
        : (optionalText(recordOf(reply.error).description) ??
            `Razorpay answered with HTTP ${status}.`),
    );
  };
}

export async function testGateway(): Promise<TestResult> {
  const message =
    getConfig().mode === 'test'
      ? 'Connected in test mode — no real money moves.'
      : 'Connected. UPI payments will be confirmed automatically.';
  try {
    await qrCodesClient()('GET', '?count=1');
    return { ok: true, message };
  } catch (error) {
    return { ok: false, message: messageOf(error) };
  }
}

/** The window can't load outside addresses, so it gets the picture as a data URI. */
async function imageData(url: string): Promise<string | null> {
  try {
    const response = await fetch(url);
    const type = response.headers.get('content-type')?.split(';')[0] ?? '';
    const bytes = Buffer.from(await response.arrayBuffer());
    const isImage = response.ok && type.startsWith('image/');
    return isImage ? `data:${type};base64,${bytes.toString('base64')}` : null;
  } catch {
    // The screen then offers to open the picture in the browser.
    return null;
  }
}

export async function createQr(amount: number, reference: string): Promise<UpiGatewayQr> {
  if (getSetting('currency').toUpperCase() !== 'INR') {
    throw new Error('UPI only takes Indian rupees.');
  }
  const paise = Math.round(Number(amount) * 100);
  if (!isAmount(paise) || paise < 100) throw new Error('UPI payments start at ₹1.');
  const bill = trimmed(reference);
  const closeBy = Math.floor(Date.now() / 1000) + QR_LIFETIME_S;
  const reply = await qrCodesClient()('POST', '', {
    type: 'upi_qr',
    name: (getSetting('storeName') || 'Shop').slice(0, 40),
    usage: 'single_use',
    fixed_amount: true,
    payment_amount: paise,
    description: `Bill ${bill}`.slice(0, 100),
    close_by: closeBy,
    notes: { bill: bill.slice(0, 40), source: 'Pelluvo' },
  });
  if (!isQrId(reply.id)) throw new Error('Razorpay did not return a QR code.');
  const imageUrl = optionalText(reply.image_url) ?? '';
  return {
    id: String(reply.id),
    amount: (Number(reply.payment_amount) || paise) / 100,
    image: await imageData(imageUrl),
    imageUrl,
    expiresAt: (Number(reply.close_by) || closeBy) * 1000,
  };
}

export async function qrStatus(id: string): Promise<UpiGatewayQrStatus> {
  if (!isQrId(id)) throw new Error('That is not a Razorpay QR code.');
  const request = qrCodesClient();
  const code = await request('GET', `/${id}`);
  const { items } = await request('GET', `/${id}/payments`);
  const payments = recordsOf(items);
  const captured = payments.filter(({ status }) => status === 'captured');
  const paise = sumOf(captured, ({ amount }) => Number(amount) || 0);
  const isPaid = paise > 0 && paise >= Number(code.payment_amount ?? 0);
  const last = captured.at(-1);
  const bank = recordOf(last?.acquirer_data);
  // The customer has paid, but the payment isn't captured yet, or isn't even listed.
  const isPending =
    code.close_reason === 'paid' || payments.some(({ status }) => status === 'authorized');
  const isClosed = code.status === 'closed' && !isPending;
  return {
    state: isPaid ? 'paid' : isClosed ? 'closed' : 'waiting',
    amountReceived: paise / 100,
    paymentId: optionalText(last?.id) ?? null,
    utr: trimmed(bank.rrn) || trimmed(bank.upi_transaction_id) || null,
    vpa: optionalText(last?.vpa) ?? null,
  };
}

export async function closeQr(id: string): Promise<void> {
  if (!isQrId(id)) return;
  try {
    await qrCodesClient()('POST', `/${id}/close`);
  } catch {
    // A code that can't be closed expires by itself.
  }
}

export async function openQrPage(link: string): Promise<undefined> {
  const url = URL.parse(link);
  const isGateway = url?.hostname === 'rzp.io' || url?.hostname.endsWith('.razorpay.com');
  if (url?.protocol !== 'https:' || !isGateway) throw new Error('That is not a Razorpay link.');
  await openExternal(url.href);
}
