// Requests for orders, their payments and pay later.
import type { PayloadOf } from '@shared/routes';
import { call } from '../client';
import { method, quietMethod } from './methods';

/**
 * Methods without field names, such as `save` and `tender`, send their one argument unchanged. The
 * others build an object from their arguments, so `credit('tea')` sends `{ search: 'tea' }`.
 * `claimOnline` is the one quiet method: a failed claim notifies no error listener, and the caller
 * must handle the rejection.
 */
export const orders = {
  totals: method('orders:totals'),
  save: method('orders:save'),
  get: method('orders:get', 'id'),
  // Without a query it sends `{}` rather than undefined.
  list: (query: PayloadOf<'orders:list'> = {}) => call('orders:list', query),
  tender: method('orders:tender'),
  void: method('orders:void', 'id', 'reason'),
  refund: method('orders:refund'),
  hold: method('orders:hold', 'id'),
  resume: method('orders:resume', 'id'),
  held: method('orders:held'),
  hasOnline: method('orders:hasOnline'),
  claimOnline: quietMethod('orders:claimOnline', 'id'),
  releaseOnline: method('orders:releaseOnline', 'id'),
  onlineDetails: method('orders:onlineDetails', 'id'),
  putOnCredit: method('orders:putOnCredit'),
  credit: method('orders:credit', 'search'),
  creditSummary: method('orders:creditSummary'),
  emailInvoice: method('orders:emailInvoice', 'orderId', 'to'),
  whatsappContact: method('orders:whatsappContact', 'id'),
  invoiceLink: method('orders:invoiceLink', 'id'),
};
