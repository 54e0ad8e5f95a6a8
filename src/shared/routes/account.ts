// The owner's online account, the businesses it holds, and this till's place in one of them.
import type { BusinessType } from '../business';
import type { SignInResult } from './auth';
import type { Call } from './call';
import type { Settings } from './settings';

/** The owner as the vendor server knows them; further fields pass through. */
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
  /** The path of a local copy of the picture. */
  logo: string | null;
}

export interface OwnerBusinesses {
  owner: OwnerAccount | null;
  shops: OwnerShop[];
  /** false: the list came with this till's own key, the owner being signed out. */
  signedIn: boolean;
}

export interface AccountStatus {
  /** The vendor server's address in force. */
  server: string;
  builtIn: boolean;
  signedIn: boolean;
  owner: OwnerAccount | null;
  googlePending: boolean;
}

/** "console": a server without mail printed the code or the link on its own console. */
export type Delivery = 'email' | 'console';

/** A code on its way to the owner, to be typed here. */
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

/** A till is linked exactly when it holds a shop key. */
export interface VendorLinkState {
  url: string;
  hasKey: boolean;
  shopId: string | null;
}

export type LinkedShop = Omit<OwnerShop, 'logo'>;

export interface ConnectResult {
  ok: true;
  shop: LinkedShop;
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
}

export interface OwnerEntry {
  /** Needed for a business that was never set up on this till. */
  ownerPin?: string;
  branchName?: string;
  address?: string;
  phone?: string;
  currency?: string;
  currencySymbol?: string;
  taxRate?: number;
  /** Fills the catalogue with samples of the business type. */
  seedDemo?: boolean;
}

/** Pictures of the screens before sign-in, as paths of local files. */
export interface BrandingMedia {
  loginImage: string;
  loginVideoEnabled: boolean;
  loginVideo?: string;
  /** By business type, and "background". */
  businessImages: Partial<Record<string, string>>;
  branchImage?: string;
}

export interface SharedLogo {
  settings: Settings;
  /** Whether the business's other tills get the logo too; `error` says why not. */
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
  'account:createBusiness': Call<NewBusiness, OwnerShop>;
  'account:connect': Call<{ shopId: string }, ConnectResult>;
  'account:chooseBusiness': Call<
    { shopId: string; ownerPin?: string },
    ConnectResult | OwnerPinNeeded
  >;
  /** The owner, proved online, opens the linked business and is signed in on this till. */
  'setup:owner': Call<OwnerEntry | null, SignInResult>;
  'auth:branding': Call<{ scope?: 'login' | 'selection' } | null, BrandingMedia>;
  'settings:shopLogo': Call<{ path: string | null }, SharedLogo>;
}
