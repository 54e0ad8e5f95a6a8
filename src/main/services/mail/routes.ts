// Routes for the shop's mailbox, and for e-mailing invoices and quotations.
import { ADMIN, MANAGER, route, uid } from '../../dispatcher';
import { inBackground } from '../core/background';
import { syncLive } from '../sync/live/run';
import { invoiceDeliveryStatus, retryQueuedInvoices } from './invoice-queue';
import {
  clearMailConfig,
  getMailConfig,
  saveMailConfig,
  sendTestMail,
  shareVerifiedInvoiceMailbox,
} from './mailbox';
import { recipientSuggestions } from './recipients';
import { emailEstimate, emailInvoice, invoiceMailStatus } from './send';

route('mail:config', () => getMailConfig(), MANAGER);
route('mail:save', (input, context) => saveMailConfig(input, uid(context)), MANAGER);
route('mail:clear', (_, context) => clearMailConfig(uid(context)), ADMIN);
route(
  'mail:test',
  (_, context) =>
    sendTestMail(uid(context), () => {
      inBackground(shareVerifiedInvoiceMailbox());
      inBackground(retryQueuedInvoices(uid(context)));
    }),
  MANAGER,
);

route('mail:status', (payload) => invoiceMailStatus(Boolean(payload?.localOnly)));
route('mail:recipients', ({ prefix }) => recipientSuggestions(prefix));
route('mail:estimate', ({ input, to }) => emailEstimate(input, to));
route('orders:emailInvoice', ({ orderId, to }, context) =>
  emailInvoice(orderId, to, uid(context), syncLive),
);

route('mail:deliveryStatus', () => invoiceDeliveryStatus(), MANAGER);
route('mail:retryInvoices', (_, context) => retryQueuedInvoices(uid(context), true), MANAGER);
