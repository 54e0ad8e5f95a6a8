// Routes for the first set-up, the sample catalogues and clearing practice sales.
import { ADMIN, OPEN, route, uid } from '../../dispatcher';
import { resetTransactions } from './clear';
import { hasCatalogue, seedCatalogue } from './seed';
import { completeSetup, switchMode } from './setup';

route('setup:complete', (input) => completeSetup(input), OPEN);
route(
  'setup:switchMode',
  ({ businessType }, context) => switchMode(businessType, uid(context)),
  ADMIN,
);
route(
  'setup:seed',
  ({ businessType }, context) => seedCatalogue(businessType, uid(context)),
  ADMIN,
);
route('setup:hasCatalogue', () => hasCatalogue(), OPEN);
route('setup:resetTransactions', () => resetTransactions(), ADMIN);
