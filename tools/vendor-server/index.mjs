// A vendor server to practise with: it speaks what the till expects of the real one, on this computer alone.
import { createServer } from 'node:http';
import { pathToFileURL } from 'node:url';
import { parseArgs } from 'node:util';
import { digest, openData } from './data.mjs';
import { Refusal, routes } from './routes.mjs';
import './accounts.mjs';
import './shops.mjs';

/**
 * @typedef {{ status?: number, type?: string, body?: unknown }} Reply A text or bytes go out as they are.
 * @typedef {{ method: string, path: string, body: Record<string, any> }} Request
 * @typedef {(request: Request) => Reply | undefined | Promise<Reply | undefined>} Interception
 * @typedef {object} VendorServer
 * @property {string} url
 * @property {import('./data.mjs').Data} data
 * @property {Interception | null} intercept Sees every request first: it may answer in the server's
 *   place, let it wait, or never answer.
 * @property {() => Promise<void>} stop
 */

async function readBody(request) {
  const pieces = [];
  for await (const piece of request) pieces.push(piece);
  const text = Buffer.concat(pieces).toString('utf8');
  const isForm = request.headers['content-type']?.startsWith('application/x-www-form-urlencoded');
  if (isForm) return Object.fromEntries(new URLSearchParams(text));
  return text ? JSON.parse(text) : {};
}

/** Whose request it is, by the credential that its route asks for. */
function identify(caller, headers, data) {
  if (caller === 'open') return {};
  if (caller === 'owner') {
    const token = headers.authorization?.replace(/^Bearer /, '') ?? '';
    const owner = data.owners.find(({ id }) => id === data.tokens[digest(token)]);
    if (!owner) throw new Refusal(401, 'Your sign-in has ended. Sign in again.');
    return { owner };
  }
  const key = digest(headers['x-shop-key'] ?? '');
  const till = data.tills.find((one) => one.key === key);
  const shop = data.shops.find(({ id }) => id === till?.shopId);
  const owner = data.owners.find(({ id }) => id === shop?.ownerId);
  if (!shop || !owner) throw new Refusal(401, 'This till is no longer connected to the shop.');
  return { shop, owner };
}

function answer({ method, path, body }, headers, base, { data, save }) {
  const file = method === 'GET' && data.files[path];
  if (file) return { type: file.mime, body: Buffer.from(file.data, 'base64') };
  const route = routes.find((one) => one.method === method && one.path.test(path));
  if (!route)
    return { status: 404, body: { error: 'The practice server does not know this request.' } };
  const [, ...params] = route.path.exec(path) ?? [];
  const result = route.answer({
    data,
    body,
    params,
    base,
    ...identify(route.caller, headers, data),
  });
  if (method === 'POST') save();
  return typeof result === 'string' ? { type: 'text/html', body: result } : { body: result };
}

function send(response, { status = 200, type = 'application/json', body = {} }) {
  const ready = typeof body === 'string' || Buffer.isBuffer(body);
  response.writeHead(status, { 'Content-Type': type });
  response.end(ready ? body : JSON.stringify(body));
}

/**
 * @param {{ port?: number, dataFile?: string }} [options] Port 0 takes any free one.
 * @returns {Promise<VendorServer>}
 */
export async function startVendorServer({ port = 0, dataFile } = {}) {
  const store = openData(dataFile);
  const http = createServer(async (request, response) => {
    try {
      const path = new URL(request.url ?? '/', server.url).pathname;
      const asked = { method: request.method ?? 'GET', path, body: await readBody(request) };
      const given = await server.intercept?.(asked);
      send(response, given ?? answer(asked, request.headers, server.url, store));
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(error);
      const status = error instanceof Refusal ? error.status : 500;
      send(response, { status, body: { error: error.message } });
    }
  });
  await new Promise((resolve, reject) => {
    http.once('error', reject);
    http.listen(port, '127.0.0.1', resolve);
  });
  /** @type {VendorServer} */
  const server = {
    url: `http://127.0.0.1:${/** @type {import('node:net').AddressInfo} */ (http.address()).port}`,
    data: store.data,
    intercept: null,
    stop: () =>
      new Promise((resolve) => {
        http.close(() => resolve());
        http.closeAllConnections();
      }),
  };
  return server;
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  const { values } = parseArgs({ options: { port: { type: 'string' }, data: { type: 'string' } } });
  const { url } = await startVendorServer({
    port: Number(values.port ?? 0),
    dataFile: values.data,
  });
  console.log(`Practice vendor server: ${url}`);
}
