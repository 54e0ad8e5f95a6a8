// JSON requests to the vendor server, and those that the till makes in the name of its shop.
import { isRecord, messageOf, parseJson } from '@shared/values';
import { isPackaged } from '../../platform/app';
import { getVendorLink, isPelluvoServer, vendorCredentials } from './link';

export type Json = Record<string, unknown>;

export interface Answer {
  ok: boolean;
  status: number;
  /** null when the body is no JSON record. */
  json: Json | null;
  /** Any JSON value, lists and null included; an empty object when the body isn't JSON. */
  value: unknown;
}

const PATIENCE = 20_000;
const NOT_JSON = Symbol('not JSON');

/** `status`: 0 without an answer, 401 when nobody is signed in, else what the server said. */
export class AccountError extends Error {
  constructor(
    message: string,
    readonly status = 0,
  ) {
    super(message);
  }
}

export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** One request. A connection that fails, at any point, raises the platform's error. */
export async function exchange(
  address: string,
  {
    method = 'POST',
    headers = {},
    body,
    patience = PATIENCE,
  }: {
    method?: 'GET' | 'POST';
    headers?: Record<string, string>;
    body?: object;
    patience?: number;
  },
): Promise<Answer> {
  const response = await fetch(address, {
    method,
    headers: { 'Content-Type': 'application/json', ...headers },
    body: body && JSON.stringify(body),
    signal: AbortSignal.timeout(patience),
  });
  const { ok, status } = response;
  const value = parseJson(await response.text(), NOT_JSON);
  if (value === NOT_JSON) return { ok, status, json: null, value: {} };
  return { ok, status, json: isRecord(value) ? value : null, value };
}

/** A request with the shop key; null, and nothing sent, on a till that is not linked. */
export async function sendAsTill(
  path: string,
  body: object = {},
  patience?: number,
): Promise<Answer | null> {
  const link = vendorCredentials();
  if (!link) return null;
  const headers = { 'X-Shop-Key': link.key };
  return exchange(link.url + path, { headers, body, patience });
}

/** A shop-key request that returns the server's JSON unchanged. Throws messages meant for the user. */
export async function relayRequest(path: string, payload: object = {}): Promise<unknown> {
  let answer: Answer | null;
  try {
    answer = await sendAsTill(path, payload);
  } catch {
    throw new Error('Could not contact Pelluvo. Check the internet connection.');
  }
  if (!answer) throw new Error('This till is not linked to Pelluvo yet.');
  if (!answer.ok) throw new Error(textOf(answer.json?.error) || 'Could not contact Pelluvo.');
  return answer.value;
}

/** Like `relayRequest`, for a response that should be an object: anything else reads as empty. */
export async function serverRequest(path: string, payload: object = {}): Promise<Json> {
  const value = await relayRequest(path, payload);
  return isRecord(value) ? value : {};
}

/** Has the vendor server send an e-mail for the shop. It never raises. */
export async function notifyVendor(
  template: 'staff.created' | 'pin.reset',
  payload: object,
): Promise<{ ok: boolean; error?: string }> {
  if (isPackaged() && !isPelluvoServer(getVendorLink().url)) {
    return { ok: false, error: 'Sign in and reconnect your business to Pelluvo first.' };
  }
  try {
    const answer = await sendAsTill('/v1/notify', { template, ...payload });
    if (!answer) return { ok: false, error: 'This till is not linked to the Pelluvo server.' };
    return { ok: Boolean(answer.json?.ok), error: textOf(answer.json?.error) || undefined };
  } catch (error) {
    return { ok: false, error: messageOf(error) };
  }
}
