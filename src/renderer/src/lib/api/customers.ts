// Requests for members.
import { method } from './methods';

/**
 * `search` sends its argument as `query`; `create` passes a whole payload.
 */
export const customers = {
  search: method('customers:search', 'query'),
  create: method('customers:create'),
};
