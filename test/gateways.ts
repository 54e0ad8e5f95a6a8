// Stand-ins for PayPal and Razorpay. They replace `fetch` for those firms' addresses only.
import { toBuffer } from 'qrcode';

export const PAYPAL_ACCOUNT = { clientId: 'shop-client', clientSecret: 'paypal-s3cret' };
export const UPI_KEYS = { keyId: 'rzp_test_Shop1234', keySecret: 'razorpay-s3cret' };

interface Money {
  value: string;
  currency_code: string;
}

interface Body {
  purchase_units?: { amount: Money }[];
  amount?: Money;
  payment_amount?: number;
  close_by?: number;
}

interface GatewayRequest {
  host: string;
  path: string;
  requestId: string | null;
  body: Body;
}

interface UpiPayment {
  id: string;
  amount: number;
  status: string;
  vpa: string;
  acquirer_data: { rrn: string };
}

const basic = (...pair: string[]) => `Basic ${btoa(pair.join(':'))}`;
const json = (body: unknown, status = 200) => Response.json(body, { status });

function createPayPal() {
  const orders: { id: string; status: string; amount?: Money }[] = [];
  const refunds: (Money | undefined)[] = [];
  const options = { captureStatus: 'COMPLETED', tokenSeconds: 3600 };
  const firstResponses = new Map<string | null, unknown>();

  function handle({ path, body }: GatewayRequest): object | null {
    if (path === '/v2/checkout/orders') {
      const id = `PP${orders.length + 1}`;
      orders.push({
        id,
        status: 'PAYER_ACTION_REQUIRED',
        amount: body.purchase_units?.[0]?.amount,
      });
      const href = `https://www.sandbox.paypal.com/checkoutnow?token=${id}`;
      return { ...orders.at(-1), links: [{ rel: 'self' }, { rel: 'payer-action', href }] };
    }
    if (/^\/v2\/payments\/captures\/\w+\/refund$/.test(path)) {
      return { id: `REF${refunds.push(body.amount)}`, status: 'COMPLETED' };
    }
    const [, id, isCapture] = /^\/v2\/checkout\/orders\/(\w+)(\/capture)?$/.exec(path) ?? [];
    const order = orders.find((candidate) => candidate.id === id);
    if (!order || !isCapture) return order ?? null;
    if (order.status !== 'APPROVED') return null;
    order.status = 'COMPLETED';
    const captures = [{ id: `CAP${id}`, status: options.captureStatus, amount: order.amount }];
    return { ...order, purchase_units: [{ payments: { captures } }] };
  }

  function respond(request: GatewayRequest, authorization: string | null): Response {
    if (request.path === '/v1/oauth2/token') {
      if (authorization !== basic(...Object.values(PAYPAL_ACCOUNT))) return json({}, 401);
      return json({ access_token: 'token', expires_in: options.tokenSeconds });
    }
    if (authorization !== 'Bearer token') return json({}, 401);
    // Like the real service, a repeated request id gets its first response.
    const response = firstResponses.get(request.requestId) ?? handle(request);
    if (!response) return json({ message: 'Invalid', details: [{ description: 'Refused.' }] }, 422);
    if (request.requestId) firstResponses.set(request.requestId, response);
    return json(response);
  }

  /** The customer approves the newest order. */
  const approve = () => Object.assign(orders.at(-1) ?? {}, { status: 'APPROVED' });
  return { orders, refunds, options, approve, respond };
}

function createRazorpay() {
  const codes: (Body & { id: string; status: string; items: UpiPayment[] })[] = [];

  function respond({ path, body }: GatewayRequest, authorization: string | null): Response {
    if (authorization !== basic(...Object.values(UPI_KEYS))) return json({}, 401);
    const [id, action] = path.split('/').slice(4);
    if (!id && !body.payment_amount) return json({ items: [] });
    if (!id) codes.push({ ...body, id: `qr_${codes.length + 1}`, status: 'active', items: [] });
    const code = id ? codes.find((candidate) => candidate.id === id) : codes.at(-1);
    if (!code) return json({ error: { description: 'No such code.' } }, 400);
    if (action === 'close') code.status = 'closed';
    return json({ ...code, image_url: `https://rzp.io/i/${code.id}` });
  }

  /** The customer pays the newest code, by default in full. */
  function pay(paise?: number, status = 'captured'): void {
    const code = codes.at(-1);
    if (code?.status !== 'active') throw new Error('No code is open.');
    const n = code.items.length + 1;
    const amount = paise ?? code.payment_amount ?? 0;
    code.items.push({
      id: `pay_${n}`,
      amount,
      status,
      vpa: 'ana@bank',
      acquirer_data: { rrn: `UTR${n}` },
    });
  }
  return { codes, pay, respond };
}

export type TestGateways = ReturnType<typeof startGateways>;

export function startGateways() {
  const realFetch = globalThis.fetch;
  const gateways = {
    paypal: createPayPal(),
    razorpay: createRazorpay(),
    requests: [] as GatewayRequest[],
    /** Wraps each request, so that a test can delay it or lose its response. */
    intercept: async (_path: string, respond: () => Response) => respond(),
    stop() {
      globalThis.fetch = realFetch;
    },
  };
  globalThis.fetch = async (input, init) => {
    const { host, pathname: path, href } = new URL(input instanceof Request ? input.url : input);
    if (host === 'rzp.io') {
      const picture = new Uint8Array(await toBuffer(href, { width: 400 }));
      return new Response(picture, { headers: { 'content-type': 'image/png' } });
    }
    const isPayPal = /^api-m(\.sandbox)?\.paypal\.com$/.test(host);
    if (!isPayPal && host !== 'api.razorpay.com') return realFetch(input, init);
    const headers = new Headers(init?.headers);
    const text = String(init?.body);
    const body: Body = text.startsWith('{') ? JSON.parse(text) : {};
    const request = { host, path, body, requestId: headers.get('paypal-request-id') };
    gateways.requests.push(request);
    const { respond } = isPayPal ? gateways.paypal : gateways.razorpay;
    return gateways.intercept(path, () => respond(request, headers.get('authorization')));
  };
  return gateways;
}
