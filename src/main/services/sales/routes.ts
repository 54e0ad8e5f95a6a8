// Routes for orders, members, offers and returns.
import { cashToApprove } from '@shared/given-back';
import { canTakePayment } from '@shared/roles';
import { MANAGER, OPEN, route, uid } from '../../dispatcher';
import { runReadJob } from '../../reader';
import { creditSummary, listCredit, putOnCredit } from './credit';
import { createCustomer, searchCustomers } from './customers';
import { offerLines } from './offer-lines';
import { deleteOffer, listOffers, saveOffer } from './offers';
import {
  getOrder,
  hasOnlineOrders,
  listHeld,
  listOrders,
  requireOrder,
  resumeOrder,
} from './orders';
import { listAttempts, saveAttempt } from './payment-attempts';
import { parkOrder, refundOrder, voidOrder } from './refund';
import { readDraft, saveDraft } from './register-draft';
import { receiptReturns, recordReturn, returnsReport, soldGoods } from './returns';
import { saveOrder } from './save';
import { tender } from './tender';
import { computeTotals } from './totals';

route('orders:totals', (input) => computeTotals(input));
route('orders:save', (order, context) => saveOrder(order, uid(context)));
route('orders:get', ({ id }) => getOrder(id));
// No index helps these filters, so they may walk every order.
route('orders:list', (query) =>
  query?.search || query?.userId || query?.branch
    ? runReadJob('listOrders', query)
    : listOrders(query ?? {}),
);
route('orders:hold', ({ id }, context) => parkOrder(id, uid(context)));
route('orders:resume', ({ id }, context) => resumeOrder(id, uid(context)));
route('orders:held', () => listHeld());
route('orders:draft', () => readDraft());
// Open, because the register is cleared while the till is being locked.
route('orders:saveDraft', ({ draft }) => saveDraft(draft), OPEN);
route('orders:hasOnline', () => hasOnlineOrders());
route('orders:tender', (payment, context) => tender(payment, uid(context), context.approver), {
  approvable: ({ orderId, amount }) => (amount === 0 ? cashToApprove(requireOrder(orderId)) : null),
});
route('orders:putOnCredit', (input, context) => putOnCredit(input, uid(context)));
route('orders:credit', (query) => listCredit(query?.search));
route('orders:creditSummary', () => creditSummary());
route(
  'orders:void',
  ({ id, reason }, context) => voidOrder(id, reason, uid(context), context.approver),
  { ...MANAGER, approvable: ({ id }) => ({ orderId: id, amount: 0 }) },
);
route('orders:refund', (input, context) => refundOrder(input, uid(context), context.approver), {
  ...MANAGER,
  approvable: ({ orderId, amount, method = 'cash' }) => ({ orderId, amount, method }),
});

route('attempts:list', () => listAttempts());
// Open, because a card can be approved after the till was locked.
route(
  'attempts:save',
  (attempt, { user }) => saveAttempt(attempt, user !== null && canTakePayment(user.role)),
  OPEN,
);

route('customers:search', (payload) => searchCustomers(payload?.query, 20));
route('customers:list', () => searchCustomers('', 200));
route('customers:create', (input, context) => createCustomer(input, uid(context)));

route('offers:list', () => listOffers());
route('offers:lines', ({ id }) => offerLines(id));
route('offers:save', (offer, context) => saveOffer(offer, uid(context)), MANAGER);
route('offers:delete', ({ id }, context) => deleteOffer(id, uid(context)), MANAGER);

route('returns:ofReceipt', ({ orderId }) => receiptReturns(orderId));
route('returns:soldGoods', ({ productId, receiptNo }) => soldGoods(productId, receiptNo), MANAGER);
route('returns:record', (input, context) => recordReturn(input, uid(context)), MANAGER);
route('returns:list', (query) => returnsReport(query ?? {}), MANAGER);
