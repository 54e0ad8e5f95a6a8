// The shop's settings and their routes.
import type { BusinessType } from '../business';
import type { ReceiptTemplate } from '../receipt/template';
import type { Call } from './call';
import type { NotificationSound } from './sounds';

type Flag = 0 | 1;

export interface Settings {
  /** null until the till is set up. */
  businessType: BusinessType | null;
  onboarded: Flag;
  storeName: string;
  /** The name of the main branch. */
  branchName: string;
  terminalName: string;
  address: string;
  phone: string;
  currency: string;
  currencySymbol: string;
  /** Percent, as are `serviceCharge` and `tipPresets`. */
  taxRate: number;
  taxLabel: string;
  taxInclusive: Flag;
  serviceCharge: number;
  tipPresets: readonly number[];
  receiptFooter: string;
  receiptTemplate: Readonly<ReceiptTemplate>;
  logoPath: string | null;
  theme: 'light' | 'dark';
  reduceMotion: Flag;
  /** The shop's own endpoint to which receipts are uploaded. */
  cloudSyncUrl: string;
  cloudSyncEnabled: Flag;
  visionEnabled: Flag;
  visionThreshold: number;
  visionAutoAdd: Flag;
  cameraDeviceId: string | null;
  /** null: the system's default printer. */
  receiptPrinter: string | null;
  printMode: string;
  autoLockMinutes: number;
  upiId: string;
  upiName: string;

  taxNumber?: string;
  taxNumberLabel?: string;
  taxSplit?: 'cgst_sgst' | 'none';
  /** Absent or null: the built-in chime. */
  notificationSound?: NotificationSound | null;
  paypalClientId?: string;
  paypalEnv?: string;
  paypalMerchantEmail?: string;
  whatsappEnabled?: Flag;
  whatsappAutoSend?: Flag;
  whatsappCountryCode?: string;
  whatsappMessage?: string;
}

export interface SettingsPatch extends Partial<Settings> {
  /** API key for `cloudSyncUrl`. Saved in the secret store and never returned. */
  syncApiKey?: string;
}

export interface SettingsRoutes {
  'settings:get': Call<null, Settings>;
  'settings:set': Call<SettingsPatch, Settings>;
  'settings:theme': Call<{ theme: 'light' | 'dark' }, Settings>;
  'settings:secureAvailable': Call<null, boolean>;
}
