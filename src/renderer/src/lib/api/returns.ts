// Requests for returned goods.
import { method } from './methods';

export const returns = {
  list: method('returns:list', 'from', 'to', 'search'),
  paidEach: method('returns:paidEach', 'productId', 'receiptNo'),
  record: method('returns:record'),
};
