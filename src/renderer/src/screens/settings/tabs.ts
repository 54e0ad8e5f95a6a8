// The tabs of the settings page. A tab's code is loaded when it is first opened:
// `view: lazyView(() => import('./store/StoreSettings'), 'StoreSettings')`.
import { canUpdateApp } from '../../lib/platform';
import { type IconName, lazyView, type View } from '../../ui';

/**
 * One entry of the settings page, joining an address to the code that draws it. The screen behind
 * `view` isn't imported here, so listing a tab doesn't load it.
 */
export interface SettingsTab {
  /**
   * The full path from the root, such as "/settings/sync", not one relative to the settings page.
   */
  to: string;
  label: string;
  icon: IconName;
  /**
   * The second argument of `lazyView` must be the name that the imported module exports. Rename a
   * screen and its string here has to change too. The path inside `import()` stays a literal so
   * that the bundler can split the screen into a chunk of its own.
   */
  view: View;
  /** When this returns false the tab has no button, and its address shows an empty body. */
  isAvailable?: () => boolean;
}

/**
 * Entries without `isAvailable` carry no condition. The updates tab passes the function itself,
 * not its result, so the platform isn't asked while this module loads.
 */
export const TABS: readonly SettingsTab[] = [
  {
    to: '/settings/store',
    label: 'Store',
    icon: 'store',
    view: lazyView(() => import('./store/StoreSettings'), 'StoreSettings'),
  },
  {
    to: '/settings/payments',
    label: 'Payments',
    icon: 'card',
    view: lazyView(() => import('./payments/PaymentsSettings'), 'PaymentsSettings'),
  },
  {
    to: '/settings/email',
    label: 'Email',
    icon: 'mail',
    view: lazyView(() => import('./email/EmailSettings'), 'EmailSettings'),
  },
  {
    to: '/settings/whatsapp',
    label: 'WhatsApp',
    icon: 'chat',
    view: lazyView(() => import('./whatsapp/WhatsAppSettings'), 'WhatsAppSettings'),
  },
  {
    to: '/settings/sound',
    label: 'Notification sound',
    icon: 'bell',
    view: lazyView(() => import('./sound/SoundSettings'), 'SoundSettings'),
  },
  {
    to: '/settings/sync',
    label: 'Cloud sync',
    icon: 'cloud',
    view: lazyView(() => import('./sync/SyncSettings'), 'SyncSettings'),
  },
  {
    to: '/settings/hardware',
    label: 'Hardware',
    icon: 'print',
    view: lazyView(() => import('./hardware/HardwareSettings'), 'HardwareSettings'),
  },
  {
    to: '/settings/bill',
    label: 'Bill design',
    icon: 'receipt',
    view: lazyView(() => import('./bill/BillDesigner'), 'BillDesigner'),
  },
  {
    to: '/settings/terminal',
    label: 'Card machine',
    icon: 'card',
    view: lazyView(() => import('./terminal/TerminalSettings'), 'TerminalSettings'),
  },
  {
    to: '/settings/data',
    label: 'Data',
    icon: 'box',
    view: lazyView(() => import('./data/DataSettings'), 'DataSettings'),
  },
  {
    to: '/settings/updates',
    label: 'App updates',
    icon: 'download',
    view: lazyView(() => import('./updates/AppUpdates'), 'AppUpdates'),
    isAvailable: canUpdateApp,
  },
];
