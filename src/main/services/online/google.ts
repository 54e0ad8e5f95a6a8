// Signing in with Google: the owner finishes in the computer's browser, and perhaps with a mailed code.
import type { GoogleOutcome, SentAgain } from '@shared/routes/account';
import { isRecord } from '@shared/values';
import { openExternal } from '../../platform/links';
import { pinBusiness } from '../core/pin-business';
import { GOOGLE_PENDING } from '../core/vault';
import { serverUrl } from '../vendor/link';
import { accountMemory, type GoogleHandOff } from '../vendor/memory';
import { AccountError, type Json, textOf } from '../vendor/requests';
import {
  acceptSignIn,
  logSignIn,
  openRequest,
  recallSecret,
  rememberSecret,
} from '../vendor/session';
import { deliveryOf, pollHandOff } from './hand-off';

const NOT_STARTED = 'Choose Continue with Google first.';

export function cancelGoogle(): void {
  accountMemory().google = null;
  rememberSecret(GOOGLE_PENDING, null);
}

/** The hand-off under way; one that was stored before a restart goes on. */
export function googlePending(): GoogleHandOff | null {
  const memory = accountMemory();
  if (!memory.google) {
    const saved = recallSecret(GOOGLE_PENDING);
    if (!saved) return null;
    const { poll, server, expiresAt } = saved;
    memory.google = { poll: textOf(poll), server: textOf(server), expiresAt: Number(expiresAt) };
  }
  const { server, expiresAt } = memory.google;
  if (server !== serverUrl() || !(expiresAt > Date.now())) cancelGoogle();
  return memory.google;
}

/** Only a page of Google, PayPal or the vendor server itself is opened on the server's word. */
async function openTrusted(address: string): Promise<void> {
  const page = URL.canParse(address) ? new URL(address) : null;
  const partner =
    page?.protocol === 'https:' &&
    /^(accounts\.google\.com|([a-z0-9-]+\.)*paypal\.com)$/.test(page.host);
  if (!page || !(partner || page.origin === new URL(serverUrl()).origin)) {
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
  const answer = await openRequest(server, 'POST', '/v1/auth/google/start');
  const handOff = { poll: textOf(answer.poll), server, expiresAt: Number(answer.expiresAt) };
  const url = textOf(answer.url);
  accountMemory().google = handOff;
  rememberSecret(GOOGLE_PENDING, handOff);
  if (openBrowser) await openTrusted(url);
  return { expiresAt: handOff.expiresAt, url };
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
  const handOff = googlePending();
  if (!handOff) throw new AccountError('Choose “Continue with Google” first.');
  const business = pinBusiness();
  // A wait that was cancelled and begun anew meanwhile is not this answer's to end.
  const end = (): void => {
    if (accountMemory().google === handOff) cancelGoogle();
  };
  const answer = await pollHandOff('/v1/auth/google/poll', handOff, end);
  if (answer.pending) return { pending: true };
  if (isRecord(answer.otp)) return codeStep(answer.otp);
  if (answer.otpRequired && textOf(answer.email)) return codeStep(answer);
  end();
  const refusal = textOf(answer.error) || 'Google did not sign you in.';
  const owner = acceptSignIn(answer.ok ? answer : {}, handOff.server, refusal);
  logSignIn(business, owner, 'google');
  return { pending: false, owner, created: Boolean(answer.created) };
}

function requireHandOff(): GoogleHandOff {
  const { google } = accountMemory();
  if (!google) throw new AccountError(NOT_STARTED);
  return google;
}

/** A wrong code leaves the hand-off open for another. */
export async function googleConfirm(code: string): Promise<GoogleOutcome> {
  const { server, poll } = requireHandOff();
  const answer = await openRequest(server, 'POST', '/v1/auth/google/confirm', { poll, code });
  const owner = acceptSignIn(answer.ok ? answer : {}, server, 'Google sign-in was not confirmed.');
  cancelGoogle();
  return { pending: false, owner, created: Boolean(answer.created) };
}

export async function googleResend(): Promise<SentAgain> {
  const { server, poll } = requireHandOff();
  return openRequest(server, 'POST', '/v1/auth/google/resend', { poll });
}
