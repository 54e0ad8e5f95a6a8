// Routes for PayPal and the UPI gateway.
import { ADMIN, MANAGER, route, uid } from '../../dispatcher';
import { approve } from '../accounts/approvals';
import * as paypal from './paypal-account';
import {
  capturePaymentOrder,
  createPaymentOrder,
  getPaymentOrder,
  orderIdOfCapture,
  refundCapture,
} from './paypal-payments';
import * as upi from './upi';

route('paypal:config', () => paypal.getConfig(), MANAGER);
route('paypal:saveConfig', (input, context) => paypal.saveConfig(input, uid(context)), ADMIN);
route('paypal:disconnect', (_, context) => paypal.disconnect(uid(context)), ADMIN);
route('paypal:test', () => paypal.testConnection(), MANAGER);
route('paypal:createOrder', (input) => createPaymentOrder(input));
route('paypal:getOrder', ({ providerOrderId }) => getPaymentOrder(providerOrderId));
route('paypal:capture', ({ providerOrderId }) => capturePaymentOrder(providerOrderId));
route(
  'paypal:refund',
  async (input, { token, approver }) => {
    const result = await refundCapture(input);
    // The approval also covers the refund's record. What PayPal refused may be paid out in cash.
    if (token && approver && !result.outcome) {
      approve(token, approver, {
        orderId: orderIdOfCapture(input.captureId),
        amount: input.amount,
        method: result.ok ? 'paypal' : 'cash',
      });
    }
    return result;
  },
  {
    ...MANAGER,
    approvable: ({ captureId, amount }) => ({ orderId: orderIdOfCapture(captureId), amount }),
  },
);

route('upi:gateway', () => upi.getConfig());
route('upi:saveGateway', (input, context) => upi.saveConfig(input, uid(context)), ADMIN);
route('upi:disconnectGateway', (_, context) => upi.disconnect(uid(context)), ADMIN);
route('upi:testGateway', () => upi.testGateway(), MANAGER);
route('upi:createQr', ({ amount, reference }) => upi.createQr(amount, reference));
route('upi:qrStatus', ({ id }) => upi.qrStatus(id));
route('upi:closeQr', ({ id }) => upi.closeQr(id));
route('upi:openQrPage', ({ url }) => upi.openQrPage(url));
