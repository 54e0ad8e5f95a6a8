// Routes for tables and rooms.
import { MANAGER, route, uid } from '../../dispatcher';
import { getSetting } from '../core/settings';
import { seedFloor } from '../setup/seed';
import { floorSummary, listTables } from './listing';
import { addFloors, addRun, updateMany } from './runs';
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
route('tables:status', ({ id, status }, context) => setTableStatus(id, status, uid(context)));
route(
  'tables:seedSample',
  (_, context) => ({
    created: seedFloor(getSetting('businessType') ?? 'restaurant', uid(context)),
  }),
  MANAGER,
);
