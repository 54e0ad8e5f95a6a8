// What sold in a period: by product, by category, and to members or walk-ins.
import { dayString, localDate } from '@shared/days';
import { r2 } from '@shared/money';
import { sumOf } from '@shared/numbers';
import type { InsightsReport, SoldLine } from '@shared/routes/insights';
import type { Period } from '@shared/routes/reports';
import { sql } from '../../database/sql';
import { CREATED_IN_PERIOD, JOIN_CATEGORY, JOIN_LINES, SOLD_AND_KEPT } from './bills';
import { largest, shareOf, Tally } from './sums';

/** The bill names a member, or was paid on a member's tab. */
export const IS_MEMBERS_BILL = `(o.customer_id IS NOT NULL
  OR o.id IN (SELECT order_id FROM payments WHERE method = 'member'))`;

/**
 * Both queries below share this, so the totals and the list of latest lines cover the same sales.
 * It uses the aliases `o`, `i` and `c` and needs the period's bounds as parameters.
 */
const SOLD_LINES = `orders o ${JOIN_LINES} ${JOIN_CATEGORY} WHERE ${CREATED_IN_PERIOD} AND ${SOLD_AND_KEPT}`;

/** A stay's charges carry the room and the length in their names; they count as one product each. */
function productName(lineName: string): string {
  // The night test comes first and replaces the whole name, so "Room 101 · 2 nights" and "Room 102
  // · 1 night" become one product. Other names lose only their ending: "Late check-out · 2 hours"
  // becomes "Late check-out".
  if (/^Room .*night| · \d+ nights?\b/.test(lineName)) return 'Room nights';
  return lineName
    .replace(/^(Extra guest|Late check-out)s? · .*/, '$1')
    .replace(/ · \d+ hours?$/, '');
}

/**
 * Used only where the line has no category, so a category from the catalog always wins.
 */
const fallbackCategory = (lineName: string): string =>
  /^(Room |Extra guest|Late check-out)| · \d+ nights?\b/.test(lineName)
    ? 'Room charges'
    : 'Uncategorised';

type Quantities = Map<string, number>;

const addQuantity = (quantities: Quantities, name: string, qty: number) =>
  quantities.set(name, (quantities.get(name) ?? 0) + qty);

/**
 * Null when nothing was sold to the group.
 */
const mostSold = (quantities: Quantities): string | null =>
  largest(quantities, ([, qty]) => qty)?.[0] ?? null;

interface ItemSales extends Pick<InsightsReport, 'products' | 'categories'> {
  membersTopProduct: string | null;
  walkInsTopProduct: string | null;
}

export function itemSales(period: Period): ItemSales {
  // Rows are read by position, so this order must match the SELECT. `bill` is the order's rowid
  // and `isMember` is 1 or 0.
  type Row = [
    bill: number,
    isMember: number,
    name: string,
    category: string | null,
    qty: number,
    amount: number,
  ];
  const products = new Tally((name: string) => ({
    name,
    category: '',
    qty: 0,
    revenue: 0,
    bills: 0,
    lastBill: 0,
  }));
  // Maps each distinct line name to its product's row, so the patterns in `productName` run once
  // per name and not once per line. Several names may lead to the same row.
  const productOfLine = new Tally((lineName: string) => products.of(productName(lineName)));
  const categories = new Tally((name: string) => ({
    name,
    qty: 0,
    revenue: 0,
    sold: new Map() as Quantities,
  }));
  const soldToMembers: Quantities = new Map();
  const soldToWalkIns: Quantities = new Map();

  // Streamed as arrays, because a year has half a million lines. A bill's lines arrive together.
  const lines = sql<Row>(
    `SELECT o.rowid, ${IS_MEMBERS_BILL}, i.name, c.name, i.qty, i.line_total
     FROM ${SOLD_LINES} ORDER BY o.created_at, o.rowid`,
  )
    .raw()
    .iterate(period);
  // One pass fills the product, the category and the two customer groups together, so the lines
  // never have to be held in memory.
  for (const [bill, isMember, name, categoryName, qty, amount] of lines) {
    const product = productOfLine.of(name);
    const category = categories.of(categoryName ?? fallbackCategory(name));
    // The first category found stays, which is that of the product's earliest sale in the period.
    product.category ||= category.name;
    // Counts bills, not lines: two lines of Tea on one bill raise `bills` once, because the second
    // finds its own bill in `lastBill`. This relies on the query's order, where the rowid
    // separates bills made at the same moment. `lastBill` starts at 0 so that the first bill is
    // counted.
    if (product.lastBill !== bill) product.bills++;
    product.lastBill = bill;
    for (const row of [product, category]) {
      row.qty += qty;
      row.revenue += amount;
    }
    addQuantity(category.sold, product.name, qty);
    addQuantity(isMember ? soldToMembers : soldToWalkIns, name, qty);
  }

  // Each line falls into exactly one category, so this is the sum of all lines. Shares are taken
  // from it and not from the bills' totals, which also carry order-level amounts such as a
  // discount.
  const takings = sumOf(categories.rows(), ({ revenue }) => revenue);
  const rounded = ({ qty, revenue }: { qty: number; revenue: number }) => ({
    qty: r2(qty),
    revenue: r2(revenue),
    share: shareOf(revenue, takings),
  });
  // Products are ranked by quantity, with revenue deciding ties, and cut to ten; categories are
  // ranked by revenue and all kept. Rounding follows the sort, so rows that differ by less than a
  // cent keep their true order.
  return {
    products: products
      .rows()
      .sort((a, b) => b.qty - a.qty || b.revenue - a.revenue)
      .slice(0, 10)
      .map((row) => ({
        name: row.name,
        category: row.category,
        bills: row.bills,
        ...rounded(row),
      })),
    categories: categories
      .rows()
      .sort((a, b) => b.revenue - a.revenue)
      .map((row) => ({ name: row.name, ...rounded(row), topProduct: mostSold(row.sold) })),
    membersTopProduct: mostSold(soldToMembers),
    walkInsTopProduct: mostSold(soldToWalkIns),
  };
}

/**
 * Rows come as objects here, so the aliases matter: without them the product's and the category's
 * `name` would collide. The newest line comes first, with the rowid settling equal times, and the
 * limit of 100 keeps the list short however long the period is.
 */
export const latestSoldLines = (period: Period): SoldLine[] =>
  sql<{
    at: number;
    isMember: number;
    name: string;
    category: string | null;
    qty: number;
    amount: number;
  }>(
    `SELECT o.created_at AS at, ${IS_MEMBERS_BILL} AS isMember, i.name, c.name AS category, i.qty,
       i.line_total AS amount
     FROM ${SOLD_LINES} ORDER BY o.created_at DESC, o.rowid DESC LIMIT 100`,
  )
    .all(period)
    .map(({ at, isMember, name, category, qty, amount }) => ({
      date: dayString(at),
      time: localDate(at).slice(-5),
      product: name,
      category: category ?? fallbackCategory(name),
      customerType: isMember ? 'Member' : 'Walk-in',
      ageGroup: 'Not available',
      quantity: qty,
      sales: r2(amount),
    }));
