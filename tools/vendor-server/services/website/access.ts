// The owner's view of the website API. Every request returns the whole access record.
import type { ApiAccessStatus } from '@shared/routes/website';
import { announce } from '../../console';
import { type Service, type ShopContext, shopRoute } from '../../router';
import { digest } from '../../secrets';
import { BRANCH_TABLES, listBranches, PAYMENT_METHODS, saveBranch } from './branches';
import {
  createKey,
  getUsage,
  KEY_TABLES,
  listKeys,
  replaceKey,
  resetKeys,
  revokeKey,
  SCOPES,
  updateKey,
} from './keys';

/**
 * Each entry of CHANGES becomes a POST route that runs its change and then builds the full status.
 * That order matters, since the status is read from the database and has to show the change. A new
 * secret is merged into the answer to the request that issued it.
 */
function accessStatus({ db, shop, baseUrl }: ShopContext): ApiAccessStatus {
  const keys = listKeys(db, shop.id);
  const usage = getUsage(db, shop.id);
  announce(`Practice website, to place an order with a secret key: ${baseUrl}/website`);
  return {
    status: 'active',
    apiId: `api_${digest(shop.id).slice(0, 16)}`,
    hasSecret: keys.length > 0,
    keys,
    apiScopes: [...SCOPES],
    branches: listBranches(db, shop.id),
    paymentMethodOptions: PAYMENT_METHODS,
    usage: { requests: usage?.requests ?? 0 },
    lastUsedAt: usage?.lastUsedAt,
  };
}

/**
 * Keys are the last part of the route's path. A handler that issues no key returns undefined,
 * which adds nothing when spread.
 */
const CHANGES: Record<string, (context: ShopContext) => { secret: string } | undefined> = {
  get: () => undefined,
  secret: resetKeys,
  'keys/create': createKey,
  'keys/update': updateKey,
  'keys/replace': replaceKey,
  'keys/revoke': revokeKey,
  branch: saveBranch,
};

export const websiteAccess: Service = {
  tables: KEY_TABLES + BRANCH_TABLES,
  routes: Object.entries(CHANGES).map(([path, change]) =>
    shopRoute(`POST /v1/api-access/${path}`, (context) => ({
      ...change(context),
      ...accessStatus(context),
    })),
  ),
};
