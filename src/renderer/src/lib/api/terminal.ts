// Requests for the card terminal.
import { method, quietMethod } from './methods';

/**
 * `configQuiet` calls its own route, `terminal:checkout`, not `terminal:config`. `sale` sends the
 * `attemptId` that `saleResult` asks by, so a caller must keep it to look up the outcome later.
 */
export const terminal = {
  config: method('terminal:config'),
  configQuiet: quietMethod('terminal:checkout'),
  saveConfig: method('terminal:saveConfig'),
  status: method('terminal:status'),
  connect: method('terminal:connect'),
  disconnect: method('terminal:disconnect'),
  test: method('terminal:test'),
  ports: method('terminal:ports'),
  drivers: method('terminal:drivers'),
  sale: method('terminal:sale', 'amount', 'reference', 'attemptId'),
  saleResult: quietMethod('terminal:saleResult', 'attemptId'),
  cancelSale: method('terminal:cancelSale'),
};
