// Website orders: placing one with a secret key, its booking details, and the tills' claims on it.
import { isUnsettled } from '@shared/order-steps';
import type { OrderStatus } from '@shared/routes/orders';
import type { OnlineOrderDetails } from '@shared/routes/website';
import { listOf, recordOf } from '@shared/values';
import type { VendorDb } from '../../db';
import { HttpError, textField } from '../../http';
import {
  type Context,
  page,
  publicRoute,
  type Service,
  type ShopContext,
  shopRoute,
} from '../../router';
import { newId } from '../../secrets';
import { getLiveRecord, putLiveRecord } from '../live';
import { listBranches } from './branches';
import { assertScope, authenticateKey, type WebsiteKey } from './keys';
import { orderRows } from './order-rows';

/** A till that was switched off can't release its claim. Each new claim renews it. */
const CLAIM_MS = 30 * 60_000;

/**
 * A row of `website_orders`. `details` is JSON text, and the last three fields are the claim: all
 * null while no till has ever claimed the order or after a release.
 */
interface WebsiteOrder {
  id: string;
  shopId: string;
  branchId: string;
  details: string;
  terminal: string | null;
  terminalName: string | null;
  claimedAt: number | null;
}

/**
 * Already filters by shop, so the shop id must be the first parameter and callers append further
 * conditions with AND.
 */
const SELECT = `SELECT id, shop_id AS shopId, branch_id AS branchId, details, terminal,
  terminal_name AS terminalName, claimed_at AS claimedAt FROM website_orders WHERE shop_id = ?`;

/**
 * The lookup is bound to the shop, so another shop's order id gives the same 404 as an unknown
 * one.
 */
function requireOrder(db: VendorDb, shopId: string, id: unknown): WebsiteOrder {
  const order = db.get<WebsiteOrder>(`${SELECT} AND id = ?`, shopId, textField(id));
  if (!order) throw new HttpError(404, 'There is no such website order.');
  return order;
}

/** The order as the tills last shared it. */
function summaryOf(db: VendorDb, { id, shopId }: Pick<WebsiteOrder, 'id' | 'shopId'>) {
  // Status and amounts live in the shared order record, not in `website_orders`. A booking whose
  // record has no order row left is therefore reported as deleted, even though its own row still
  // exists.
  const row = getLiveRecord(db, shopId, 'orders', id)?.rows.orders?.[0];
  if (!row) throw new HttpError(404, 'This order has been deleted.');
  return {
    id,
    orderNo: row.order_no,
    status: row.status as OrderStatus,
    total: row.total,
    paid: row.paid,
  };
}

/**
 * An empty list means the key is good for every branch, not for none.
 */
const mayUseBranch = ({ branches }: WebsiteKey, branchId: string): boolean =>
  branches.length === 0 || branches.includes(branchId);

/**
 * Copies a fixed set of fields as text, so anything else a website sends is not stored with the
 * booking. The result is kept as JSON and handed to the tills by `details`.
 */
function readDetails(body: Context['body']): OnlineOrderDetails {
  const texts = (value: unknown, ...names: string[]) =>
    Object.fromEntries(names.map((name) => [name, textField(recordOf(value)[name])]));
  const customer = recordOf(body.customer);
  return {
    ...texts(body, 'externalId', 'invoiceSendTo'),
    customerEmail: textField(customer.email),
    customerPhone: textField(customer.phone),
    vehicle: texts(body.vehicle, 'category', 'make', 'model', 'colour', 'plate'),
    work: texts(body.work, 'startedAt', 'completedAt'),
  };
}

/**
 * Checks the key's scopes and branch, looks for an earlier copy of the booking, then writes the
 * shared order record and the `website_orders` row. Both carry the same id, which is how
 * `summaryOf` and `claim` get from one to the other.
 */
function placeOrder(db: VendorDb, key: WebsiteKey, body: Context['body']) {
  const { shopId } = key;
  assertScope(key, 'orders:write');
  // The extra scope is needed only when the booking carries payments, so a key without it can
  // still place unpaid orders.
  if (listOf(body.payments).length > 0) assertScope(key, 'payments:write');
  // Without a `branchId` in the body, `id` is compared with itself, so the first branch the key
  // may use wins. Branches carry two identifiers: the website names `id`, while the key's list and
  // the stored order use `branchId`.
  const branch = listBranches(db, shopId).find(
    ({ id, branchId }) => mayUseBranch(key, branchId) && id === (body.branchId ?? id),
  );
  if (!branch) throw new HttpError(403, 'This key cannot place orders at that branch.');

  // A website that lost the response sends the same booking again.
  const externalId = textField(body.externalId) || null;
  // Without a reference this compares with NULL, which matches no row in SQL. Such bookings are
  // never treated as repeats, and the UNIQUE constraint lets any number of them in.
  const first = db.get<WebsiteOrder>(`${SELECT} AND external_id = ?`, shopId, externalId);
  // A repeat writes nothing and answers with the order's present state, which may have moved on
  // since the first request.
  if (first?.branchId === branch.branchId) return summaryOf(db, first);
  // References are unique across the whole shop, so inserting this one for a second branch would
  // break the table's constraint.
  if (first) throw new HttpError(409, 'Another branch has an order with this reference.');

  const id = `api-${newId()}`;
  const earlier = db.get<{ count: number }>(
    'SELECT count(*) AS count FROM website_orders WHERE shop_id = ?',
    shopId,
  );
  // Counts the shop's website orders over all branches: the first is WEB-0001, and after 12
  // earlier ones comes WEB-0013. Past 9999 the number just grows a digit.
  const orderNo = `WEB-${String((earlier?.count ?? 0) + 1).padStart(4, '0')}`;
  const rows = orderRows(db, { id, orderNo, shopId, branch, recordedBy: key.label }, body);
  // Must come before `summaryOf` below, which reads this record back and would otherwise answer
  // 404.
  putLiveRecord(db, shopId, { entity: 'orders', id, rows });
  db.run(
    'INSERT INTO website_orders (id, shop_id, branch_id, external_id, details) VALUES (?, ?, ?, ?, ?)',
    ...[id, shopId, branch.branchId, externalId, JSON.stringify(readDetails(body))],
  );
  return summaryOf(db, { id, shopId });
}

/**
 * Removes a leading `Bearer ` in exactly that spelling. A header without it is looked up whole.
 */
const bearerKey = ({ db, headers }: Context): WebsiteKey =>
  authenticateKey(db, textField(headers.authorization).replace(/^Bearer /, ''));

function readOrder(context: Context) {
  const key = bearerKey(context);
  assertScope(key, 'orders:read');
  const order = requireOrder(context.db, key.shopId, context.params[0]);
  // Uses the same 404 as an unknown id, so a key limited to some branches doesn't learn that the
  // order exists elsewhere.
  if (!mayUseBranch(key, order.branchId))
    throw new HttpError(404, 'There is no such website order.');
  return summaryOf(context.db, order);
}

/**
 * Reserves an order for one till while it bills it. The order must belong to the till's branch and
 * still be unsettled, and no other till may hold a fresh claim.
 */
function claim({ db, shop, body }: ShopContext) {
  const order = requireOrder(db, shop.id, body.orderId);
  const terminal = textField(body.terminal);
  if (!terminal) throw new HttpError(400, 'Name the till that claims the order.');
  if (order.branchId !== body.branchId)
    throw new HttpError(409, 'This order is for another branch.');
  if (!isUnsettled(summaryOf(db, order).status)) {
    throw new HttpError(409, 'This order has already been settled.');
  }
  // The holder itself gets past this check and so renews its claim. If till A claims at 10:00,
  // till B is refused at 10:20 but succeeds from 10:30 on. An order without a claim counts from 0,
  // which is long expired.
  if (order.terminal !== terminal && Date.now() - (order.claimedAt ?? 0) < CLAIM_MS) {
    const holder = order.terminalName ? ` (${order.terminalName})` : '';
    throw new HttpError(409, `Another till${holder} is billing this order. Park it there first.`);
  }
  db.run(
    'UPDATE website_orders SET terminal = ?, terminal_name = ?, claimed_at = ? WHERE id = ?',
    ...[terminal, textField(body.terminalName), Date.now(), order.id],
  );
  return { ok: true };
}

/**
 * Matches on the terminal too, so a till whose claim ran out and passed to another can't clear the
 * new holder's claim. Releasing nothing still answers ok.
 */
function release({ db, shop, body }: ShopContext) {
  db.run(
    `UPDATE website_orders SET terminal = NULL, terminal_name = NULL, claimed_at = NULL
     WHERE shop_id = ? AND id = ? AND terminal = ?`,
    ...[shop.id, textField(body.orderId), textField(body.terminal)],
  );
  return { ok: true };
}

function details({ db, shop, body }: ShopContext): OnlineOrderDetails {
  const order = requireOrder(db, shop.id, body.orderId);
  // Looked up at each request rather than stored, so the till gets the branch's current data. If
  // the branch is gone, the field is undefined.
  const branch = listBranches(db, shop.id).find(({ branchId }) => branchId === order.branchId);
  return { ...JSON.parse(order.details), branch };
}

/** A page that stands in for the shop's own website. */
function practiceWebsite({ db, method, body }: Context) {
  const title = 'Practice website';
  if (method === 'GET') {
    return page({
      title,
      text: 'Books a car wash as the shop’s own website would, with a key from Settings, Store, API access.',
      form: {
        button: 'Place the order',
        fields: [
          { name: 'key', label: 'Secret key', type: 'password' },
          { name: 'name', label: 'Customer' },
          { name: 'plate', label: 'Number plate' },
          { name: 'price', label: 'Price', type: 'number' },
          { name: 'deposit', label: 'Deposit paid by card (0 for none)', type: 'number' },
        ],
      },
    });
  }
  // An empty field becomes 0 and unreadable text NaN. Both are falsy, so no payment is sent and
  // the key doesn't need `payments:write`.
  const deposit = Number(body.deposit);
  // Goes through the same `placeOrder` as the API route, so the key's scopes and branches apply
  // here too. The reference is random, so each submit makes a new order instead of repeating the
  // last.
  const { orderNo } = placeOrder(db, authenticateKey(db, textField(body.key)), {
    externalId: `BK-${newId().slice(0, 6).toUpperCase()}`,
    customer: { name: body.name },
    vehicle: { category: 'Sedan', plate: body.plate },
    items: [{ name: 'Full wash', unitPrice: Number(body.price) || 0 }],
    payments: deposit ? [{ method: 'card', amount: deposit }] : [],
  });
  return page({
    title,
    text: `Order ${orderNo} is on its way to the tills, where it waits among the parked tickets.`,
    link: { url: '/website', label: 'Place another' },
  });
}

/**
 * Websites use the public routes and prove themselves with a secret key inside the handlers. Tills
 * use the shop routes, whose handlers receive the shop in their context.
 */
export const websiteOrders: Service = {
  tables: `CREATE TABLE IF NOT EXISTS website_orders (
    id TEXT PRIMARY KEY, shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE,
    branch_id TEXT NOT NULL, external_id TEXT, details TEXT NOT NULL,
    terminal TEXT, terminal_name TEXT, claimed_at INTEGER, UNIQUE (shop_id, external_id))`,
  routes: [
    publicRoute('POST /api/v1/orders', (context) =>
      placeOrder(context.db, bearerKey(context), context.body),
    ),
    publicRoute('GET /api/v1/orders/:id', readOrder),
    publicRoute('GET /website', practiceWebsite),
    publicRoute('POST /website', practiceWebsite),
    shopRoute('POST /v1/api-access/orders/claim', claim),
    shopRoute('POST /v1/api-access/orders/release', release),
    shopRoute('POST /v1/api-access/orders/details', details),
  ],
};
