// Requests for returned goods.
import { method } from './methods';

/**
 * `returns:record` is one of the stock page's routes, so the client adds the branch chosen there.
 */
export const returns = {
  list: method('returns:list', 'from', 'to', 'search'),
  ofReceipt: method('returns:ofReceipt', 'orderId'),
  soldGoods: method('returns:soldGoods', 'productId', 'receiptNo'),
  record: method('returns:record'),
};
