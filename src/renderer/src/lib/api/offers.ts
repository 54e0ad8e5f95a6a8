// Requests for offers.
import { method } from './methods';

/**
 * `save` passes its payload through, while `delete` and `lines` wrap an id.
 */
export const offers = {
  list: method('offers:list'),
  save: method('offers:save'),
  delete: method('offers:delete', 'id'),
  lines: method('offers:lines', 'id'),
};
