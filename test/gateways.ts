// Stand-ins for PayPal and Razorpay. They replace `fetch` for those firms' addresses only.
import { toBuffer } from 'qrcode';
import sharp from 'sharp';

/**
 * The order of the keys matters here and in UPI_KEYS: `Object.values` passes them to `basic`,
 * which needs the id before the secret.
 */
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

interface UpiCode extends Body {
  id: string;
  status: string;
  close_reason?: string;
  items: UpiPayment[];
}

/**
 * Joins the parts with a colon, as HTTP basic authentication wants: `basic('a', 'b')` gives "Basic
 * YTpi".
 */
const basic = (...pair: string[]) => `Basic ${btoa(pair.join(':'))}`;
const json = (body: unknown, status = 200) => Response.json(body, { status });

interface PayPalOrder {
  id: string;
  status: string;
  amount?: Money;
  captures: { id: string; status: string; amount?: Money }[];
}

function createPayPal() {
  const orders: PayPalOrder[] = [];
  const refunds: (Money | undefined)[] = [];
  /** With "REFUSED", a capture is refused and the order stays approved, as for a declined card. */
  const options = { captureStatus: 'COMPLETED', tokenSeconds: 3600 };
  // Holds the live order or refund under its request id, not the response that was sent. Requests
  // without an id are never stored, so looking up null finds nothing.
  const results = new Map<string | null, object>();

  // Ids count up from the array's length, so removing an order would make a later id repeat. The
  // returned object is the one in `orders`, which `approve` and a capture then change in place.
  function createOrder(amount?: Money): PayPalOrder {
    const id = `PP${orders.length + 1}`;
    const order = { id, status: 'PAYER_ACTION_REQUIRED', amount, captures: [] };
    orders.push(order);
    return order;
  }

  /** Returns the order or the refund that the request is about, or null to refuse it. */
  function handle({ path, body }: GatewayRequest): object | null {
    if (path === '/v2/checkout/orders') return createOrder(body.purchase_units?.[0]?.amount);
    if (/^\/v2\/payments\/captures\/\w+\/refund$/.test(path)) {
      // `push` returns the new length, so the first refund is REF1. A refund without an amount is
      // recorded as undefined.
      return { id: `REF${refunds.push(body.amount)}`, status: 'COMPLETED' };
    }
    // "/v2/checkout/orders/PP1/capture" gives the id PP1 and a truthy `isCapture`. Without the
    // suffix the order is returned unchanged. A path that doesn't match leaves the id undefined,
    // which finds no order and ends as null.
    const [, id, isCapture] = /^\/v2\/checkout\/orders\/(\w+)(\/capture)?$/.exec(path) ?? [];
    const order = orders.find((candidate) => candidate.id === id);
    if (!order || !isCapture) return order ?? null;
    // An order can be captured only once: afterwards it is COMPLETED, so a capture under a new
    // request id is refused. A repeat under the old id doesn't get this far, because `respond`
    // finds its result first.
    if (order.status !== 'APPROVED' || options.captureStatus === 'REFUSED') return null;
    order.status = 'COMPLETED';
    order.captures = [{ id: `CAP${id}`, status: options.captureStatus, amount: order.amount }];
    return order;
  }

  /** Like the real service, leaves out most of an order unless all of it is asked for. */
  function describe(result: object, isFull: boolean): object {
    // Every order has `captures`, even when empty, so only refunds leave here.
    if (!('captures' in result)) return result;
    const { id, status, captures } = result as PayPalOrder;
    const href = `https://www.sandbox.paypal.com/checkoutnow?token=${id}`;
    const links = [
      { rel: 'self' },
      ...(captures.length > 0 ? [] : [{ rel: 'payer-action', href }]),
    ];
    return { id, status, links, ...(isFull && { purchase_units: [{ payments: { captures } }] }) };
  }

  function respond(request: GatewayRequest, headers: Headers): Response {
    const authorization = headers.get('authorization');
    if (request.path === '/v1/oauth2/token') {
      if (authorization !== basic(...Object.values(PAYPAL_ACCOUNT))) return json({}, 401);
      return json({ access_token: 'token', expires_in: options.tokenSeconds });
    }
    if (authorization !== 'Bearer token') return json({}, 401);
    // A repeated request id gets what its first request made, as that is by now.
    const result = results.get(request.requestId) ?? handle(request);
    // Refusals aren't stored, so a request refused before the customer approved can succeed later
    // under the same id.
    if (!result) return json({ message: 'Invalid', details: [{ description: 'Refused.' }] }, 422);
    if (request.requestId) results.set(request.requestId, result);
    // Requests without an id get the captures too. Those with an id must ask for them in the
    // `prefer` header.
    const isFull = !request.requestId || headers.get('prefer') === 'return=representation';
    return json(describe(result, isFull));
  }

  /** The customer approves an order, by default the newest. */
  const approve = (order = orders.at(-1)) => Object.assign(order ?? {}, { status: 'APPROVED' });
  return { orders, refunds, options, approve, respond };
}

function createRazorpay() {
  const codes: UpiCode[] = [];

  function respond({ path, body }: GatewayRequest, headers: Headers): Response {
    if (headers.get('authorization') !== basic(...Object.values(UPI_KEYS))) return json({}, 401);
    // "/v1/payments/qr_codes/qr_1/close" splits into six parts, the first empty, so slicing off
    // four leaves "qr_1" and "close".
    const [id, action] = path.split('/').slice(4);
    // With neither an id nor an amount, the request is taken as a search, which finds nothing.
    if (!id && !body.payment_amount) return json({ items: [] });
    // The body is spread first, so it can't replace the id, status or items. The new code is last
    // in the list, where the next line picks it up.
    if (!id) codes.push({ ...body, id: `qr_${codes.length + 1}`, status: 'active', items: [] });
    const code = id ? codes.find((candidate) => candidate.id === id) : codes.at(-1);
    if (!code) return json({ error: { description: 'No such code.' } }, 400);
    // Closing by request sets no `close_reason`, which tells it apart from a code closed by
    // payment.
    if (action === 'close') code.status = 'closed';
    return json({ ...code, image_url: `https://rzp.io/i/${code.id}` });
  }

  /** The customer pays the newest code, by default in full. A code that is paid closes. */
  function pay(paise?: number, status = 'captured'): void {
    const code = codes.at(-1);
    if (code?.status !== 'active') throw new Error('No code is open.');
    const n = code.items.length + 1;
    const price = code.payment_amount ?? 0;
    const amount = paise ?? price;
    code.items.push({
      id: `pay_${n}`,
      amount,
      status,
      vpa: 'ana@bank',
      acquirer_data: { rrn: `UTR${n}` },
    });
    // Part payments add up. At a price of 1000, `pay(400)` leaves the code open and `pay(600)`
    // then closes it as paid.
    const paid = code.items.reduce((sum, item) => sum + item.amount, 0);
    if (paid >= price) Object.assign(code, { status: 'closed', close_reason: 'paid' });
  }
  return { codes, pay, respond };
}

/** Razorpay's picture is a tall poster, on which a dense code takes up little space. */
async function drawPoster(url: string): Promise<Buffer> {
  const text = `upi://pay?ver=01&mode=15&pa=rpy.payto000000000000001@bank&pn=Corner%20Pantry&tr=RZPY${url}&tn=Payment%20to%20Corner%20Pantry&cu=INR&mc=5411&qrMedium=04`;
  const code = await toBuffer(text, { width: 380, margin: 0 });
  // The code covers 380 × 380 of 674 × 1644 pixels, about 13% of the poster. It ends at 526 across
  // and 1038 down, so it fits inside.
  const poster = { width: 674, height: 1644, channels: 3, background: '#ffffff' } as const;
  return sharp({ create: poster })
    .composite([{ input: code, left: 146, top: 658 }])
    .png()
    .toBuffer();
}

export type TestGateways = ReturnType<typeof startGateways>;

/**
 * Replaces the global `fetch` for the whole process until `stop` puts back the one found here.
 * Call `stop` even when a test fails, or later tests keep talking to these gateways.
 */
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
    // Pictures are answered before anything is recorded, so they neither appear in `requests` nor
    // pass through `intercept`.
    if (host === 'rzp.io') {
      const picture = new Uint8Array(await drawPoster(href));
      return new Response(picture, { headers: { 'content-type': 'image/png' } });
    }
    const isPayPal = /^api-m(\.sandbox)?\.paypal\.com$/.test(host);
    if (!isPayPal && host !== 'api.razorpay.com') return realFetch(input, init);
    const headers = new Headers(init?.headers);
    const text = String(init?.body);
    // Only JSON objects are parsed. A missing body becomes the text "undefined" and, like a
    // form-encoded one, counts as empty.
    const body: Body = text.startsWith('{') ? JSON.parse(text) : {};
    const request = { host, path, body, requestId: headers.get('paypal-request-id') };
    // Recorded before `intercept` runs, so a request counts even if the test then loses it.
    gateways.requests.push(request);
    const { respond } = isPayPal ? gateways.paypal : gateways.razorpay;
    // The gateway acts only when `intercept` calls the callback. Throwing after the call loses the
    // response to work that was done; throwing without calling it loses the request itself.
    return gateways.intercept(path, () => respond(request, headers));
  };
  return gateways;
}
