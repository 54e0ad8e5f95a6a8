// Test helpers: the practice vendor server, owner accounts and their businesses.
import type { BusinessType } from '@shared/business';
import type { OwnerShop } from '@shared/routes/account';
import { currentWindow } from '../src/main/start';
import { startVendorServer, type VendorServer } from '../tools/vendor-server';
import { startTill, type TestTill, type TillClient } from './till';

export const ASHA = { name: 'Asha Perera', email: 'asha@shop.test', password: 'correct horse' };
export const BEN = { name: 'Ben Okoro', email: 'ben@shop.test', password: 'battery staple' };
export const OWNER_PIN = '4711';

/** Starts a practice vendor server and points the tills of this process at it. */
export async function startVendor(): Promise<VendorServer> {
  const server = await startVendorServer();
  process.env.ORVANE_VENDOR_URL = server.url;
  return server;
}

export async function startOnlineTill(): Promise<{ server: VendorServer; till: TestTill }> {
  return { server: await startVendor(), till: await startTill() };
}

export const createBusiness = (
  till: TillClient,
  name: string,
  businessType: BusinessType = 'retail',
): Promise<OwnerShop> =>
  till.ask('account:createBusiness', { name, businessType, country: 'LK', currency: 'LKR' });

/** Creates a business for the signed-in owner and opens it. Returns the owner's staff token. */
export async function openBusiness(
  till: TillClient,
  name: string,
  businessType?: BusinessType,
): Promise<{ shop: OwnerShop; token: string }> {
  const shop = await createBusiness(till, name, businessType);
  await till.ask('account:connect', { shopId: shop.id });
  return { shop, token: await enterAsOwner(till, OWNER_PIN) };
}

/**
 * A window that starts before the test has signed up remembers "owner signed out", and would show
 * the business chooser after a reload. Opening a business through routes doesn't clear that flag.
 */
export async function forgetSignedOutOnReload(): Promise<void> {
  const page = await currentWindow()?.page();
  await page?.evaluate(() =>
    addEventListener('pagehide', () => localStorage.removeItem('pelluvo.accountSignedOut')),
  );
}

/** Signs the online owner in to the linked business and returns the staff token. */
export async function enterAsOwner(till: TillClient, ownerPin?: string): Promise<string> {
  const result = await till.ask('setup:owner', { ownerPin });
  if (!result.ok) throw new Error(result.error);
  await forgetSignedOutOnReload();
  return result.session.token;
}

/** Delays responses on this path until `release` is called. `reached` resolves on the first request. */
export function holdResponse(
  server: VendorServer,
  path: string,
): { reached: Promise<void>; release: () => void } {
  let reach = (): void => {};
  let release = (): void => {};
  const reached = new Promise<void>((resolve) => {
    reach = resolve;
  });
  const released = new Promise<undefined>((resolve) => {
    release = () => resolve(undefined);
  });
  server.intercept = (request) => {
    if (request.path !== path) return undefined;
    reach();
    return released;
  };
  return { reached, release };
}

/** Lets the server act on the next request to this path, but fails its response. */
export function loseResponse(server: VendorServer, path: string): void {
  server.intercept = async (request) => {
    if (request.path !== path) return undefined;
    server.intercept = null;
    await fetch(server.url + path, {
      method: 'POST',
      headers: {
        'Content-Type': 'application/json',
        'X-Shop-Key': `${request.headers['x-shop-key']}`,
      },
      body: JSON.stringify(request.body),
    });
    return { status: 503 };
  };
}
