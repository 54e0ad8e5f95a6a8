// Requests for first-time set-up.
import type { PayloadOf } from '@shared/routes';
import { call } from '../client';
import { method } from './methods';

/**
 * `seed` and `switchMode` each wrap a `businessType`.
 */
export const setup = {
  // Called without input it sends `{}`, so the route gets an object rather than undefined.
  owner: (input: PayloadOf<'setup:owner'> = {}) => call('setup:owner', input),
  complete: method('setup:complete'),
  seed: method('setup:seed', 'businessType'),
  hasCatalogue: method('setup:hasCatalogue'),
  switchMode: method('setup:switchMode', 'businessType'),
  resetTransactions: method('setup:resetTransactions'),
};
