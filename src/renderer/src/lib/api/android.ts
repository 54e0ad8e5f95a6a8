// The Android host's printer. Only that host answers these routes, so they have no declared types.
import { send } from '../client';

export const android = {
  isAndroid: () => window.api.platform === 'android',
  printerConfig: () => send('android:printerConfig', undefined, true),
  printers: () => send('android:printers', undefined, true),
  savePrinter: (config: object) => send('android:savePrinter', config, true),
  testPrint: () => send('android:testPrint', undefined, true),
};
