// The requests of the online area: the owner's account, linking the till, and what the shop shares.
import { MANAGER, OPEN, type RequestContext, route, uid } from '../../dispatcher';
import { ownerOnly } from '../setup/setup';
import { getVendorLink } from '../vendor/link';
import { ownerSession } from '../vendor/session';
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

/** Lets only the owner through; answers who acts on this till, if anybody is signed in. */
function guard(context: RequestContext): string | null {
  // An outdated session is dropped first, or it would still speak for the owner.
  ownerSession();
  ownerOnly(context);
  return context.user?.id ?? null;
}

route('account:status', () => accountStatus(), OPEN);
route('account:link', () => getVendorLink(), OPEN);
route('account:catalogue', () => publicCatalogue(), OPEN);
route('account:setServer', ({ url }, context) => setServer(url, guard(context)), OPEN);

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
    guard(context);
    return ownerAccount();
  },
  OPEN,
);
route('account:businesses', () => ownerBusinesses(), OPEN);
route(
  'account:createBusiness',
  (business, context) => {
    guard(context);
    return createBusiness(business);
  },
  OPEN,
);
route('account:connect', ({ shopId }, context) => connect(shopId, guard(context)), OPEN);
route('account:chooseBusiness', ({ shopId, ownerPin }) => chooseBusiness(shopId, ownerPin), OPEN);
route('setup:owner', (entry) => enterOwner(entry ?? {}), OPEN);

route('auth:branding', (payload) => branding(payload?.scope === 'selection'), OPEN);
route('settings:shopLogo', ({ path }, context) => setShopLogo(path, uid(context)), MANAGER);
