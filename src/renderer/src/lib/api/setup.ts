import { method } from './methods';

export const setup = {
  owner: method('setup:owner'),
  complete: method('setup:complete'),
  seed: method('setup:seed', 'businessType'),
  hasCatalogue: method('setup:hasCatalogue'),
  switchMode: method('setup:switchMode', 'businessType'),
  resetTransactions: method('setup:resetTransactions'),
};
