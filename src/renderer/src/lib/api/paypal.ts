// Requests for the PayPal account, its payments and refunds.
import { method } from './methods';

/**
 * An order is fetched and captured by its `providerOrderId` but refunded by a `captureId`, so a
 * caller needs the capture's id for a refund.
 */
export const paypal = {
  config: method('paypal:config'),
  saveConfig: method('paypal:saveConfig'),
  disconnect: method('paypal:disconnect'),
  test: method('paypal:test'),
  createOrder: method('paypal:createOrder'),
  getOrder: method('paypal:getOrder', 'providerOrderId'),
  capture: method('paypal:capture', 'providerOrderId'),
  refund: method('paypal:refund', 'captureId', 'amount', 'currency', 'note'),
};
