// Routes for tables and rooms.
import { MANAGER, route, uid } from '../../dispatcher';
import { getSetting } from '../core/settings';
import { seedFloor } from '../setup/seed';
import { floorSummary, listTables } from './listing';
import { addFloors, addRun, updateMany } from './runs';
import {
  bookTable,
  closeSession,
  mergeTables,
  seatGuests,
  transferTable,
  unmergeTable,
} from './seating';
import { deleteTable, setTableStatus, upsertTable } from './tables';

route('tables:list', () => listTables());
route('tables:summary', () => floorSummary());
route('tables:save', (input, context) => upsertTable(input, uid(context)), MANAGER);
route('tables:addMany', (input, context) => addRun(input, uid(context)), MANAGER);
route('tables:addFloors', (input, context) => addFloors(input, uid(context)), MANAGER);
route(
  'tables:updateMany',
  ({ ids, patch }, context) => updateMany(ids, patch, uid(context)),
  MANAGER,
);
route('tables:delete', ({ id }, context) => deleteTable(id, uid(context)), MANAGER);
route('tables:status', ({ id, status, seenStatus }, context) =>
  setTableStatus(id, status, uid(context), seenStatus),
);
route('tables:book', (input, context) => bookTable(input, uid(context)));
route('tables:seat', ({ tableId, guests, serverId }, context) =>
  seatGuests(tableId, guests, serverId || uid(context), uid(context)),
);
route('tables:close', ({ sessionId }, context) => closeSession(sessionId, uid(context)));
route('tables:transfer', ({ sessionId, toTableId }, context) =>
  transferTable(sessionId, toTableId, uid(context)),
);
route('tables:merge', ({ primaryId, mergeIds }, context) =>
  mergeTables(primaryId, mergeIds, uid(context)),
);
route('tables:unmerge', ({ id }, context) => unmergeTable(id, uid(context)));
route(
  'tables:seedSample',
  (_, context) => ({
    created: seedFloor(getSetting('businessType') ?? 'restaurant', uid(context)),
  }),
  MANAGER,
);
