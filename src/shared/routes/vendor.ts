// The vendor's smaller services: account closure, the dealer link, hardware orders and releases.
import type { Call } from './call';

export interface ClosureStatus {
  /** False when the till is not linked. */
  available: boolean;
  scheduled: boolean;
  effectiveAt: number | string | null;
  closedAt: number | string | null;
  /** When a closure confirmed now would take effect. */
  wouldCloseAt: number | string | null;
  /** Where the confirmation code goes. */
  email: string;
  /** The reasons why the account cannot be closed yet. */
  blockers?: string[];
  pendingBills: number;
}

/** The dealer who supplied the till; not one of the shop's own suppliers. */
export interface DealerDetails {
  id: string | number;
  code: string;
  name: string;
  company_name?: string | null;
  company_address?: string | null;
  /** ISO 3166 alpha-2. */
  country?: string | null;
  phone?: string | null;
  email?: string | null;
  website_url?: string | null;
  logo_path?: string | null;
  /** The till's copy of the logo, since the window may not load outside addresses. */
  logoFile?: string;
}

export interface HardwareDelivery {
  label?: string | null;
  issue?: boolean;
  steps?: { label: string; state: 'done' | 'current' | 'next' }[];
  /** Newest first. */
  history?: { label: string; location?: string | null; note?: string | null; when: string }[];
  carrier?: string | null;
  trackingNumber?: string | null;
  trackingUrl?: string | null;
  /** Both begin with "YYYY-MM-DD". */
  estimatedDelivery?: string | null;
  deliveredAt?: string | null;
}

export interface HardwareOrder {
  id: string | number;
  status: string;
  summary: string;
  totalCents: number;
  currency?: string | null;
  delivery?: HardwareDelivery | null;
}

export interface AppRelease {
  currentVersion: string;
  latestVersion: string | null;
  updateAvailable: boolean;
  downloadUrl: string | null;
  notes: string;
}

export interface VendorRoutes {
  'closure:status': Call<null, ClosureStatus>;
  'closure:request': Call<null, { sentTo: string; throttled?: boolean }>;
  'closure:confirm': Call<{ code: string }, ClosureStatus>;
  'closure:cancel': Call<null, ClosureStatus>;
  'settings:dealer': Call<null, DealerDetails | null>;
  'settings:previewDealer': Call<{ code: string }, DealerDetails>;
  'settings:linkDealer': Call<{ code: string }, DealerDetails>;
  'settings:hardwareOrders': Call<null, { orders?: HardwareOrder[] }>;
  'sys:appRelease': Call<null, AppRelease>;
}
