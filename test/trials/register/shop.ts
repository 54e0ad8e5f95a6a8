// The shop of this trial: one till and its window, with a manager signed in.
import type { BusinessType } from '@shared/business';
import { openShop } from '../../shop';
import { startTill, type TestTill, type TillClient } from '../../till';
import { chance } from '../chance';
import { createFolder } from '../clean-up';
import { openWindow, signInWindow } from '../window';

export const TRADE = (process.env.TRADE ?? 'restaurant') as BusinessType;

export let till: TestTill;
export let manager = '';
export let admin = '';

export const ask: TillClient['ask'] = (route, payload) => till.ask(route, payload, manager);

/** Also refreshes the window, which reads the settings when somebody signs in. */
export async function setTaxes(taxRate: number, serviceCharge: number): Promise<void> {
  await ask('settings:set', { taxRate, serviceCharge });
  await signInWindow(manager);
}

export async function openTrialShop(): Promise<void> {
  till = await startTill({ userData: await createFolder() });
  ({ manager, admin } = await openShop(till, { businessType: TRADE }));
  openWindow(till, () => chance(0.7));
}
