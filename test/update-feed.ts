// Test fixture: an update feed over https, which a test can tamper with.
import { generateKeyPairSync } from 'node:crypto';
import { once } from 'node:events';
import type { RequestListener } from 'node:http';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { createCertificate } from './mail-server';

export const createSigningKeys = () =>
  generateKeyPairSync('ed25519', {
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  });

/** `serveOther` handles every path outside the feed's folder. */
export async function startFeed(serveOther?: RequestListener) {
  const certificate = createCertificate('IP:127.0.0.1');
  /** By file name. A function writes the response itself. */
  const files = new Map<string, string | Buffer | RequestListener>();
  const server = createServer(certificate, (request, response) => {
    const name = request.url?.match(/^\/installers\/(.+)/)?.[1];
    const file = name ? files.get(name) : serveOther;
    if (typeof file === 'function') file(request, response);
    else response.writeHead(file === undefined ? 404 : 200).end(file);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const origin = `https://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return {
    origin,
    url: `${origin}/installers/`,
    certificate: certificate.cert,
    files,
    stop() {
      server.close().closeAllConnections();
    },
  };
}

export type TestFeed = Awaited<ReturnType<typeof startFeed>>;
