// Routes for stock levels, stock moves and batches.
import type { Call } from './call';
import type { Product } from './catalog';

/** Why stock moved. Other strings are accepted and stored unchanged. */
export type StockMoveReason =
  | 'sale'
  | 'used'
  | 'refund'
  | 'return'
  | 'edit'
  | 'opening'
  | 'import'
  | 'count'
  | 'delivery'
  | 'waste'
  | 'damage'
  | 'transfer'
  | 'theft';

/** A stock move with its database column names, plus the user's name. */
export interface StockHistoryRow {
  id: string;
  product_id: string;
  delta: number;
  reason: string;
  ref: string | null;
  user_id: string | null;
  created_at: number;
  branch_id: string | null;
  synced_at: number | null;
  user_name: string | null;
}

export interface StockLogQuery {
  from?: number | null;
  to?: number | null;
  kind?: string | null;
  search?: string | null;
  limit?: number;
}

export interface StockLogEntry {
  id: string;
  productId: string;
  productName: string;
  unit: string;
  delta: number;
  reason: string;
  ref: string | null;
  at: number;
  by: string;
}

/** One delivery of a product that still has stock. */
export interface StockBatch {
  id: string;
  /** Position in the selling order, starting at 1. */
  number: number;
  qtyIn: number;
  qtyLeft: number;
  expiryDate: string | null;
  receivedAt: number;
  receivedBy: string | null;
  note: string | null;
}

interface StockAdjustment {
  productId: string;
  reason: string;
  /** The new batch's expiry date; null or empty means that it never expires. */
  expiry?: string | null;
}

export interface StockRoutes {
  'stock:adjust': Call<StockAdjustment & { delta: number }, Product | null>;
  'stock:set': Call<StockAdjustment & { qty: number }, Product | null>;
  'stock:history': Call<{ productId: string }, StockHistoryRow[]>;
  'stock:log': Call<StockLogQuery | null, StockLogEntry[]>;
  'stock:low': Call<null, Product[]>;
  'stock:batches': Call<{ productId?: string }, StockBatch[]>;
  'stock:batchExpiry': Call<{ batchId: string; expiry?: string | null }, void>;
}
