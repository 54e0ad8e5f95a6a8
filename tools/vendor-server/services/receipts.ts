// The copies of finished bills that tills upload.
import { isRecord } from '@shared/values';
import type { VendorDb } from '../db';
import { HttpError, textField } from '../http';
import { type Service, shopRoute } from '../router';

/**
 * Uploaded bills are kept as JSON, one row for each shop and order id. The upload route takes a
 * batch, checks each entry and writes it, and getReceipt reads a single bill back, or undefined if
 * that shop has none with the id.
 */
export interface Receipt {
  orderNo: string;
  currency: string;
  total: number;
  tax: number;
  discount: number;
  paid: number;
  createdAt: number;
  /** Name, quantity and total. */
  items: { n: string; q: number; t: number }[];
}

export function getReceipt(db: VendorDb, shopId: string, orderId: string): Receipt | undefined {
  const row = db.get<{ json: string }>(
    'SELECT json FROM receipts WHERE shop_id = ? AND id = ?',
    shopId,
    orderId,
  );
  return row && JSON.parse(row.json);
}

export const receipts: Service = {
  tables: `CREATE TABLE IF NOT EXISTS receipts (
    shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE, id TEXT NOT NULL, json TEXT NOT NULL,
    PRIMARY KEY (shop_id, id))`,
  routes: [
    shopRoute('POST /v1/receipts', ({ db, shop, body }) => {
      if (!Array.isArray(body.receipts)) throw new HttpError(400, 'Send a list of receipts.');
      // One currency serves the whole batch. It is spread last when a receipt is stored, so it
      // replaces a currency inside the receipt.
      const currency = textField(body.currency) || shop.currency;
      for (const receipt of body.receipts) {
        if (!isRecord(receipt) || !textField(receipt.id) || !Array.isArray(receipt.items)) {
          throw new HttpError(400, 'A receipt needs an id and its items.');
        }
        // A till may send a bill again: the same id overwrites the row instead of adding a second.
        db.run(
          'INSERT INTO receipts VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET json = excluded.json',
          shop.id,
          textField(receipt.id),
          JSON.stringify({ ...receipt, currency }),
        );
      }
      return { ok: true };
    }),
  ],
};
