// JSON requests to the vendor server, including those authenticated by the shop key.
import { isRecord, type Json, messageOf, parseJson, recordOf, textOf } from '@shared/values';
import { isPackaged } from '../../platform/app';
import { getVendorLink, isPelluvoServer, vendorCredentials } from './link';

export interface VendorResponse {
  ok: boolean;
  status: number;
  /** null when the body is not a JSON object. */
  json: Json | null;
  /** Any JSON value, lists and null included; an empty object when the body isn't JSON. */
  value: unknown;
  text: string;
}

const TIMEOUT_MS = 20_000;
export const NO_CONTACT = 'Could not contact Pelluvo. Check the internet connection.';
const UNREACHABLE =
  'Could not reach the Pelluvo server. Check the internet connection and try again.';
const NOT_JSON = Symbol('not JSON');

/** `status` is 0 without a response, 401 when nobody is signed in, otherwise the HTTP status. */
export class AccountError extends Error {
  constructor(
    message: string,
    readonly status = 0,
  ) {
    super(message);
  }
}

const inFlight = new Set<AbortController>();

/** Fails every request still waiting for its response, so that none outlives the till. */
export function abortRequests(): void {
  for (const request of inFlight) request.abort();
}

/** Throws on a network failure or timeout, but not on an HTTP error status. */
export async function requestJson(
  address: string,
  {
    method = 'POST',
    headers = {},
    body,
    timeoutMs = TIMEOUT_MS,
    redirect,
  }: {
    method?: 'GET' | 'POST';
    headers?: Record<string, string>;
    body?: object;
    timeoutMs?: number;
    redirect?: 'manual';
  },
): Promise<VendorResponse> {
  const request = new AbortController();
  const timeout = AbortSignal.timeout(timeoutMs);
  timeout.onabort = () => request.abort(timeout.reason);
  inFlight.add(request);
  try {
    const raw = await fetch(address, {
      method,
      headers: { 'Content-Type': 'application/json', ...headers },
      body: body && JSON.stringify(body),
      signal: request.signal,
      redirect,
    });
    const { ok, status } = raw;
    const text = await raw.text();
    const value = parseJson(text, NOT_JSON);
    if (value === NOT_JSON) return { ok, status, text, json: null, value: {} };
    return { ok, status, text, json: isRecord(value) ? value : null, value };
  } finally {
    timeout.onabort = null;
    inFlight.delete(request);
  }
}

/** POSTs with the shop key. Returns null without sending anything if the till is not linked. */
export async function sendAsTill(
  path: string,
  body: object = {},
  timeoutMs?: number,
): Promise<VendorResponse | null> {
  const link = vendorCredentials();
  if (!link) return null;
  const headers = { 'X-Shop-Key': link.key };
  return requestJson(link.url + path, { headers, body, timeoutMs });
}

interface FailureMessages {
  notLinked: string;
  unreachable?: string;
  /** For an error response that gives no reason. By default the HTTP status is named. */
  refused?: string;
}

/** Returns a successful response. Otherwise throws the server's reason, or one of `messages`. */
export async function requireSuccess(
  sent: Promise<VendorResponse | null>,
  { notLinked, unreachable = UNREACHABLE, refused }: FailureMessages,
): Promise<VendorResponse> {
  const response = await sent.catch(() => {
    throw new AccountError(unreachable);
  });
  if (!response) throw new AccountError(notLinked, 401);
  const { ok, status, json } = response;
  if (ok) return response;
  const reason = textOf(json?.error) || refused || `The server answered with HTTP ${status}.`;
  throw new AccountError(reason, status);
}

/** A shop-key request that returns the server's JSON unchanged. Throws messages meant for the user. */
export async function relayRequest(path: string, payload: object = {}): Promise<unknown> {
  const { value } = await requireSuccess(sendAsTill(path, payload), {
    notLinked: 'This till is not linked to Pelluvo yet.',
    unreachable: NO_CONTACT,
    refused: 'Could not contact Pelluvo.',
  });
  return value;
}

/** Like `relayRequest`, for a response that should be an object: anything else reads as empty. */
export async function serverRequest(path: string, payload: object = {}): Promise<Json> {
  const value = await relayRequest(path, payload);
  return recordOf(value);
}

/** Asks the vendor server to send an e-mail for the shop. Never throws. */
export async function notifyVendor(
  template: 'staff.created' | 'pin.reset',
  payload: object,
): Promise<{ ok: boolean; error?: string }> {
  if (isPackaged() && !isPelluvoServer(getVendorLink().url)) {
    return { ok: false, error: 'Sign in and reconnect your business to Pelluvo first.' };
  }
  try {
    const response = await sendAsTill('/v1/notify', { template, ...payload });
    if (!response) return { ok: false, error: 'This till is not linked to the Pelluvo server.' };
    return { ok: Boolean(response.json?.ok), error: textOf(response.json?.error) || undefined };
  } catch (error) {
    return { ok: false, error: messageOf(error) };
  }
}
