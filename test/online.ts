// A till beside the practice vendor server, and owners who open their businesses on it.
import type { BusinessType } from '@shared/business';
import type { OwnerShop } from '@shared/routes/account';
import { startVendorServer, type VendorServer } from '../tools/vendor-server';
import { startTill, type TestTill } from './till';

export const ASHA = { name: 'Asha Perera', email: 'asha@shop.test', password: 'correct horse' };
export const BEN = { name: 'Ben Okoro', email: 'ben@shop.test', password: 'battery staple' };
export const OWNER_PIN = '4711';

/** A practice vendor server that the tills of this process find by themselves. */
export async function startVendor(): Promise<VendorServer> {
  const server = await startVendorServer();
  process.env.ORVANE_VENDOR_URL = server.url;
  return server;
}

export async function startOnlineTill(): Promise<{ server: VendorServer; till: TestTill }> {
  return { server: await startVendor(), till: await startTill() };
}

export const found = (
  till: TestTill,
  name: string,
  businessType: BusinessType = 'retail',
): Promise<OwnerShop> =>
  till.ask('account:createBusiness', { name, businessType, country: 'LK', currency: 'LKR' });

/** Founds a business for the signed-in owner and opens it; answers the owner's token on this till. */
export async function openBusiness(
  till: TestTill,
  name: string,
  businessType?: BusinessType,
): Promise<{ shop: OwnerShop; token: string }> {
  const shop = await found(till, name, businessType);
  await till.ask('account:connect', { shopId: shop.id });
  return { shop, token: await enter(till, OWNER_PIN) };
}

/** The owner, signed in online, enters the business that the till is linked to. */
export async function enter(till: TestTill, ownerPin?: string): Promise<string> {
  const result = await till.ask('setup:owner', { ownerPin });
  if (!result.ok) throw new Error(result.error);
  return result.session.token;
}

/** Makes the server's answer on this path wait: `reached` says that the till asked, `release` lets it go. */
export function holdAnswer(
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
