// Requests for staff accounts.
import { call } from '../client';
import { method } from './methods';

/**
 * `remove` uses the route `staff:delete`, which is separate from `deactivate`.
 */
export const staff = {
  // `list()` sends `{ includeInactive: false }`, so inactive accounts must be asked for.
  list: (includeInactive = false) => call('staff:list', { includeInactive }),
  create: method('staff:create'),
  update: method('staff:update', 'id', 'patch'),
  deactivate: method('staff:deactivate', 'id'),
  footprint: method('staff:footprint', 'id'),
  remove: method('staff:delete', 'id'),
  createWithPin: method('staff:createWithPin'),
};
