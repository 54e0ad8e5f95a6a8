// The practice server as a process of its own, and its handling of bad requests.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { startVendorServer } from '.';

/**
 * Posted to both signup and login, so the password is the same in each. It goes out without a JSON
 * content type, which works because `parseBody` reads anything but a form as JSON.
 */
const OWNER = JSON.stringify({ name: 'Asha', email: 'asha@shop.test', password: 'correct horse' });

it('runs as its own process and keeps its data for the next start', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'vendor-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const dataFile = join(folder, 'vendor.db');
  const script = join(import.meta.dirname, 'main.ts');
  // No port is passed, so the child picks a free one and its address has to be read from its
  // output.
  const child = spawn(process.execPath, ['--import', 'tsx', script, '--data', dataFile], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  try {
    // `main.ts` prints the address only once the server is listening, so the first output also
    // means that it is ready for requests.
    const [url] = /http\S+/.exec(String(await once(child.stdout, 'data'))) ?? [];
    await fetch(`${url}/v1/owner/signup`, { method: 'POST', body: OWNER });
  } finally {
    // Runs even if signup fails, so no child is left behind. Waiting for the exit matters because
    // the next server opens the same data file.
    child.kill();
    await once(child, 'exit');
  }

  const server = await startVendorServer({ dataFile });
  const response = await fetch(`${server.url}/v1/owner/login`, { method: 'POST', body: OWNER });
  // Login can succeed only if the account reached the file, as this server never saw the signup.
  expect(await response.json()).toMatchObject({ owner: { name: 'Asha' } });
  await server.stop();
});

// The bodies `{` and `null` fail while the request is being read, before a route is chosen. The
// second is valid JSON but not an object, hence its different message.
it.each([
  ['/v1/owner/shops', '{}', 401, 'Your sign-in has ended. Sign in again.'],
  ['/v1/shop/bootstrap', '{}', 401, 'This till is no longer connected to the shop.'],
  ['/v1/owner/signup', '{', 400, 'The request is not valid JSON.'],
  ['/v1/owner/signup', 'null', 400, 'The request must be a JSON object.'],
  ['/v1/unknown', '{}', 404, 'The practice server does not know this request.'],
])('rejects POST %s with body %s as %i', async (path, body, status, error) => {
  const server = await startVendorServer();
  onTestFinished(() => server.stop());
  // Both forged credentials go with each request, and a route looks only at the kind it needs. The
  // signup and unknown paths fail for other reasons.
  const headers = { Authorization: 'Bearer forged', 'X-Shop-Key': 'forged' };
  const response = await fetch(server.url + path, { method: 'POST', headers, body });
  expect([response.status, await response.json()]).toEqual([status, { error }]);
});
