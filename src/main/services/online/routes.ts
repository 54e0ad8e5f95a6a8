// Routes for the owner's online account, linking the till, branding and the shop logo.
import { MANAGER, OPEN, type RequestContext, route, uid } from '../../dispatcher';
import { ownerOnly } from '../setup/setup';
import { syncSoon } from '../sync/catalogue/run';
import { nudge, sendPending } from '../sync/service';
import { getVendorLink } from '../vendor/link';
import { setShopLogo } from '../vendor/shop-logo';
import { branding } from './branding';
import { chooseBusiness, connect } from './connect';
import { cancelEmail, emailPoll, emailResend, emailStart } from './email-link';
import { cancelGoogle, googleConfirm, googlePoll, googleResend, googleStart } from './google';
import {
  accountStatus,
  createBusiness,
  logIn,
  ownerAccount,
  ownerBusinesses,
  publicCatalogue,
  setServer,
  signOut,
  signUp,
} from './owner';
import { enterOwner } from './owner-entry';

/** Throws unless the caller may manage the online account. Returns the acting user's id, if any. */
function requireOwnerAccess(context: RequestContext): string | null {
  ownerOnly(context);
  return context.user?.id ?? null;
}

route('account:status', () => accountStatus(), OPEN);
route('account:link', () => getVendorLink(), OPEN);
route('account:catalogue', () => publicCatalogue(), OPEN);
route('account:setServer', ({ url }, context) => setServer(url, requireOwnerAccess(context)), OPEN);

route('account:signup', (fields) => signUp(fields), OPEN);
route('account:login', ({ email, password }) => logIn(email, password), OPEN);
route('account:signOut', () => signOut(), OPEN);

route('account:googleStart', (payload) => googleStart(payload?.openBrowser !== false), OPEN);
route('account:googlePoll', () => googlePoll(), OPEN);
route('account:googleConfirm', ({ code }) => googleConfirm(code), OPEN);
route('account:googleResend', () => googleResend(), OPEN);
route('account:googleCancel', () => cancelGoogle(), OPEN);

route('account:emailStart', ({ email, pin }) => emailStart(email, pin), OPEN);
route('account:emailPoll', () => emailPoll(), OPEN);
route('account:emailResend', () => emailResend(), OPEN);
route('account:emailCancel', () => cancelEmail(), OPEN);

route(
  'account:me',
  (_, context) => {
    requireOwnerAccess(context);
    return ownerAccount();
  },
  OPEN,
);
route('account:businesses', () => ownerBusinesses(), OPEN);
route(
  'account:createBusiness',
  (business, context) => {
    requireOwnerAccess(context);
    return createBusiness(business);
  },
  OPEN,
);
route(
  'account:connect',
  async ({ shopId, details }, context) => {
    const userId = requireOwnerAccess(context);
    await sendPending();
    const result = await connect(shopId, userId, details);
    nudge();
    return result;
  },
  OPEN,
);
route(
  'account:chooseBusiness',
  async ({ shopId, ownerPin }) => {
    await sendPending();
    return chooseBusiness(shopId, ownerPin).finally(syncSoon);
  },
  OPEN,
);
route('setup:owner', (entry) => enterOwner(entry ?? {}).finally(nudge), OPEN);

route('auth:branding', (payload) => branding(payload?.scope === 'selection'), OPEN);
route('settings:shopLogo', ({ path }, context) => setShopLogo(path, uid(context)), MANAGER);
