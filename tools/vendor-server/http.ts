// Reading requests and writing responses, errors included.
import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import { isRecord, textOf } from '@shared/values';
import { renderPage } from './page';

export interface VendorRequest {
  method: string;
  path: string;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  /** The JSON object or the form's fields; empty when there is no body. */
  body: Record<string, unknown>;
  /** The server's own URL, for building links. */
  baseUrl: string;
}

export interface Reply {
  status?: number;
  type?: string;
  /** A string or a Buffer is sent as it is, anything else as JSON. */
  body?: unknown;
}

/** Sent as `{ error: message }`. The till shows the message to its user. */
export class HttpError extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

/** A trimmed string field; any other type reads as empty. */
export const textField = (value: unknown): string => textOf(value).trim();

function parseBody(raw: string, contentType = ''): Record<string, unknown> {
  if (contentType.startsWith('application/x-www-form-urlencoded')) {
    return Object.fromEntries(new URLSearchParams(raw));
  }
  let body: unknown;
  try {
    body = JSON.parse(raw || '{}');
  } catch {
    throw new HttpError(400, 'The request is not valid JSON.');
  }
  if (!isRecord(body)) throw new HttpError(400, 'The request must be a JSON object.');
  return body;
}

export async function readRequest(
  incoming: IncomingMessage,
  baseUrl: string,
): Promise<VendorRequest> {
  const { method = 'GET', url = '/', headers } = incoming;
  const { pathname, searchParams } = new URL(url, baseUrl);
  const body = parseBody(await text(incoming), headers['content-type']);
  return { method, path: pathname, query: searchParams, headers, body, baseUrl };
}

export const HTML = 'text/html; charset=utf-8';

/** JSON for a till, a page for a browser. Unexpected errors are logged and become a 500. */
export function errorReply(error: unknown, headers: IncomingHttpHeaders): Reply {
  if (!(error instanceof HttpError)) {
    console.error(error);
    return errorReply(new HttpError(500, 'The practice server failed. See its console.'), headers);
  }
  const { status, message } = error;
  if (!headers.accept?.includes('text/html')) return { status, body: { error: message } };
  return { status, type: HTML, body: renderPage({ title: 'That did not work', text: message }) };
}

export function send(
  response: ServerResponse,
  { status = 200, type = 'application/json', body = {} }: Reply,
): void {
  const content = typeof body === 'string' || Buffer.isBuffer(body) ? body : JSON.stringify(body);
  response.writeHead(status, { 'Content-Type': type }).end(content);
}

/** A number from 0 up, where a missing one is 0. `name` begins the error message. */
export function amountField(value: unknown, name: string): number {
  const amount = value ?? 0;
  if (typeof amount !== 'number' || amount < 0 || amount >= 100_000_000) {
    throw new HttpError(400, `${name} is not a valid amount.`);
  }
  return amount;
}
