// Signing in with the owner PIN: the vendor server mails a link, and pressing it approves.
import { hostname } from 'node:os';
import type { EmailWait, OwnerAccount, SentAgain } from '@shared/routes/account';
import { pinBusiness } from '../core/pin-business';
import { serverUrl } from '../vendor/link';
import { accountMemory, type HandOff } from '../vendor/memory';
import { AccountError, textOf } from '../vendor/requests';
import { acceptSignIn, logSignIn, NOT_COMPLETED, openRequest } from '../vendor/session';
import { deliveryOf, pollHandOff } from './hand-off';

/** The owner reads it in the e-mail, to know which till is asking. */
function deviceLabel(): string {
  const system = process.platform === 'darwin' ? 'Mac' : 'Windows';
  return `Pelluvo for ${system} (${hostname()})`.slice(0, 80);
}

export function cancelEmail(): void {
  accountMemory().email = null;
}

export async function emailStart(email: string, pin: string): Promise<EmailWait> {
  const server = serverUrl();
  const answer = await openRequest(server, 'POST', '/v1/auth/email/start', {
    email: textOf(email).trim(),
    pin: textOf(pin).trim(),
    device: deviceLabel(),
  });
  accountMemory().email = { poll: textOf(answer.poll), server };
  return {
    email: textOf(answer.email),
    minutes: Number(answer.minutes),
    expiresAt: Number(answer.expiresAt),
    delivery: deliveryOf(answer.delivery),
  };
}

function requireHandOff(): HandOff {
  const { email } = accountMemory();
  if (!email) throw new AccountError('Enter your email and PIN first.');
  return email;
}

export async function emailPoll(): Promise<
  { pending: true } | { pending: false; owner: OwnerAccount }
> {
  const handOff = requireHandOff();
  const business = pinBusiness();
  const end = (): void => {
    if (accountMemory().email === handOff) cancelEmail();
  };
  const answer = await pollHandOff('/v1/auth/email/poll', handOff, end);
  if (answer.pending) return { pending: true };
  end();
  const refusal = textOf(answer.error) || NOT_COMPLETED;
  const owner = acceptSignIn(answer.ok ? answer : {}, handOff.server, refusal);
  logSignIn(business, owner, 'email-pin');
  return { pending: false, owner };
}

export async function emailResend(): Promise<SentAgain> {
  const { server, poll } = requireHandOff();
  return openRequest(server, 'POST', '/v1/auth/email/resend', { poll });
}
