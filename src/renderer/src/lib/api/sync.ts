// Requests for sync and its status.
import { method } from './methods';

export const sync = {
  status: method('sync:status'),
  now: method('sync:now'),
  retryFailed: method('sync:retryFailed'),
  requeue: method('sync:requeue'),
  check: method('sync:check'),
  test: method('sync:test'),
};
