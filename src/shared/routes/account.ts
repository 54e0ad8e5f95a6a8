// Routes for the owner's online account, its businesses, and linking this till to one of them.
import type { BusinessType } from '../business';
import type { SignInResult } from './auth';
import type { Call } from './call';
import type { Settings } from './settings';

/** The vendor server's owner record. Unlisted fields are passed through. */
export interface OwnerAccount {
  id: string;
  name: string;
  email: string;
  phone?: string | null;
  /** ISO 3166, two letters. */
  country?: string | null;
}

export interface OwnerShop {
  id: string;
  name: string;
  businessType: string;
  currency: string;
  /** A file on this till, downloaded from the account. */
  logo: string | null;
}

export interface OwnerBusinesses {
  owner: OwnerAccount | null;
  shops: OwnerShop[];
  /** False when the owner is signed out and the list was fetched with this till's shop key. */
  signedIn: boolean;
}

export interface AccountStatus {
  /** URL of the vendor server in use. */
  server: string;
  builtIn: boolean;
  signedIn: boolean;
  owner: OwnerAccount | null;
  googlePending: boolean;
}

/** "console": the server has no mail set up and logged the code or link instead. */
export type Delivery = 'email' | 'console';

/** A one-time code was sent to the owner, who must enter it on this till. */
export interface OtpStep {
  email: string;
  minutes: number;
  delivery: Delivery;
}

export type GoogleOutcome =
  | { pending: true }
  | { pending: false; otp: OtpStep }
  | { pending: false; owner: OwnerAccount; created: boolean };

export interface EmailWait {
  email: string;
  minutes: number;
  expiresAt: number;
  delivery: Delivery;
}

export interface SentAgain {
  email?: string;
  delivery?: Delivery;
}

/** The till is linked if `hasKey` is true. */
export interface VendorLinkState {
  url: string;
  hasKey: boolean;
  shopId: string | null;
}

export type LinkedShop = Omit<OwnerShop, 'logo'>;

export interface ConnectResult {
  ok: true;
  shop: LinkedShop;
  /** Of a business whose first set-up was interrupted on this till. */
  details?: ShopDetails;
}

export interface OwnerPinNeeded {
  ok: false;
  needsOwnerPin: true;
  error: string;
}

export interface NewBusiness {
  name: string;
  businessType: BusinessType;
  country: string;
  currency: string;
  phone?: string;
  dealerCode?: string;
  details?: ShopDetails;
}

/** What the owner typed about a new business. */
export interface ShopDetails {
  branchName: string;
  address: string;
  phone: string;
  currency: string;
  taxRate: number;
  /** Fills the catalogue with samples of the business type. */
  seedDemo: boolean;
}

export interface OwnerEntry extends Partial<ShopDetails> {
  /** Needed for a business that was never set up on this till. */
  ownerPin?: string;
  currencySymbol?: string;
}

/** `isPinKept`: another till has set the business up meanwhile, so `ownerPin` wasn't used. */
export type OwnerEntryResult = SignInResult & { isPinKept?: boolean };

/** Local file paths of the artwork on the sign-in screens. */
export interface BrandingMedia {
  loginImage: string;
  loginVideoEnabled: boolean;
  loginVideo?: string;
  /** Keyed by business type, plus "background". */
  businessImages: Partial<Record<string, string>>;
  branchImage?: string;
}

export interface SharedLogo {
  settings: Settings;
  /** Whether the logo was uploaded for the business's other tills; if not, see `error`. */
  shared: boolean;
  error?: string;
}

export interface AccountRoutes {
  'account:status': Call<null, AccountStatus>;
  'account:link': Call<null, VendorLinkState>;
  'account:catalogue': Call<null, { google?: boolean }>;
  'account:setServer': Call<{ url: string }, { server: string }>;
  'account:signup': Call<
    { name: string; email: string; password: string },
    { owner: OwnerAccount; created: true }
  >;
  'account:login': Call<{ email: string; password: string }, { owner: OwnerAccount }>;
  'account:googleStart': Call<{ openBrowser?: boolean } | null, { expiresAt: number; url: string }>;
  'account:googlePoll': Call<null, GoogleOutcome>;
  'account:googleConfirm': Call<{ code: string }, GoogleOutcome>;
  'account:googleResend': Call<null, SentAgain>;
  'account:googleCancel': Call<null, void>;
  'account:emailStart': Call<{ email: string; pin: string }, EmailWait>;
  'account:emailPoll': Call<null, { pending: true } | { pending: false; owner: OwnerAccount }>;
  'account:emailResend': Call<null, SentAgain>;
  'account:emailCancel': Call<null, void>;
  'account:signOut': Call<null, void>;
  'account:me': Call<null, { owner: OwnerAccount; shops: OwnerShop[] }>;
  'account:businesses': Call<null, OwnerBusinesses>;
  /** Here and in the next request, `details` are kept until the business is set up on this till. */
  'account:createBusiness': Call<NewBusiness, OwnerShop>;
  'account:connect': Call<{ shopId: string; details?: ShopDetails }, ConnectResult>;
  'account:chooseBusiness': Call<
    { shopId: string; ownerPin?: string },
    ConnectResult | OwnerPinNeeded
  >;
  /** Opens the linked business and signs in its owner, who has authenticated online. */
  'setup:owner': Call<OwnerEntry | null, OwnerEntryResult>;
  'auth:branding': Call<{ scope?: 'login' | 'selection' } | null, BrandingMedia>;
  'settings:shopLogo': Call<{ path: string | null }, SharedLogo>;
}
