// A power cut while a card is being charged.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { VendorServer } from '../../tools/vendor-server';
import { startTerminal, type TestTerminal } from '../card-terminal';
import { ASHA, openBusiness, startVendor } from '../online';
import { startTill, type TestTill } from '../till';
import { button, see, startWindow, unlockAsOwner } from '../window';

let userData: string;
let server: VendorServer;
let terminal: TestTerminal;
let till: TestTill;

beforeAll(async () => {
  userData = mkdtempSync(join(tmpdir(), 'power-cut-'));
  server = await startVendor();
  terminal = await startTerminal('json_lines');
  till = await startTill({ userData });
  await till.ask('account:signup', ASHA);
  const { token } = await openBusiness(till, 'Corner Pantry');
  await till.ask('settings:set', { taxRate: 0 }, token);
  await till.ask('catalog:saveProduct', { name: 'Green Tea', price: 120, stockQty: 50 }, token);
  await till.ask('terminal:saveConfig', terminal.config, token);
  await till.stop();
});

afterAll(async () => {
  await till?.stop();
  await terminal?.stop();
  await server?.stop();
  rmSync(userData, { recursive: true, force: true });
});

/** Charges a card in a till of its own, and kills that till and its browser at once. */
async function cutPowerDuringSale(): Promise<void> {
  const child = fork(join(import.meta.dirname, '../charging-till.ts'), [userData], {
    execArgv: ['--import', 'tsx'],
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
    // Puts the till and its browser into one process group.
    detached: true,
  });
  const ended = once(child, 'exit');
  const request = await Promise.race([terminal.nextRequest(), ended]);
  expect(request).toContain('"amount":120');
  process.kill(-(child.pid ?? 0), 'SIGKILL');
  await ended;
}

it('keeps the ticket and asks whether its card was charged', async () => {
  await cutPowerDuringSale();
  till = await startWindow(userData);
  await unlockAsOwner();
  await see(/^Card payment of .*120\.00 on [\d-]+: it may have gone through/);
  await button('It was paid').click();
  await see(/^Card payment of .*120\.00 recorded on/);
});
