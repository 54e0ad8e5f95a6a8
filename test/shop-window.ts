// Test fixture: a window on a new business of Asha's, linked to a practice server.
import type { BusinessType } from '@shared/business';
import type { VendorServer } from '../tools/vendor-server';
import { ASHA, openBusiness, startVendor } from './online';
import type { TestTill } from './till';
import { startWindow } from './window';

// Set by `openShopWindow`, as `page` is by `startWindow`.
export let server: VendorServer;
export let till: TestTill;
export let shopId: string;
/** The owner's session for requests. The window has its own, after `reloadAsOwner`. */
export let token: string;

export async function openShopWindow(name: string, businessType?: BusinessType): Promise<void> {
  server = await startVendor();
  till = await startWindow();
  await till.ask('account:signup', ASHA);
  const business = await openBusiness(till, name, businessType);
  shopId = business.shop.id;
  token = business.token;
}

/** Also safe after a start that failed part-way. */
export async function closeShopWindow(): Promise<void> {
  await till?.stop();
  await server?.stop();
}
