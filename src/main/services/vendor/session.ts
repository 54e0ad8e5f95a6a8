// The owner's online session: kept for a working day, one for the whole till.

import type { OwnerAccount } from '@shared/routes/account';
import { isRecord, parseJson } from '@shared/values';
import { audit } from '../core/audit';
import type { PinnedBusiness } from '../core/pin-business';
import {
  deleteSecret,
  encryptionAvailable,
  getSecret,
  hasSecret,
  OWNER_SESSION,
  setSecret,
} from '../core/vault';
import { serverUrl } from './link';
import { accountMemory, type OwnerSession } from './memory';
import { AccountError, type Answer, exchange, type Json, sendAsTill, textOf } from './requests';

/** Counted from the sign-in, whatever the owner does meanwhile. */
const SESSION_KEEP_MS = 23 * 60 * 60 * 1000;
const NOT_SIGNED_IN = 'Sign in to your account first.';
export const NOT_COMPLETED = 'The sign-in was not completed.';

/** Stores a secret of the online account, or drops it. Signing in and out works without the store too. */
export function rememberSecret(key: string, value: object | null): void {
  try {
    if (value && encryptionAvailable()) setSecret(key, JSON.stringify(value));
    else if (hasSecret(key)) deleteSecret(key);
  } catch {
    // What could not be stored lasts until the till is closed.
  }
}

export function recallSecret(key: string): Json | null {
  const value = parseJson(getSecret(key));
  return isRecord(value) ? value : null;
}

/** Keeps a new session, or (null) ends the present one. */
export function keepSession(session: OwnerSession | null): void {
  const memory = accountMemory();
  memory.session = session;
  memory.sessionRead = true;
  rememberSecret(OWNER_SESSION, session && { ...session, savedAt: Date.now() });
}

export const isOwner = (value: unknown): value is OwnerAccount =>
  isRecord(value) && textOf(value.id) !== '';

/** The session in force; the first call of a run brings the stored one back. */
export function ownerSession(): OwnerSession | null {
  const memory = accountMemory();
  if (memory.sessionRead) return memory.session;
  memory.sessionRead = true;
  const saved = recallSecret(OWNER_SESSION);
  if (!saved) return null;
  const token = textOf(saved.token);
  const server = textOf(saved.server);
  const fresh = Number(saved.savedAt) > Date.now() - SESSION_KEEP_MS;
  if (fresh && token && server === serverUrl() && isOwner(saved.owner)) {
    memory.session = { token, server, owner: saved.owner };
  } else {
    rememberSecret(OWNER_SESSION, null);
  }
  return memory.session;
}

/** The answer's record, or what the server said against it. */
async function read(sent: Promise<Answer | null>): Promise<Json> {
  let answer: Answer | null;
  try {
    answer = await sent;
  } catch {
    throw new AccountError(
      'Could not reach the Pelluvo server. Check the internet connection and try again.',
    );
  }
  if (!answer) throw new AccountError(NOT_SIGNED_IN, 401);
  const { ok, status, json } = answer;
  if (ok) return json ?? {};
  throw new AccountError(textOf(json?.error) || `The server answered with HTTP ${status}.`, status);
}

/** A request of the online account that nobody has to be signed in for. */
export const openRequest = (
  server: string,
  method: 'GET' | 'POST',
  path: string,
  body?: object,
): Promise<Json> => read(exchange(server + path, { method, body }));

/** A request in the owner's name. A token that the server refuses ends the session. */
export async function ownerRequest(
  method: 'GET' | 'POST',
  path: string,
  body?: object,
): Promise<Json> {
  const session = ownerSession();
  if (!session) throw new AccountError(NOT_SIGNED_IN, 401);
  const headers = { Authorization: `Bearer ${session.token}` };
  try {
    return await read(exchange(session.server + path, { method, headers, body }));
  } catch (error) {
    const refused = error instanceof AccountError && error.status === 401;
    // Somebody else may have signed in while this request was on its way.
    if (refused && accountMemory().session === session) keepSession(null);
    throw error;
  }
}

/** Keeps the session of a sign-in that the server has granted. */
export function acceptSignIn(
  { token, owner }: Json,
  server: string,
  refusal = NOT_COMPLETED,
): OwnerAccount {
  if (!textOf(token) || !isOwner(owner)) throw new AccountError(refusal);
  keepSession({ token: textOf(token), owner, server });
  return owner;
}

/** The entry belongs to the business that was open when the owner began to sign in. */
export function logSignIn(business: PinnedBusiness, owner: OwnerAccount, method?: string): void {
  if (!business.isOpen()) return;
  const { email } = owner;
  if (method) audit(null, 'account.signed_in', 'account', null, { email, method });
  else audit(null, 'account.signed_up', 'account', null, { email });
}

/** What the owner's token would ask, asked with the key of the business this till belongs to. */
export const asTill = (path: string, body: object = {}): Promise<Json> =>
  read(sendAsTill(path, body));
