// The requests for the floor, and for what a new shop starts with.
import { ADMIN, MANAGER, OPEN, route, uid } from '../../dispatcher';
import { getSetting } from '../accounts/settings';
import { resetTransactions } from './clear';
import { floorSummary, listTables } from './listing';
import { addFloors, addRun, updateMany } from './runs';
import { hasCatalogue, seedCatalogue, seedFloor } from './seed';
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

route(
  'setup:seed',
  ({ businessType }, context) => seedCatalogue(businessType, uid(context)),
  ADMIN,
);
route('setup:hasCatalogue', () => hasCatalogue(), OPEN);
route('setup:resetTransactions', () => resetTransactions(), ADMIN);
