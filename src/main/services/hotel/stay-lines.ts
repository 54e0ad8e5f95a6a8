// The room charges as lines of a bill: comparing them with a stay's charges, and rewriting them.
import { discountAt, discountableTotal, type GivenDiscount, givenDiscount } from '@shared/discount';
import { isStayCharge } from '@shared/kitchen';
import { r2 } from '@shared/money';
import type { LineInput, Order, OrderLine } from '@shared/routes/orders';
import type { StayChargeLine } from '@shared/routes/stay';
import { parseJson, recordOf } from '@shared/values';
import { sql } from '../../database/sql';
import { sha256 } from '../core/credentials';
import type { ChargeKey } from './charges';

export const productIdOf = (key: ChargeKey): string => `stay:${key}`;

const presentLines = (order: Order): OrderLine[] => order.items.filter(({ voided }) => !voided);

export const stayLinesOf = (order: Order): OrderLine[] => presentLines(order).filter(isStayCharge);

/** Each till writes the days in its own date format. */
const withoutDays = (name: string): string => name.replace(/ \([^()]* – [^()]*\)/, '');

/** With `isExact`, the days in the names count too. */
export function matchesCharges(bill: Order, charges: StayChargeLine[], isExact: boolean): boolean {
  const nameOf = isExact ? String : withoutDays;
  const lines = stayLinesOf(bill);
  return (
    lines.length === charges.length &&
    charges.every(({ key, name, qty, unitPrice }, index) => {
      const line = lines[index];
      return (
        line?.productId === productIdOf(key) &&
        nameOf(line.name) === nameOf(name) &&
        line.qty === qty &&
        line.unitPrice === unitPrice
      );
    })
  );
}

/**
 * Every till derives the same id. Line ids are unique across all bills, though, and an earlier bill
 * keeps its own. Live sync refuses ids longer than 64 characters.
 */
function newLineId(sessionId: string, key: ChargeKey, billId: string): string {
  const fixed = `${sessionId}-${key}`;
  const isTaken = sql('SELECT 1 FROM order_items WHERE id = ? AND order_id <> ?').get(
    fixed,
    billId,
  );
  return isTaken ? `${fixed}-${sha256(billId).slice(0, 8)}` : fixed;
}

/** A charge keeps its line's id, note and discount, which follows the charge. */
function chargedLine(charge: StayChargeLine, current: OrderLine | undefined, newId: string) {
  const { name, qty, unitPrice, total } = charge;
  const fresh = { lineId: newId, productId: productIdOf(charge.key), name, qty, unitPrice };
  if (!current) return fresh;
  const given = givenDiscount(current, r2(current.unitPrice * current.qty));
  return { ...current, ...fresh, lineId: current.id, ...given, discount: discountAt(total, given) };
}

/** The charges that the bill has had, by product id, with their discounts and notes. */
function earlierCharges(billId: string): Record<string, OrderLine | undefined> {
  const stored = sql<string | null>('SELECT dropped_charges FROM orders WHERE id = ?').pluck();
  return recordOf(parseJson(stored.get(billId))) as Record<string, OrderLine | undefined>;
}

/** The bill's lines with these room charges, which come first. */
export function billLines(
  sessionId: string,
  billId: string,
  bill: Order | null,
  charges: StayChargeLine[],
): LineInput[] {
  const present = bill ? presentLines(bill) : [];
  const earlier = earlierCharges(billId);
  const stayLines = charges.map((charge) => {
    const id = newLineId(sessionId, charge.key, billId);
    const productId = productIdOf(charge.key);
    const returning = earlier[productId] && { ...earlier[productId], id };
    const current = present.find((line) => line.productId === productId);
    return chargedLine(charge, current ?? returning, id);
  });
  const kept = present.filter((line) => !isStayCharge(line));
  return [...stayLines, ...kept.map((line) => ({ ...line, lineId: line.id }))];
}

/**
 * The bill's discount with these lines. It follows them as a line's does, or a share of five nights
 * could make one free.
 */
export function billDiscount(bill: Order, lines: LineInput[]) {
  const stored = sql<GivenDiscount>(
    `SELECT COALESCE(discount_given, discount) AS discountGiven,
       COALESCE(discount_on, ?) AS discountOn FROM orders WHERE id = ?`,
  );
  const given = stored.get(discountableTotal(presentLines(bill)), bill.id) as GivenDiscount;
  return { ...given, orderDiscount: discountAt(discountableTotal(lines), given) };
}
