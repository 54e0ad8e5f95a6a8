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

export interface ReturnsRoutes {
  /** What one of the product cost on the receipt, or null if it isn't on there. */
  'returns:paidEach': Call<{ productId: string; receiptNo: string }, number | null>;
  'returns:record': Call<ReturnInput, ProductReturn>;
  'returns:list': Call<{ from?: number; to?: number; search?: string } | null, ReturnsReport>;
}
