// Requests for stock levels, moves and batches.
import { method } from './methods';

/**
 * `adjust` takes a change and `set` a quantity. While a stock branch is chosen, the client adds it
 * to `adjust`, `set`, `history`, `log` and `batches`.
 */
export const stock = {
  adjust: method('stock:adjust', 'productId', 'delta', 'reason', 'expiry'),
  set: method('stock:set', 'productId', 'qty', 'reason', 'expiry'),
  history: method('stock:history', 'productId'),
  log: method('stock:log'),
  batches: method('stock:batches', 'productId'),
  setBatchExpiry: method('stock:batchExpiry', 'batchId', 'expiry'),
  low: method('stock:low'),
};
