// What the payment gateways share: sending a request and reading its untrusted JSON response.
import { isRecord } from '@shared/values';

export type Json = Record<string, unknown>;

export const recordOf = (value: unknown): Json => (isRecord(value) ? value : {});

export const recordsOf = (value: unknown): Json[] =>
  Array.isArray(value) ? value.filter(isRecord) : [];

export const textOf = (value: unknown): string | undefined =>
  typeof value === 'string' && value ? value : undefined;

export const basicAuth = (user: string, password: string): string =>
  `Basic ${Buffer.from(`${user}:${password}`).toString('base64')}`;

/** There is no timeout: giving up on a capture or a refund wouldn't stop the money from moving. */
export async function fetchText(gateway: string, url: string, init: RequestInit) {
  try {
    const response = await fetch(url, init);
    return { ok: response.ok, status: response.status, text: await response.text() };
  } catch {
    throw new Error(`Could not reach ${gateway}. Check the internet connection.`);
  }
}
