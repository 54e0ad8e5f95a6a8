// The card terminal through its routes, against scripted terminals on real sockets and serial lines.
import type { TerminalConfig, TerminalProgress } from '@shared/routes/terminal';
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import {
  ecrFrame,
  jsonLine,
  startTerminal,
  type TestTerminal,
} from '../../../../test/card-terminal';
import { openShop, type ShopTokens } from '../../../../test/shop';
import { startTill, type TestTill } from '../../../../test/till';
import { setPushTarget } from '../core/push';

let till: TestTill;
let tokens: ShopTokens;
let terminal: TestTerminal;
let progress: string[] = [];

beforeAll(async () => {
  till = await startTill();
  tokens = await openShop(till);
  setPushTarget({
    push(channel, payload) {
      const { phase, message } = payload as TerminalProgress;
      if (channel === 'terminal:progress') progress.push(`${phase}: ${message}`);
    },
  });
});
afterAll(() => till.stop());
afterEach(async () => {
  vi.useRealTimers();
  progress = [];
  await till.ask('terminal:disconnect', null, tokens.manager);
  await terminal?.stop();
});

const save = (patch: Partial<TerminalConfig>) =>
  till.ask('terminal:saveConfig', patch, tokens.manager);
const sell = (amount = 12.5, extra = {}) =>
  till.ask('terminal:sale', { amount, reference: 'A1', ...extra }, tokens.cashier);
const test = () => till.ask('terminal:test', null, tokens.manager);
const status = () => till.ask('terminal:status');

async function plugIn(...args: Parameters<typeof startTerminal>) {
  terminal = await startTerminal(...args);
  await save(terminal.config);
}

it('refuses a sale while switched off, busy or for nothing, and simulates all three endings', async () => {
  expect((await sell()).message).toContain('is switched off');
  await save({ enabled: 1 });
  expect((await sell(0)).message).toBe('Nothing to charge.');
  expect((await test()).message).toBe(
    'Card terminal is connected on simulator. Simulated terminal — no hardware attached.',
  );
  vi.useFakeTimers();
  for (const [amount, phase] of [
    [5, 'approved'],
    [5.13, 'declined'],
    [5.99, 'timeout'],
  ] as const) {
    const sale = sell(amount);
    expect((await sell()).message).toContain('already busy');
    await vi.advanceTimersByTimeAsync(3800);
    expect(await sale).toMatchObject({ phase, amount: phase === 'approved' ? 5 : 0 });
    expect((await status()).state).toBe('ready');
  }
});

const WIRE = {
  json_lines: {
    request: '{"type":"sale","amountMinor":1250,"amount":12.5,"currency":"144","reference":"A1"}\n',
    response: [
      'noise\nnull\n\n[1]\n"ok"\n',
      jsonLine({ event: 'prompt', message: 'Insérez la carte, tap' }),
      '{"status":\n{}\n',
      jsonLine({
        status: 'APPROVED',
        amountMinor: 1250,
        auth_code: 'X9',
        brand: 'VISA',
        pan: '**42',
      }),
    ],
    progress: ['present_card: Insérez la carte, tap', 'authorising: Working…'],
    cancel: jsonLine({ type: 'cancel' }),
    cancelled: jsonLine({ result: 'canceled' }),
  },
  ecr_stx: {
    request: '\x02SALE|1250|144|A1\x03#',
    response: [
      '\x06noise\x06\x02noise',
      ecrFrame('PROMPT|Enter PIN'),
      '\x02DECLINED|05\x03?',
      ecrFrame('HELLO|there'),
      '\x02junk\x03',
      ecrFrame('approved|1250|X9|VISA|**42|'),
    ],
    progress: [
      'present_card: Ask the customer to tap, insert or swipe',
      'present_card: Enter PIN',
      'approved: Approved',
    ],
    cancel: ecrFrame('CANCEL'),
    cancelled: ecrFrame('CANCELLED|'),
  },
};

describe.each([
  ['json_lines', 'tcp'],
  ['json_lines', 'serial'],
  ['ecr_stx', 'tcp'],
  ['ecr_stx', 'serial'],
] as const)('%s over %s', (driver, transport) => {
  const wire = WIRE[driver];

  it('approves through garbage and cut messages, and cancels the next sale', async () => {
    await plugIn(driver, transport);
    const sale = sell();
    expect(await terminal.nextRequest()).toBe(wire.request);
    await terminal.trickle(wire.response.join(''));
    const card = { authCode: 'X9', cardScheme: 'VISA', maskedPan: '**42', terminalRef: null };
    expect(await sale).toMatchObject({ approved: true, amount: 12.5, tip: 0, ...card });
    expect(progress).toEqual(['sending: Sending 12.50 to the terminal…', ...wire.progress]);
    expect(await status()).toMatchObject({ state: 'ready', detail: 'Lane 1' });

    // The link is closed and opened again without waiting in between.
    await save({});
    const next = sell();
    await terminal.nextRequest();
    await till.ask('terminal:cancelSale', null, tokens.cashier);
    expect(await terminal.nextRequest()).toBe(wire.cancel);
    terminal.send(wire.cancelled);
    expect(await next).toMatchObject({ phase: 'cancelled', message: 'Cancelled at the terminal.' });
  });

  it('ends a sale as unconfirmed as soon as the cable is pulled', async () => {
    await plugIn(driver, transport);
    const sale = sell();
    await terminal.nextRequest();
    terminal.unplug();
    expect(await sale).toMatchObject({ approved: false, phase: 'error', unconfirmed: true });
    // A serial line can fail a write before it reports that it was closed.
    await expect.poll(async () => (await status()).state).toBe('disconnected');
  });
});

it.each([
  [
    'json_lines',
    jsonLine({ event: 'ok', amountMinor: null, amount: 14, tip: 1.5 }),
    { amount: 14, tip: 1.5 },
  ],
  [
    'json_lines',
    jsonLine({ status: 'captured', amountMinor: 'n/a', tipMinor: {} }),
    { amount: 12.5, tip: 0 },
  ],
  [
    'json_lines',
    jsonLine({ status: null, result: 'Refused' }),
    { message: 'Declined by the terminal (Refused).' },
  ],
  [
    'json_lines',
    jsonLine({ status: 'ok', pan: 4_111_111_111_111_234 }),
    { maskedPan: '**** 1234' },
  ],
  ['ecr_stx', ecrFrame('APPROVED|1|A|VISA|411111******1234'), { maskedPan: '**** 1234' }],
  ['ecr_stx', ecrFrame('APPROVED|0'), { approved: true, amount: 12.5 }],
  ['ecr_stx', ecrFrame('DECLINED|05'), { approved: false, message: '05' }],
  ['ecr_stx', ecrFrame('ERROR|9|No paper'), { phase: 'declined', message: 'No paper' }],
] as const)('%s reads %j', async (driver, response, expected) => {
  await plugIn(driver);
  const sale = sell();
  await terminal.nextRequest();
  terminal.send(response);
  expect(await sale).toMatchObject(expected);
});

it('keeps a reference from adding fields or frames', async () => {
  await plugIn('ecr_stx');
  const sale = sell(1, { reference: 'A|1\x03x\x02REFUND' });
  expect(await terminal.nextRequest()).toBe(ecrFrame('SALE|100|144|A_1_x_REFUND'));
  terminal.unplug();
  await sale;
});

it('runs a named sale once and keeps its result', async () => {
  await plugIn('json_lines');
  const result = (attemptId: string) =>
    till.ask('terminal:saleResult', { attemptId }, tokens.cashier);
  const sales = [sell(5, { attemptId: 'a' }), sell(5, { attemptId: 'a' }), result('a')];
  await terminal.nextRequest();
  terminal.send(jsonLine({ status: 'approved' }));
  for (const sale of [...sales, result('a')]) expect(await sale).toMatchObject({ approved: true });
  expect(terminal.requests).toEqual([]);
  expect(await result('b')).toBeNull();
});

it.each([
  [5, 15],
  ['junk', 15],
  [1e12, 3600],
])('gives a sale with timeoutSec %j %i seconds', async (timeoutSec, seconds) => {
  await plugIn('json_lines');
  await save({ timeoutSec: timeoutSec as number });
  await test();
  vi.useFakeTimers();
  const sale = sell();
  await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
  expect((await status()).state).toBe('busy');
  await vi.advanceTimersByTimeAsync(1);
  expect(await sale).toMatchObject({ phase: 'timeout', unconfirmed: true });
});

it('cancels a sale that times out, and keeps its late approval from the next one', async () => {
  await plugIn('json_lines');
  await save({ timeoutSec: 15 });
  await test();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const first = sell();
  await vi.advanceTimersByTimeAsync(15_000);
  vi.useRealTimers();
  expect(await first).toMatchObject({ phase: 'timeout', unconfirmed: true });
  await terminal.nextRequest();
  expect(await terminal.nextRequest()).toBe(jsonLine({ type: 'cancel' }));

  const next = sell(120);
  await terminal.nextRequest();
  terminal.sockets[0]?.write(jsonLine({ status: 'approved', amount: 500 }));
  terminal.send(jsonLine({ status: 'approved', amount: 120 }));
  expect(await next).toMatchObject({ approved: true, amount: 120 });
});

it.each([
  [{ status: 'cancelled' }, { approved: false, phase: 'cancelled' }],
  [
    { status: 'error', message: 'Card already read' },
    { approved: false, unconfirmed: true },
  ],
  // The card was faster than the cancel.
  [
    { status: 'ok', authCode: 'A1' },
    { approved: true, amount: 12.5 },
  ],
])('takes no "ok" to a cancel for an approval, and waits for %j', async (response, expected) => {
  await plugIn('json_lines');
  const sale = sell();
  await terminal.nextRequest();
  await till.ask('terminal:cancelSale', null, tokens.cashier);
  await terminal.nextRequest();
  terminal.send(jsonLine({ status: 'ok', reference: 'A1' }) + jsonLine(response));
  expect(await sale).toMatchObject(expected);
});

it('asks the cashier soon when nothing follows the "ok" to a cancel', async () => {
  await plugIn('json_lines');
  const sale = sell();
  await terminal.nextRequest();
  await till.ask('terminal:cancelSale', null, tokens.cashier);
  await terminal.nextRequest();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  terminal.send(jsonLine({ status: 'ok' }));
  await expect.poll(() => vi.getTimerCount()).toBeGreaterThan(0);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await sale).toMatchObject({ phase: 'timeout', unconfirmed: true });
});

it.each(['during', 'after'])(
  'keeps the response to a cancel sent %s a sale from the next one',
  async (moment) => {
    await plugIn('json_lines');
    const cancel = () => till.ask('terminal:cancelSale', null, tokens.cashier);
    const first = sell();
    await terminal.nextRequest();
    if (moment === 'during') await cancel();
    terminal.send(jsonLine({ status: 'approved' }));
    expect(await first).toMatchObject({ approved: true });
    if (moment === 'after') await cancel();

    const next = sell();
    await expect.poll(() => terminal.requests.at(-1)).toContain('"sale"');
    const gotCancel = terminal.requests.length > 1;
    if (gotCancel) terminal.sockets[0]?.write(jsonLine({ status: 'cancelled' }));
    terminal.send(jsonLine({ status: 'approved' }));
    expect(await next).toMatchObject({ approved: true });
  },
);

it.each(['json_lines', 'ecr_stx'] as const)(
  'lets no repeated approval pay the next sale over %s',
  async (driver) => {
    await plugIn(driver);
    // The till remembers the other driver's approvals too.
    const approval = (id: string, reference: string) => {
      const authCode = `${id} ${driver}`;
      return driver === 'json_lines'
        ? jsonLine({ status: 'approved', amount: 500, authCode, transactionId: reference })
        : ecrFrame(`APPROVED|50000|${authCode}|VISA|**42|${reference}`);
    };
    const respond = async (...responses: string[]) => {
      const sale = sell();
      await terminal.nextRequest();
      terminal.send(responses.join(''));
      return (await sale).approved;
    };
    const declined =
      driver === 'json_lines' ? jsonLine({ status: 'declined' }) : ecrFrame('DECLINED|05');
    expect(await respond(approval('A1', 'T1'))).toBe(true);
    expect(await respond(approval('A1', 'T1'), declined)).toBe(false);
    // Some terminals send the same code or reference with every sale.
    expect(await respond(approval('A1', 'T2'), declined)).toBe(true);
    expect(await respond(approval('A2', 'T2'), declined)).toBe(true);
    expect(await respond(approval('A2', ''), declined)).toBe(true);
    expect(await respond(approval('A2', ''), declined)).toBe(true);
    expect(await respond(approval('A1', 'T1'), declined), 'after newer ones').toBe(false);
  },
);

it('takes no late sale result for the response to a probe', async () => {
  await plugIn('json_lines');
  terminal.options.answersProbes = false;
  const probing = test();
  await terminal.nextRequest();
  terminal.send(jsonLine({ status: 'approved', amountMinor: 50_000 }));
  terminal.send(jsonLine({ status: 'ok', message: 'Lane 2' }));
  expect((await probing).message).toContain('Lane 2');
});

it('connects anew in the morning, since the terminal may have restarted', async () => {
  await plugIn('json_lines');
  await test();
  const sleep = () => {
    terminal.forgetConnections();
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 8 * 3_600_000 });
  };
  sleep();
  const sale = sell();
  await Promise.race([terminal.nextRequest(), sale]);
  terminal.send(jsonLine({ status: 'approved' }));
  expect(await sale).toMatchObject({ approved: true });
  expect(terminal.requests).toEqual([]);

  sleep();
  await test();
  expect(terminal.sockets).toHaveLength(3);
});

it('keeps the link of a running sale while its settings are saved and tested', async () => {
  await plugIn('json_lines');
  const sale = sell();
  await terminal.nextRequest();
  await save({ port: 1 });
  expect((await test()).message).toContain('still running');
  const disconnecting = till.ask('terminal:disconnect', null, tokens.manager);
  await expect(disconnecting).rejects.toThrow('still running');
  terminal.send(jsonLine({ status: 'approved' }));
  expect(await sale).toMatchObject({ approved: true });
});

it('explains why a terminal cannot be reached', async () => {
  await plugIn('json_lines');
  terminal.options.answersProbes = false;
  const probing = test();
  await terminal.nextRequest();
  terminal.unplug();
  expect((await probing).ok).toBe(false);

  await terminal.stop();
  for (const [patch, message] of [
    [{}, 'refused the connection'],
    [{ port: 70_000 }, 'Could not reach 127.0.0.1:70000'],
    [{ transport: 'serial' }, 'Could not open'],
    [{ driver: 'other' as never }, 'No driver named "other" is registered.'],
  ] as const) {
    await save(patch);
    expect(await test()).toEqual({ ok: false, message: expect.stringContaining(message) });
    expect((await status()).state).toBe('error');
    const sale = await sell();
    expect(sale).toMatchObject({ approved: false, unreachable: true });
    expect(sale).not.toHaveProperty('unconfirmed');
  }
});

it('drops a connection attempt that a save has made stale', async () => {
  await plugIn('json_lines');
  const old = terminal;
  const stale = test();
  terminal = await Promise.all([save({ port: 1 }), startTerminal('ecr_stx')]).then(
    ([, next]) => next,
  );
  await save(terminal.config);
  expect((await test()).ok).toBe(true);
  expect((await stale).ok).toBe(false);
  await expect.poll(() => old.sockets.every(({ destroyed }) => destroyed)).toBe(true);
  await old.stop();
  expect(await status()).toMatchObject({
    state: 'ready',
    target: `127.0.0.1:${terminal.config.port}`,
  });
});
