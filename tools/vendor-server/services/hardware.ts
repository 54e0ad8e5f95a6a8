// Hardware that a shop bought, and a page to buy some. A delivery moves one step every minute.
import { dayString } from '@shared/days';
import type { HardwareDelivery, HardwareOrder } from '@shared/routes/vendor';
import { announce } from '../console';
import { HttpError } from '../http';
import { type Context, page, publicRoute, type Service, shopRoute } from '../router';

/**
 * Also spaces the times in the history and sets the arrival, so changing it changes the whole
 * timeline of existing orders too.
 */
const STEP_MS = 60_000;
const STEPS = ['Packed', 'On its way', 'Out for delivery', 'Delivered'];
const BUNDLE = {
  summary: 'Counter till with receipt printer',
  totalCents: 64_900,
  currency: 'USD',
};

/**
 * The progress isn't stored but worked out from the order time on each request, so no timer has to
 * move it. An order placed 150 seconds ago has floor(2.5) = 2 steps behind it and is "Out for
 * delivery".
 */
function deliveryOf(id: number, orderedAt: number): HardwareDelivery {
  const last = STEPS.length - 1;
  // Capped at the last index, 3, so an old order stays "Delivered" and doesn't run past the end of
  // the list.
  const reached = Math.min(last, Math.floor((Date.now() - orderedAt) / STEP_MS));
  // The last step is reached three steps after the order, here 180 seconds. The same day serves as
  // the estimate and, once reached, as the delivery date.
  const arrival = dayString(orderedAt + last * STEP_MS);
  // With step 1 reached, the states are done, current, next, next. At the last step all four are
  // done and none is current. The history holds just the steps reached, newest first.
  return {
    label: STEPS[reached],
    issue: false,
    steps: STEPS.map((label, step) => ({
      label,
      state: step < reached || reached === last ? 'done' : step === reached ? 'current' : 'next',
    })),
    history: STEPS.slice(0, reached + 1)
      .map((label, step) => ({
        label,
        when: new Date(orderedAt + step * STEP_MS).toLocaleString(),
      }))
      .reverse(),
    carrier: 'Practice Couriers',
    trackingNumber: `PC${String(id).padStart(8, '0')}`,
    trackingUrl: `https://couriers.example/track/${id}`,
    estimatedDelivery: arrival,
    deliveredAt: reached === last ? arrival : null,
  };
}

/**
 * One handler for both methods. The route is public and takes the shop from the path, so it checks
 * that the shop exists before it shows the page or stores an order.
 */
function practiceStore({ db, method, params: [shopId = ''] }: Context) {
  if (!db.get('SELECT 1 FROM shops WHERE id = ?', shopId)) {
    throw new HttpError(404, 'There is no such shop.');
  }
  if (method === 'GET') {
    return page({ title: 'Practice store', text: BUNDLE.summary, form: { button: 'Order one' } });
  }
  db.run('INSERT INTO hardware_orders (shop_id, ordered_at) VALUES (?, ?)', shopId, Date.now());
  return page({ title: 'Ordered', text: 'Follow it on the till, under Settings, Store.' });
}

export const hardware: Service = {
  tables: `CREATE TABLE IF NOT EXISTS hardware_orders (
    id INTEGER PRIMARY KEY, shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE,
    ordered_at INTEGER NOT NULL)`,
  routes: [
    shopRoute('POST /v1/product-orders/mine', ({ db, shop, baseUrl }) => {
      // Printed whenever the till lists its orders, since the store's address contains the shop's
      // id.
      announce(`Practice hardware store for ${shop.name}: ${baseUrl}/store/${shop.id}`);
      // An order row holds only its shop and time. What was bought comes from BUNDLE, so a change
      // there also shows on earlier orders.
      const orders: HardwareOrder[] = db
        .all<{ id: number; orderedAt: number }>(
          'SELECT id, ordered_at AS orderedAt FROM hardware_orders WHERE shop_id = ? ORDER BY id DESC',
          shop.id,
        )
        .map(({ id, orderedAt }) => ({
          ...BUNDLE,
          id,
          status: 'paid',
          delivery: deliveryOf(id, orderedAt),
        }));
      return { orders };
    }),
    publicRoute('GET /store/:shop', practiceStore),
    publicRoute('POST /store/:shop', practiceStore),
  ],
};
