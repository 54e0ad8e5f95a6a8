// Requests for the UPI gateway and its QR codes.
import { quiet } from '../client';
import { openExternal } from '../platform';
import { method, quietMethod } from './methods';

/**
 * The QR requests are quiet, while a failure in the gateway's set-up notifies the error listeners.
 */
export const upi = {
  gateway: method('upi:gateway'),
  saveGateway: method('upi:saveGateway', 'keyId', 'keySecret'),
  disconnectGateway: method('upi:disconnectGateway'),
  testGateway: method('upi:testGateway'),
  createQr: quietMethod('upi:createQr', 'amount', 'reference'),
  qrStatus: quietMethod('upi:qrStatus', 'id'),
  closeQr: quietMethod('upi:closeQr', 'id'),
  async openQrPage(url: string): Promise<void> {
    const response = await quiet('upi:openQrPage', { url });
    // Opens the link from the reply, not the `url` passed in; without one, nothing is opened here.
    if (response?.openUrl) await openExternal(response.openUrl);
  },
};
