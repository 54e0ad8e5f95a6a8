// Test fixture: a shop that is set up, with its staff signed in.
import type { SetupInput } from '@shared/routes/setup';
import type { TillClient } from './till';

export const PINS = { admin: '1111', cashier: '2222', manager: '3333' } as const;

export type ShopTokens = Record<keyof typeof PINS, string>;

/** Sets the till up with Mira (administrator), Sam (cashier) and Noor (manager) and signs each in. */
export async function openShop(
  till: TillClient,
  options: Partial<Omit<SetupInput, 'admin' | 'staff'>> = {},
): Promise<ShopTokens> {
  const { admin, team } = await till.ask('setup:complete', {
    businessType: 'retail',
    storeName: 'Corner Shop',
    admin: { name: 'Mira', pin: PINS.admin },
    staff: [
      { name: 'Sam', pin: PINS.cashier, role: 'cashier' },
      { name: 'Noor', pin: PINS.manager, role: 'manager' },
    ],
    ...options,
  });
  const [cashier, manager] = team;
  return {
    admin: await signIn(till, PINS.admin, admin.id),
    cashier: await signIn(till, PINS.cashier, cashier?.id),
    manager: await signIn(till, PINS.manager, manager?.id),
  };
}

/** Signs in with a PIN and returns the session token. */
export async function signIn(
  till: TillClient,
  pin: string,
  userId?: string,
  branchId?: string,
): Promise<string> {
  const result = await till.ask('auth:loginPin', { pin, userId, branchId });
  if (!result.ok) throw new Error(result.error);
  return result.session.token;
}
