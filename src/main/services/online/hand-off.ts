// Signing in somewhere else: the till asks now and then whether the owner is done there.
import type { Delivery } from '@shared/routes/account';
import type { HandOff } from '../vendor/memory';
import { AccountError, type Json } from '../vendor/requests';
import { openRequest } from '../vendor/session';

const passing = (error: unknown): boolean =>
  error instanceof AccountError && (error.status === 0 || error.status >= 500);

/** A lost connection or a server in trouble leaves the wait open; a refusal ends it. */
export async function pollHandOff(
  path: string,
  { server, poll }: HandOff,
  end: () => void,
): Promise<Json> {
  try {
    return await openRequest(server, 'POST', path, { poll });
  } catch (error) {
    if (passing(error)) return { pending: true };
    end();
    throw error;
  }
}

export const deliveryOf = (value: unknown): Delivery => (value === 'console' ? 'console' : 'email');
