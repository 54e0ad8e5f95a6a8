// Sign-in with Google, completed in the system browser and sometimes with an e-mailed code.
import type { GoogleOutcome, SentAgain } from '@shared/routes/account';
import { isRecord, type Json, textOf } from '@shared/values';
import { openExternal } from '../../platform/links';
import { pinBusiness } from '../core/pin-business';
import { GOOGLE_PENDING_SECRET } from '../core/vault';
import { accountState, type PendingGoogleSignIn } from '../vendor/account-state';
import { serverUrl } from '../vendor/link';
import { AccountError } from '../vendor/requests';
import {
  acceptSignIn,
  auditSignIn,
  publicRequest,
  readSecret,
  storeSecret,
} from '../vendor/session';
import { deliveryOf, pollSignIn } from './pending-sign-in';

const NOT_STARTED = 'Choose Continue with Google first.';

export function cancelGoogle(): void {
  accountState().googlePending = null;
  storeSecret(GOOGLE_PENDING_SECRET, null);
}

/** The pending Google sign-in, including one saved before a restart. */
export function restoreGooglePending(): PendingGoogleSignIn | null {
  const state = accountState();
  if (!state.googlePending) {
    const saved = readSecret(GOOGLE_PENDING_SECRET);
    if (!saved) return null;
    const { poll, server, expiresAt } = saved;
    state.googlePending = {
      poll: textOf(poll),
      server: textOf(server),
      expiresAt: Number(expiresAt),
    };
  }
  const { server, expiresAt } = state.googlePending;
  if (server !== serverUrl() || !(expiresAt > Date.now())) cancelGoogle();
  return state.googlePending;
}

/** The URL comes from the server, so only Google, PayPal and the server itself are allowed. */
async function openTrusted(address: string): Promise<void> {
  const page = URL.canParse(address) ? new URL(address) : null;
  const isPartner =
    page?.protocol === 'https:' &&
    /^(accounts\.google\.com|([a-z0-9-]+\.)*paypal\.com)$/.test(page.host);
  if (!page || !(isPartner || page.origin === new URL(serverUrl()).origin)) {
    throw new AccountError(
      'The server asked to open a page that is not Google or PayPal. It was not opened.',
    );
  }
  await openExternal(page.href);
}

export async function googleStart(
  openBrowser: boolean,
): Promise<{ expiresAt: number; url: string }> {
  const server = serverUrl();
  const response = await publicRequest(server, 'POST', '/v1/auth/google/start');
  const signIn = { poll: textOf(response.poll), server, expiresAt: Number(response.expiresAt) };
  const url = textOf(response.url);
  accountState().googlePending = signIn;
  storeSecret(GOOGLE_PENDING_SECRET, signIn);
  if (openBrowser) await openTrusted(url);
  return { expiresAt: signIn.expiresAt, url };
}

const codeStep = (step: Json): GoogleOutcome => ({
  pending: false,
  otp: {
    email: textOf(step.email),
    minutes: Number(step.minutes) || 10,
    delivery: deliveryOf(step.delivery),
  },
});

export async function googlePoll(): Promise<GoogleOutcome> {
  const signIn = restoreGooglePending();
  if (!signIn) throw new AccountError('Choose “Continue with Google” first.');
  const business = pinBusiness();
  // Don't cancel a newer sign-in that began while this poll was in flight.
  const end = (): void => {
    if (accountState().googlePending === signIn) cancelGoogle();
  };
  const response = await pollSignIn('/v1/auth/google/poll', signIn, end);
  if (response.pending) return { pending: true };
  if (isRecord(response.otp)) return codeStep(response.otp);
  if (response.otpRequired && textOf(response.email)) return codeStep(response);
  end();
  const failureMessage = textOf(response.error) || 'Google did not sign you in.';
  const owner = acceptSignIn(response.ok ? response : {}, signIn.server, failureMessage);
  auditSignIn(business, owner, 'google');
  return { pending: false, owner, created: Boolean(response.created) };
}

function requirePendingSignIn(): PendingGoogleSignIn {
  const { googlePending } = accountState();
  if (!googlePending) throw new AccountError(NOT_STARTED);
  return googlePending;
}

/** After a wrong code the sign-in stays pending, so the owner can try again. */
export async function googleConfirm(code: string): Promise<GoogleOutcome> {
  const { server, poll } = requirePendingSignIn();
  const response = await publicRequest(server, 'POST', '/v1/auth/google/confirm', { poll, code });
  const owner = acceptSignIn(
    response.ok ? response : {},
    server,
    'Google sign-in was not confirmed.',
  );
  cancelGoogle();
  return { pending: false, owner, created: Boolean(response.created) };
}

export async function googleResend(): Promise<SentAgain> {
  const { server, poll } = requirePendingSignIn();
  return publicRequest(server, 'POST', '/v1/auth/google/resend', { poll });
}
