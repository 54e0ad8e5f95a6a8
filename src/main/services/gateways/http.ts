// What the payment gateways share: sending a request and reading its untrusted JSON response.
import { recordOf } from '@shared/values';

export const optionalText = (value: unknown): string | undefined =>
  typeof value === 'string' && value ? value : undefined;

export const basicAuth = (user: string, password: string): string =>
  `Basic ${Buffer.from(`${user}:${password}`).toString('base64')}`;

/** A failed request that may have reached the gateway. Any other failure means that nothing was sent. */
export class GatewayError extends Error {
  constructor(
    message: string,
    /** The HTTP status; null if the response was lost. */
    readonly status: number | null,
  ) {
    super(message);
  }
}

/** These happen before a connection exists. */
const CONNECT_ERRORS = ['ENOTFOUND', 'EAI_AGAIN', 'ECONNREFUSED', 'UND_ERR_CONNECT_TIMEOUT'];

function isConnectFailure(error: unknown): boolean {
  const { code, syscall } = recordOf(recordOf(error).cause);
  return syscall === 'connect' || CONNECT_ERRORS.includes(String(code));
}

/** There is no timeout: giving up on a capture or a refund wouldn't stop the money from moving. */
export async function fetchText(gateway: string, url: string, init: RequestInit) {
  try {
    const response = await fetch(url, init);
    return { ok: response.ok, status: response.status, text: await response.text() };
  } catch (error) {
    const message = `Could not reach ${gateway}. Check the internet connection.`;
    throw isConnectFailure(error) ? new Error(message) : new GatewayError(message, null);
  }
}
