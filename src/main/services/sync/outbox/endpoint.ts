// The shop's own receipt endpoint: its address and key, and whether it can be reached.
import type { EndpointTestResult } from '@shared/routes/sync';
import { textOf } from '@shared/values';
import { getDb } from '../../../database/store';
import { readStored } from '../../core/settings';
import { getSecret, SECRET_KEYS } from '../../core/vault';
import { normalizeUrl, vendorCredentials } from '../../vendor/link';
import { requestJson } from '../../vendor/requests';
import type { Db } from '../rows';

const PROBE_TIMEOUT_MS = 8000;
const TEST_TIMEOUT_MS = 10_000;

export interface Endpoint {
  url: string;
  headers: Record<string, string>;
}

const savedUrl = (db: Db = getDb()): string => normalizeUrl(textOf(readStored('cloudSyncUrl', db)));

export const isOwnEndpointOn = (db: Db = getDb()): boolean =>
  readStored('cloudSyncEnabled', db) === 1 && savedUrl(db) !== '';

function savedEndpoint(): Endpoint {
  const key = getSecret(SECRET_KEYS.syncApiKey);
  return { url: savedUrl(), headers: key ? { Authorization: `Bearer ${key}` } : {} };
}

export const getOwnEndpoint = (): Endpoint | null => (isOwnEndpointOn() ? savedEndpoint() : null);

/** The HTTP status of a GET, or null without a response. */
const statusOf = ({ url, headers }: Endpoint, timeoutMs: number): Promise<number | null> =>
  requestJson(url, { method: 'GET', headers, timeoutMs }).then(
    ({ status }) => status,
    () => null,
  );

/** A linked till asks only the vendor server, even if it also has an endpoint of its own. */
export async function probe(): Promise<boolean> {
  const link = vendorCredentials();
  const target = link ? { url: `${link.url}/health`, headers: {} } : getOwnEndpoint();
  const status = target && (await statusOf(target, PROBE_TIMEOUT_MS));
  // A refusal by the shop's endpoint still shows that it is reachable.
  return status !== null && status < (link ? 300 : 500);
}

const failure = (message: string, detail: string) => ({ ok: false, message, detail });

async function testReceiptEndpoint(endpoint: Endpoint): Promise<EndpointTestResult> {
  if (!/^https?:$/.test(URL.parse(endpoint.url)?.protocol ?? '')) {
    return failure(
      'That endpoint address is not valid.',
      'Enter the full address, starting with https://',
    );
  }
  const status = await statusOf(endpoint, TEST_TIMEOUT_MS);
  if (status === null) {
    return failure(
      'Saved, but the endpoint did not respond.',
      'Receipts will queue locally until it does.',
    );
  }
  if (status === 401 || status === 403) {
    return failure(
      'The endpoint rejected your API key.',
      `It answered HTTP ${status}. Check the key, then save again.`,
    );
  }
  if (status >= 500) {
    return failure(
      'The endpoint is having a problem.',
      `It answered HTTP ${status}. Receipts will queue locally until it does.`,
    );
  }
  return { ok: true, message: 'Endpoint saved and reachable.' };
}

/**
 * Tests the saved address or, without one, the connection to the vendor server. `findPause` returns
 * the reason why nothing is sent there, if somebody has to act on one.
 */
export async function testEndpoint(
  isOnline: () => Promise<boolean>,
  findPause: () => Promise<string | null>,
): Promise<EndpointTestResult> {
  const endpoint = savedEndpoint();
  if (endpoint.url) {
    const isOn = isOwnEndpointOn();
    const result = await testReceiptEndpoint(endpoint);
    if (!result.ok || isOn) return result;
    return { ...result, detail: 'Turn on the switch above to start sending receipts there.' };
  }
  if (!vendorCredentials()) {
    return failure(
      'There is no endpoint to test.',
      'Enter an endpoint URL, or connect this till to your Pelluvo account.',
    );
  }
  if (!(await isOnline())) {
    return failure(
      'Could not reach Pelluvo.',
      'Receipts stay on this device and are sent when the connection returns.',
    );
  }
  const reason = await findPause();
  if (reason) return failure('Pelluvo can be reached, but nothing is sent.', reason);
  return {
    ok: true,
    message: 'Connected to Pelluvo.',
    detail:
      'Receipts sync to your Pelluvo account. An endpoint URL is only needed to also send them to your own server.',
  };
}
