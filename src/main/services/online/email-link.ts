// Signs the owner in by PIN, once the link in an e-mail has been opened.
import { hostname } from 'node:os';
import type { EmailWait, OwnerAccount, SentAgain } from '@shared/routes/account';
import { textOf } from '@shared/values';
import { pinBusiness } from '../core/pin-business';
import { accountState, type PendingSignIn } from '../vendor/account-state';
import { serverUrl } from '../vendor/link';
import { AccountError } from '../vendor/requests';
import { acceptSignIn, auditSignIn, NOT_COMPLETED, publicRequest } from '../vendor/session';
import { deliveryOf, pollSignIn } from './pending-sign-in';

/** Shown in the e-mail, so the owner knows which till is asking. */
function deviceLabel(): string {
  const system = process.platform === 'darwin' ? 'Mac' : 'Windows';
  return `Pelluvo for ${system} (${hostname()})`.slice(0, 80);
}

export function cancelEmail(): void {
  accountState().emailPending = null;
}

export async function emailStart(email: string, pin: string): Promise<EmailWait> {
  const server = serverUrl();
  const response = await publicRequest(server, 'POST', '/v1/auth/email/start', {
    email: textOf(email).trim(),
    pin: textOf(pin).trim(),
    device: deviceLabel(),
  });
  accountState().emailPending = { poll: textOf(response.poll), server };
  return {
    email: textOf(response.email),
    minutes: Number(response.minutes),
    expiresAt: Number(response.expiresAt),
    delivery: deliveryOf(response.delivery),
  };
}

function requirePendingSignIn(): PendingSignIn {
  const { emailPending } = accountState();
  if (!emailPending) throw new AccountError('Enter your email and PIN first.');
  return emailPending;
}

export async function emailPoll(): Promise<
  { pending: true } | { pending: false; owner: OwnerAccount }
> {
  const signIn = requirePendingSignIn();
  const business = pinBusiness();
  const end = (): void => {
    if (accountState().emailPending === signIn) cancelEmail();
  };
  const response = await pollSignIn('/v1/auth/email/poll', signIn, end);
  if (response.pending) return { pending: true };
  end();
  const failureMessage = textOf(response.error) || NOT_COMPLETED;
  const owner = acceptSignIn(response.ok ? response : {}, signIn.server, failureMessage);
  auditSignIn(business, owner, 'email-pin');
  return { pending: false, owner };
}

export async function emailResend(): Promise<SentAgain> {
  const { server, poll } = requirePendingSignIn();
  return publicRequest(server, 'POST', '/v1/auth/email/resend', { poll });
}
