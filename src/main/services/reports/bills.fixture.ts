// Test fixture: a shop with an owner on a fixed clock, and bills written with any date and status.
import { afterAll, beforeAll, beforeEach, vi } from 'vitest';
import { openShop, type ShopTokens } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { sql } from '../../database/sql';
import { loginVerifiedOwner, provisionOwner } from '../accounts/override';
import { newId } from '../core/new-id';

// Half an hour off UTC, and its clocks go forward on 8 March 2026.
process.env.TZ = 'America/St_Johns';

/** A local time in 2026: `at('03-08 14:30')`. */
export const at = (dayAndTime: string): number => new Date(`2026-${dayAndTime}`).getTime();

/** Whole days in 2026: `days('03-01', '03-08')`. */
export const days = (first: string, last = first) => ({
  from: at(`${first} 00:00`),
  to: at(`${last} 23:59:59.999`),
});

/** Noon on a Sunday of 23 hours. */
const NOW = at('03-08 12:00');

export interface Shop extends ShopTokens {
  till: TestTill;
  owner: string;
}

/** The returned object is filled before the first test. Every test starts without bills. */
export function setUpShop(): Shop {
  const shop = {} as Shop;
  beforeAll(async () => {
    vi.setSystemTime(NOW);
    const till = await startTill();
    const tokens = await openShop(till);
    const login = loginVerifiedOwner(
      provisionOwner({ id: 'o', name: 'Ora', email: 'o@shop.test' }),
    );
    if (!login.ok) throw new Error(login.error);
    Object.assign(shop, tokens, { till, owner: login.session.token });
    await till.ask('settings:set', { taxRate: 10, currencySymbol: '$' }, shop.owner);
    for (const [category, name] of [
      ['Drinks', 'Tea'],
      ['Bakery', 'Bun'],
    ] as const) {
      const { id: categoryId } = await till.ask(
        'catalog:saveCategory',
        { name: category },
        shop.owner,
      );
      await till.ask('catalog:saveProduct', { id: name, name, price: 1, categoryId }, shop.owner);
    }
  });
  beforeEach(() => {
    for (const table of ['orders', 'gst_payments', 'audit_log', 'inventory_moves'])
      sql(`DELETE FROM ${table}`).run();
  });
  afterAll(async () => {
    await shop.till.stop();
    vi.useRealTimers();
  });
  return shop;
}

interface Bill {
  id?: string;
  total: number;
  status?: string;
  createdAt?: number;
  closedAt?: number;
  tax?: number;
  discount?: number;
  branch?: string;
  customerId?: string;
  customerName?: string;
  /** A line's name is also its product's id. By default, one tea for the whole total. */
  lines?: [name: string, qty: number, amount: number, taxRate?: number][];
  payments?: [method: string, amount: number, createdAt?: number][];
}

export function addBill(bill: Bill): void {
  const { id = newId(), status = 'paid', createdAt = NOW, total, tax = 0, discount = 0 } = bill;
  const { closedAt = status === 'credit' ? null : createdAt } = bill;
  const { branch, customerId, customerName } = bill;
  sql(
    `INSERT INTO orders (id, order_no, business_type, mode, user_id, status, total, tax, discount,
       created_at, closed_at, branch_id, customer_id, customer_name)
     VALUES (?, ?, 'retail', 'retail', 'gone', ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  ).run(
    id,
    id,
    status,
    total,
    tax,
    discount,
    createdAt,
    closedAt,
    branch,
    customerId,
    customerName,
  );
  for (const [name, qty, amount, taxRate = 0] of bill.lines ?? [['Tea', 1, total]]) {
    sql(
      `INSERT INTO order_items (id, order_id, product_id, name, qty, line_total, tax_rate)
       VALUES (?, ?, ?, ?, ?, ?, ?)`,
    ).run(newId(), id, name, name, qty, amount, taxRate);
  }
  for (const [method, amount, paidAt = createdAt] of bill.payments ?? []) {
    sql(
      'INSERT INTO payments (id, order_id, method, amount, status, created_at) VALUES (?, ?, ?, ?, ?, ?)',
    ).run(newId(), id, method, amount, amount < 0 ? 'refunded' : 'captured', paidAt);
  }
}
