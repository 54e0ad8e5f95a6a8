// The owner's online session (one per installation) and the account requests that use it.
import type { OwnerAccount } from '@shared/routes/account';
import { isRecord, type Json, parseJson, textOf } from '@shared/values';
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
import { accountState, type OwnerSession } from './account-state';
import { serverUrl } from './link';
import {
  AccountError,
  requestJson,
  requireSuccess,
  sendAsTill,
  type VendorResponse,
} from './requests';

/** Counted from sign-in; activity does not extend it. */
const SESSION_KEEP_MS = 23 * 60 * 60 * 1000;
const NOT_SIGNED_IN = 'Sign in to your account first.';
export const NOT_COMPLETED = 'The sign-in was not completed.';

/** Stores a secret, or deletes it (null). Never throws: signing in must work without a keyring. */
export function storeSecret(key: string, value: object | null): void {
  try {
    if (value && encryptionAvailable()) setSecret(key, JSON.stringify(value));
    else if (hasSecret(key)) deleteSecret(key);
  } catch {
    // The in-memory copy still lasts until the till quits.
  }
}

export function readSecret(key: string): Json | null {
  const value = parseJson(getSecret(key));
  return isRecord(value) ? value : null;
}

/** Replaces the session; null signs the owner out. */
export function setSession(session: OwnerSession | null): void {
  const state = accountState();
  state.session = session;
  state.isSignInFresh = session !== null;
  state.sessionLoaded = true;
  storeSecret(OWNER_SESSION, session && { ...session, savedAt: Date.now() });
}

/** Returns whether the owner has just signed in online. Each sign-in counts only once. */
export function consumeFreshSignIn(): boolean {
  const state = accountState();
  const wasFresh = state.isSignInFresh;
  state.isSignInFresh = false;
  return wasFresh;
}

export const isOwnerAccount = (value: unknown): value is OwnerAccount =>
  isRecord(value) && textOf(value.id) !== '';

/** The current session. The first call after start-up loads the saved one. */
export function ensureSession(): OwnerSession | null {
  const state = accountState();
  if (state.sessionLoaded) return state.session;
  state.sessionLoaded = true;
  const saved = readSecret(OWNER_SESSION);
  if (!saved) return null;
  const token = textOf(saved.token);
  const server = textOf(saved.server);
  const isFresh = Number(saved.savedAt) > Date.now() - SESSION_KEEP_MS;
  if (isFresh && token && server === serverUrl() && isOwnerAccount(saved.owner)) {
    state.session = { token, server, owner: saved.owner };
  } else {
    storeSecret(OWNER_SESSION, null);
  }
  return state.session;
}

const unwrapResponse = async (sent: Promise<VendorResponse | null>): Promise<Json> =>
  (await requireSuccess(sent, { notLinked: NOT_SIGNED_IN })).json ?? {};

/** An account request that needs no credential. */
export const publicRequest = (
  server: string,
  method: 'GET' | 'POST',
  path: string,
  body?: object,
): Promise<Json> => unwrapResponse(requestJson(server + path, { method, body }));

/** A request with the owner's token. A 401 response ends the session. */
export async function ownerRequest(
  method: 'GET' | 'POST',
  path: string,
  body?: object,
  timeoutMs?: number,
): Promise<Json> {
  const session = ensureSession();
  if (!session) throw new AccountError(NOT_SIGNED_IN, 401);
  const headers = { Authorization: `Bearer ${session.token}` };
  try {
    return await unwrapResponse(
      requestJson(session.server + path, { method, headers, body, timeoutMs }),
    );
  } catch (error) {
    const isRejected = error instanceof AccountError && error.status === 401;
    // Keep a newer session that began while this request was in flight.
    if (isRejected && accountState().session === session) setSession(null);
    throw error;
  }
}

/** Stores the session from a sign-in response, or throws if the response holds none. */
export function acceptSignIn(
  { token, owner }: Json,
  server: string,
  failureMessage = NOT_COMPLETED,
): OwnerAccount {
  if (!textOf(token) || !isOwnerAccount(owner)) throw new AccountError(failureMessage);
  setSession({ token: textOf(token), owner, server });
  return owner;
}

/** Skipped if the till switched business during the sign-in. No `method` means a sign-up. */
export function auditSignIn(business: PinnedBusiness, owner: OwnerAccount, method?: string): void {
  if (!business.isOpen()) return;
  const { email } = owner;
  if (method) audit(null, 'account.signed_in', 'account', null, { email, method });
  else audit(null, 'account.signed_up', 'account', null, { email });
}

/** An account request authenticated by the shop key, for when the owner is signed out. */
export const asTill = (path: string, body?: object, timeoutMs?: number): Promise<Json> =>
  unwrapResponse(sendAsTill(path, body, timeoutMs));
