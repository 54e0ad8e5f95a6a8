// Tills that sell offline give out the same order numbers, yet a number is unique on each till.

const suffixOf = (orderId: string): string => `-${orderId.slice(0, 24)}`;

/** The number under which a till stores another till's order when it already uses that number. */
export const distinctOrderNo = (orderNo: string, orderId: string): string =>
  orderNo.slice(0, 30) + suffixOf(orderId);

/** Reverses `distinctOrderNo`: the number as it was printed on the bill. */
export function printedOrderNo(orderNo: string, orderId: string): string {
  const suffix = suffixOf(orderId);
  return orderNo.endsWith(suffix) ? orderNo.slice(0, -suffix.length) : orderNo;
}
