// The books of the service charge: a bill keeps what it carried when it was first saved, whatever trade
// the till is in by then.
import { isUnsettled } from '@shared/order-steps';
import type { OrderStatus } from '@shared/routes/orders';
import { sql } from '../../../src/main/database/sql';
import { cents } from '../books';
import type { Event } from '../chance';
import { changeTrade } from '../window';
import { compareOnFloor } from './dishes';
import { admin, TRADE } from './shop';

const IN_PERCENT = TRADE === 'hotel' ? 0 : 10;

let isShop = false;

/** A shop's till has no floor. */
export const hasFloor = (): boolean => !isShop;

export const CHANGE_OF_TRADE: Event = {
  name: 'the till changes its trade',
  weight: 0.5,
  async play() {
    await changeTrade(isShop ? TRADE : 'retail', admin);
    // The ticket that was put away was rung up before.
    compareServiceCharges(CHANGE_OF_TRADE.name);
    isShop = !isShop;
  },
};

/** In percent, by bill. */
const carried = new Map<string, number>();

export const carriedOn = (billId: string): number => carried.get(billId) ?? 0;

interface Bill {
  id: string;
  orderNo: string;
  mode: string;
  coverId: string | null;
  status: OrderStatus;
  charge: number;
  goods: number;
}

export function compareServiceCharges(event: string): void {
  const bills = sql<Bill>(
    `SELECT o.id, order_no AS orderNo, mode, table_session_id AS coverId, status,
       service_charge AS charge, sum(line_total) - o.discount AS goods
     FROM orders o JOIN order_items i ON i.order_id = o.id AND voided = 0
     WHERE status IN ('open', 'held', 'tendering') OR o.id IN (SELECT value FROM json_each(?))
     GROUP BY o.id`,
  ).all(JSON.stringify([...carried.keys()]));
  for (const { id, orderNo, mode, coverId, status, charge, goods } of bills) {
    const percent = cents((charge * 100) / goods);
    // The dessert of a party that has paid at the counter is on a new bill.
    const isOwn = hasFloor() ? mode === 'dine_in' : coverId !== null && percent > 0;
    const expected = carried.get(id) ?? (isOwn ? IN_PERCENT : 0);
    compareOnFloor(`Service charge after “${event}”`, orderNo, percent, expected);
    if (isUnsettled(status)) carried.set(id, percent);
    else carried.delete(id);
  }
}
