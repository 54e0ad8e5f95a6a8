// The requests for the floor, and for what a new shop starts with.
import { route, uid } from '../../dispatcher';
import { getSetting } from '../accounts/settings';
import { resetTransactions } from './clear';
import { floorSummary, listTables } from './listing';
import { addFloors, addRun, updateMany } from './runs';
import { hasCatalogue, seedCatalogue, seedFloor } from './seed';
import { deleteTable, setTableStatus, upsertTable } from './tables';

const manager = { minRole: 'manager' } as const;
const admin = { minRole: 'admin' } as const;

route('tables:list', () => listTables());
route('tables:summary', () => floorSummary());
route('tables:save', (input, context) => upsertTable(input, uid(context)), manager);
route('tables:addMany', (input, context) => addRun(input, uid(context)), manager);
route('tables:addFloors', (input, context) => addFloors(input, uid(context)), manager);
route(
  'tables:updateMany',
  ({ ids, patch }, context) => updateMany(ids, patch, uid(context)),
  manager,
);
route('tables:delete', ({ id }, context) => deleteTable(id, uid(context)), manager);
route('tables:status', ({ id, status }, context) => setTableStatus(id, status, uid(context)));
route(
  'tables:seedSample',
  (_, context) => ({
    created: seedFloor(getSetting('businessType') ?? 'restaurant', uid(context)),
  }),
  manager,
);

route(
  'setup:seed',
  ({ businessType }, context) => seedCatalogue(businessType, uid(context)),
  admin,
);
route('setup:hasCatalogue', () => hasCatalogue(), { minRole: null });
route('setup:resetTransactions', () => resetTransactions(), admin);
