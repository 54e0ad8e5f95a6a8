// Requests for the floor plan, seating and bookings.
import { method } from './methods';

/**
 * `close` and `transfer` take a `sessionId`, whereas `seat` takes a `tableId`; the two ids are not
 * interchangeable. `status` sends `seenStatus` next to the new status, and `updateMany` sends one
 * `patch` for the whole list of `ids`.
 */
export const tables = {
  list: method('tables:list'),
  summary: method('tables:summary'),
  save: method('tables:save'),
  delete: method('tables:delete', 'id'),
  status: method('tables:status', 'id', 'status', 'seenStatus'),
  book: method('tables:book'),
  seat: method('tables:seat', 'tableId', 'guests', 'serverId'),
  close: method('tables:close', 'sessionId'),
  transfer: method('tables:transfer', 'sessionId', 'toTableId'),
  merge: method('tables:merge', 'primaryId', 'mergeIds'),
  unmerge: method('tables:unmerge', 'id'),
  seedSample: method('tables:seedSample'),
  addMany: method('tables:addMany'),
  addFloors: method('tables:addFloors'),
  updateMany: method('tables:updateMany', 'ids', 'patch'),
};
