// The owner's online account: signing up, in and out, and listing and creating businesses.
import type {
  AccountStatus,
  NewBusiness,
  OwnerAccount,
  OwnerBusinesses,
  OwnerShop,
} from '@shared/routes/account';
import { isRecord, textOf } from '@shared/values';
import { isPackaged } from '../../platform/app';
import { pinBusiness } from '../core/pin-business';
import type { OwnerSession } from '../vendor/account-state';
import { downloadServerImage } from '../vendor/files';
import {
  FIXED_SERVER_MESSAGE,
  getVendorLink,
  isPelluvoServer,
  normalizeUrl,
  saveVendorLink,
  serverUrl,
} from '../vendor/link';
import { AccountError } from '../vendor/requests';
import {
  acceptSignIn,
  asTill,
  auditSignIn,
  ensureSession,
  isOwnerAccount,
  ownerRequest,
  publicRequest,
  setSession,
} from '../vendor/session';
import { cancelEmail } from './email-link';
import { cancelGoogle, restoreGooglePending } from './google';
import { keepDetails } from './shop-details';

export function accountStatus(): AccountStatus {
  const session = ensureSession();
  const server = serverUrl();
  return {
    server,
    builtIn: isPelluvoServer(server),
    signedIn: session !== null,
    owner: session?.owner ?? null,
    googlePending: restoreGooglePending() !== null,
  };
}

export const publicCatalogue = (): Promise<{ google?: boolean }> =>
  publicRequest(serverUrl(), 'GET', '/v1/catalogue');

export async function signUp(fields: object): Promise<{ owner: OwnerAccount; created: true }> {
  const server = serverUrl();
  const business = pinBusiness();
  const response = await publicRequest(server, 'POST', '/v1/owner/signup', fields);
  const owner = acceptSignIn(response, server);
  auditSignIn(business, owner);
  return { owner, created: true };
}

export async function logIn(email: string, password: string): Promise<{ owner: OwnerAccount }> {
  const server = serverUrl();
  const business = pinBusiness();
  const response = await publicRequest(server, 'POST', '/v1/owner/login', { email, password });
  const owner = acceptSignIn(response, server);
  auditSignIn(business, owner, 'password');
  return { owner };
}

export function signOut(): void {
  setSession(null);
  cancelGoogle();
  cancelEmail();
}

const LOOPBACK: readonly string[] = ['localhost', '127.0.0.1', '[::1]'];

/** Points a development build at another vendor server. */
export function setServer(address: string, userId: string | null): { server: string } {
  if (isPackaged()) throw new Error(FIXED_SERVER_MESSAGE);
  const server = normalizeUrl(textOf(address));
  if (!URL.canParse(server)) throw new Error('That is not a web address.');
  const { protocol, hostname } = new URL(server);
  if (protocol !== 'https:' && !(protocol === 'http:' && LOOPBACK.includes(hostname))) {
    throw new Error('The server address has to start with https://');
  }
  const link = getVendorLink();
  if (link.hasKey && link.url !== server) {
    throw new Error('This till is already linked to a business on another server.');
  }
  saveVendorLink(server, null, userId);
  signOut();
  return { server };
}

const shopsOf = (value: unknown): OwnerShop[] =>
  Array.isArray(value) ? value.filter((shop) => isRecord(shop) && textOf(shop.id)) : [];

/** The signed-in owner and their businesses. Logos are still server URLs. */
export async function fetchOwner(): Promise<{ owner: OwnerAccount; shops: OwnerShop[] }> {
  const session = ensureSession();
  const { owner, shops } = await ownerRequest('GET', '/v1/owner/me');
  // `ownerRequest` has already thrown if there was no session.
  const known = (session as OwnerSession).owner;
  return { owner: isOwnerAccount(owner) ? owner : known, shops: shopsOf(shops) };
}

/** Like `fetchOwner`, but falls back to the shop key while the owner is signed out. */
export async function fetchBusinesses(): Promise<{
  owner: OwnerAccount | null;
  shops: OwnerShop[];
}> {
  if (ensureSession()) return fetchOwner();
  const { owner, shops } = await asTill('/v1/shop/owner-businesses');
  return { owner: isOwnerAccount(owner) ? owner : null, shops: shopsOf(shops) };
}

/** A business whose logo can't be fetched is listed without one. */
const localLogos = (shops: OwnerShop[], server: string): Promise<OwnerShop[]> =>
  Promise.all(
    shops.map(async (shop) => {
      const address = textOf(shop.logo);
      if (!address) return { ...shop, logo: null };
      const logo = await downloadServerImage(server, address, 'shop-logo').catch(() => null);
      return { ...shop, logo };
    }),
  );

export async function ownerAccount(): Promise<{ owner: OwnerAccount; shops: OwnerShop[] }> {
  const server = ensureSession()?.server ?? serverUrl();
  const { owner, shops } = await fetchOwner();
  return { owner, shops: await localLogos(shops, server) };
}

export async function ownerBusinesses(): Promise<OwnerBusinesses> {
  const session = ensureSession();
  const server = session?.server ?? serverUrl();
  const { owner, shops } = await fetchBusinesses();
  return { owner, shops: await localLogos(shops, server), signedIn: session !== null };
}

export async function createBusiness({ details, ...business }: NewBusiness): Promise<OwnerShop> {
  const { name, businessType } = business;
  keepDetails({ name, businessType }, details);
  const { shop } = await ownerRequest('POST', '/v1/owner/shops', business);
  if (!isRecord(shop) || !textOf(shop.id)) {
    throw new AccountError('The server did not create the business. Try again.');
  }
  return { ...(shop as unknown as OwnerShop), logo: null };
}
