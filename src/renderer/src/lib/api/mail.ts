// Requests for the shop's mailbox and the mail it sends.
import { call } from '../client';
import { method, quietMethod } from './methods';

/**
 * Saving, testing and retrying invoices are quiet, so the calling screen must show their failures.
 */
export const mail = {
  recipients: method('mail:recipients', 'prefix'),
  estimate: method('mail:estimate', 'input', 'to'),
  // Written out for its default: `status()` sends `{ localOnly: false }`.
  status: (localOnly = false) => call('mail:status', { localOnly }),
  config: method('mail:config'),
  save: quietMethod('mail:save'),
  test: quietMethod('mail:test'),
  deliveryStatus: method('mail:deliveryStatus'),
  retryInvoices: quietMethod('mail:retryInvoices'),
  clear: method('mail:clear'),
};
