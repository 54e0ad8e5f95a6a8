// Requests for the shop's settings.
import { method, quietMethod } from './methods';

export const settings = {
  get: method('settings:get'),
  set: method('settings:set'),
  theme: method('settings:theme', 'theme'),
  shopLogo: method('settings:shopLogo', 'path'),
  secureAvailable: method('settings:secureAvailable'),

  // The owner's cards show a failure themselves, and load again until the network is back.
  dealer: quietMethod('settings:dealer'),
  previewDealer: quietMethod('settings:previewDealer', 'code'),
  linkDealer: quietMethod('settings:linkDealer', 'code'),
  hardwareOrders: quietMethod('settings:hardwareOrders'),
  apiAccess: quietMethod('settings:apiAccess'),
  createApiSecret: method('settings:createApiSecret'),
  createApiKey: method('settings:createApiKey'),
  updateApiKey: method('settings:updateApiKey'),
  replaceApiKey: method('settings:replaceApiKey', 'keyId'),
  revokeApiKey: method('settings:revokeApiKey', 'keyId'),
  saveApiBranch: method('settings:saveApiBranch'),
};
