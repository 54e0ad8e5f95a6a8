// Polling for a sign-in that the owner completes in the browser or by e-mail.
import type { Delivery } from '@shared/routes/account';
import type { Json } from '@shared/values';
import type { PendingSignIn } from '../vendor/account-state';
import { AccountError } from '../vendor/requests';
import { publicRequest } from '../vendor/session';

const isTemporary = (error: unknown): boolean =>
  error instanceof AccountError && (error.status === 0 || error.status >= 500);

/** A network failure or a 5xx counts as still pending. Any other error calls `end` and is thrown. */
export async function pollSignIn(
  path: string,
  { server, poll }: PendingSignIn,
  end: () => void,
): Promise<Json> {
  try {
    return await publicRequest(server, 'POST', path, { poll });
  } catch (error) {
    if (isTemporary(error)) return { pending: true };
    end();
    throw error;
  }
}

export const deliveryOf = (value: unknown): Delivery => (value === 'console' ? 'console' : 'email');
