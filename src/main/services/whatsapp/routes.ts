// Routes for sending bills on WhatsApp.
import { trimmed } from '@shared/values';
import { OWNER, requireUser, route } from '../../dispatcher';
import { invoiceLink, relay, relayPrepare, relayQueue, whatsappContact } from './relay';

route('orders:whatsappContact', ({ id }) => whatsappContact(trimmed(id)));
route('orders:invoiceLink', ({ id }) => invoiceLink(trimmed(id)));

route('whatsapp:status', () => relay('status'));
route('whatsapp:link', (_, context) => relay('link', { by: requireUser(context).name }), OWNER);
route('whatsapp:unlink', () => relay('unlink'), OWNER);

route('whatsapp:queue', (input, context) => relayQueue(input, requireUser(context).name));
route('whatsapp:recent', () => relay('recent'));
route('whatsapp:cancel', ({ id }) => relay('cancel', { id: trimmed(id) }));

route('whatsapp:next', () => relay('next'));
route('whatsapp:prepare', ({ orderNo, pdfUrl }) => relayPrepare(trimmed(orderNo), trimmed(pdfUrl)));
route('whatsapp:mark', ({ id, status, error }) =>
  relay('mark', { id: trimmed(id), status: status === 'failed' ? 'failed' : 'opened', error }),
);
