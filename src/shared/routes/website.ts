// The API through which a shop's own website reaches its business, and the orders that it places.
import type { Call } from './call';

export interface ApiKeyInput {
  label: string;
  scopes: string[];
  /** The till's branch ids. Empty means all branches. */
  branches: string[];
}

export interface ApiKey extends ApiKeyInput {
  id: string;
  /** The key's last characters. */
  hint: string;
  /** Set on a replaced key, which works until then. */
  expiresAt?: number | string | null;
}

export interface ApiBranchInput {
  branchId: string;
  timezone: string;
  address: string;
  phone: string;
  email: string;
  /** The business number. */
  abn: string;
  gstRegistered: boolean;
  paymentMethods: string[];
}

export interface ApiBranch extends ApiBranchInput {
  /** The API's own id for the branch. */
  id: string;
  name: string;
}

export interface ApiAccess {
  /** "active" while the website may use the API. */
  status?: string;
  apiId?: string;
  /** The single secret, used while the shop has no `keys`. */
  hasSecret?: boolean;
  secretHint?: string;
  secretCreatedAt?: number | string | null;
  keys: ApiKey[];
  apiScopes: string[];
  branches: ApiBranch[];
  paymentMethodOptions: { id: string; name: string }[];
  usage?: { requests: number };
  lastUsedAt?: number | string | null;
  docsUrl?: string | null;
}

/** As the server sends it: any list may be missing. A new `secret` is sent this once only. */
export type ApiAccessStatus = Partial<ApiAccess> & { secret?: string };

/** Typed by the website's customer, so never to be trusted as markup. */
export interface OnlineOrderDetails {
  branch?: Partial<Omit<ApiBranch, 'id' | 'branchId' | 'paymentMethods'>>;
  /** The website's own booking reference. */
  externalId?: string;
  customerEmail?: string;
  invoiceSendTo?: string;
  customerPhone?: string;
  vehicle?: Partial<Record<'category' | 'make' | 'model' | 'colour' | 'plate', string>>;
  /** ISO 8601. */
  work?: { startedAt?: string; completedAt?: string };
}

export interface WebsiteRoutes {
  'settings:apiAccess': Call<null, ApiAccessStatus>;
  'settings:createApiSecret': Call<null, ApiAccessStatus>;
  'settings:createApiKey': Call<ApiKeyInput, ApiAccessStatus>;
  'settings:updateApiKey': Call<ApiKeyInput & { keyId: string }, ApiAccessStatus>;
  'settings:replaceApiKey': Call<{ keyId: string }, ApiAccessStatus>;
  'settings:revokeApiKey': Call<{ keyId: string }, ApiAccessStatus>;
  'settings:saveApiBranch': Call<ApiBranchInput, ApiAccessStatus>;
  'orders:claimOnline': Call<{ id: string }, object>;
  'orders:releaseOnline': Call<{ id: string }, object>;
  'orders:onlineDetails': Call<{ id: string }, OnlineOrderDetails>;
}
