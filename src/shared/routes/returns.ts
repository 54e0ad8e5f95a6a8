// Routes for recording and listing returned goods.
import type { Call } from './call';

export interface ReturnInput {
  productId: string;
  qty: number;
  reason: string;
  note?: string | null;
  customerName?: string | null;
  receiptNo?: string | null;
  /** The amount refunded to the customer. */
  refund?: number;
  /** The shop's loss. If omitted, it is computed from the product's cost. */
  loss?: number | string | null;
  restocked?: boolean;
}

export interface ProductReturn {
  id: string;
  productId: string | null;
  productName: string;
  dealer: string | null;
  qty: number;
  unit: string;
  reason: string;
  note: string | null;
  customerName: string | null;
  receiptNo: string | null;
  refund: number;
  loss: number;
  restocked: boolean;
  /** Who recorded it. */
  userName: string | null;
  createdAt: number;
}

interface ReturnSums {
  count: number;
  qty: number;
  refund: number;
  loss: number;
}

/** `name` is empty for goods without a dealer. */
export interface ReturnGroup extends ReturnSums {
  name: string;
}

export interface ReturnsReport extends ReturnSums {
  from: number;
  to: number;
  byDealer: ReturnGroup[];
  byReason: ReturnGroup[];
  byProduct: ReturnGroup[];
  rows: ProductReturn[];
}

/** What was given back for single goods of a receipt, apart from its refunds. */
export interface ReceiptReturns {
  refund: number;
  /** Some of them went back into stock. */
  restocked: boolean;
}

/** What a receipt says about one of its products. */
export interface SoldGoods {
  /** What one of them cost, with tax and discounts. */
  paidEach: number;
  /** The receipt's total, and how much of it was given back. */
  total: number;
  givenBack: number;
  /** Still to be paid, if it is on pay later. */
  owed: number;
  /** A refund has put all its goods back into stock. */
  restocked: boolean;
}

export interface ReturnsRoutes {
  'returns:ofReceipt': Call<{ orderId: string }, ReceiptReturns>;
  /** Null if the product isn't on the receipt. */
  'returns:soldGoods': Call<{ productId: string; receiptNo: string }, SoldGoods | null>;
  'returns:record': Call<ReturnInput, ProductReturn>;
  'returns:list': Call<{ from?: number; to?: number; search?: string } | null, ReturnsReport>;
}
