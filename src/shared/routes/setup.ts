// Routes for first-time set-up and for changing the business type.
import type { BusinessType } from '../business';
import type { Call } from './call';
import type { Settings } from './settings';
import type { User } from './staff';

export interface SetupInput {
  businessType: BusinessType;
  storeName: string;
  branchName?: string;
  currency?: string;
  currencySymbol?: string;
  taxRate?: number;
  admin: { name: string; pin: string; email?: string | null; password?: string | null };
  staff?: { name: string; pin: string; role: 'manager' | 'cashier' }[];
  /** Fills the catalogue with samples of the business type. */
  seedDemo?: boolean;
}

export interface SetupResult {
  admin: User;
  team: User[];
  seeded: { categories: number; products: number };
  settings: Settings;
}

export interface SetupRoutes {
  'setup:complete': Call<SetupInput, SetupResult>;
  'setup:switchMode': Call<{ businessType: BusinessType }, Settings>;
}
