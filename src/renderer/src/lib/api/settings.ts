import { method } from './methods';

export const settings = {
  get: method('settings:get'),
  set: method('settings:set'),
  theme: method('settings:theme', 'theme'),
  shopLogo: method('settings:shopLogo', 'path'),
  secureAvailable: method('settings:secureAvailable'),
};
