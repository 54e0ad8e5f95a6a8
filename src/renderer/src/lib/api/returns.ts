// Requests for returned goods.
import { method } from './methods';

export const returns = {
  list: method('returns:list', 'from', 'to', 'search'),
  record: method('returns:record'),
};
