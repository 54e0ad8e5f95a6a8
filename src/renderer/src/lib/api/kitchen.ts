// Requests for kitchen tickets and the menu's availability.
import { method } from './methods';

/**
 * `sendBack` uses the route `kitchen:return`, so the method and route names differ. Arguments fill
 * the named fields by position, so their order here is the order callers must use.
 */
export const kitchen = {
  list: method('kitchen:list'),
  history: method('kitchen:history', 'days', 'search'),
  send: method('kitchen:send', 'orderId'),
  isSent: method('kitchen:isSent', 'orderId'),
  state: method('kitchen:state', 'orderId', 'state'),
  sendBack: method('kitchen:return', 'orderId', 'items', 'reason', 'markUnavailable'),
  setAvailable: method('kitchen:available', 'productId', 'available'),
  setPrepTime: method('kitchen:prepTime', 'productId', 'minutes'),
};
