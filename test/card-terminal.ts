// A scripted card terminal, on a real TCP socket or a real serial line (a socat pair).
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { type AddressInfo, createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { TerminalConfig } from '@shared/routes/terminal';

type Protocol = 'json_lines' | 'ecr_stx';

export function ecrFrame(payload: string): string {
  const lrc = [...Buffer.from(`${payload}\x03`)].reduce((sum, byte) => sum ^ byte, 0);
  return `\x02${payload}\x03${String.fromCharCode(lrc)}`;
}

export const jsonLine = (message: unknown): string => `${JSON.stringify(message)}\n`;

const PROBES: Record<Protocol, [request: string, response: string]> = {
  json_lines: [jsonLine({ type: 'status' }), jsonLine({ message: 'Lane 1' })],
  ecr_stx: [ecrFrame('STATUS'), ecrFrame('Lane 1')],
};

export type TestTerminal = Awaited<ReturnType<typeof startTerminal>>;

/** Responds to probes by itself. The test reads every other request and writes the response. */
export async function startTerminal(driver: Protocol, transport: 'tcp' | 'serial' = 'tcp') {
  const [probe, probeResponse] = PROBES[driver];
  const lastByteOf = (text: string) =>
    driver === 'json_lines' ? text.indexOf('\n') : text.indexOf('\x03') + 1 || -1;
  const requests: string[] = [];
  const sockets: Socket[] = [];
  const options = { answersProbes: true };

  const server = createServer({ noDelay: true }, (socket) => {
    let received = '';
    sockets.push(socket);
    // The till resets the connection when it disconnects.
    socket.on('error', () => {});
    socket.on('data', (chunk) => {
      received += chunk;
      for (let end = lastByteOf(received); received[end]; end = lastByteOf(received)) {
        const request = received.slice(0, end + 1);
        received = received.slice(end + 1);
        if (request === probe && options.answersProbes) socket.write(probeResponse);
        else requests.push(request);
      }
    });
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;

  const folder = await mkdtemp(join(tmpdir(), 'terminal-'));
  const path = join(folder, 'tty');
  const cable =
    transport === 'serial' &&
    spawn('socat', [`pty,raw,echo=0,link=${path}`, `tcp:127.0.0.1:${port},nodelay`]);
  while (cable && !(existsSync(path) && sockets.length > 0)) await sleep(10);

  function unplug(): void {
    if (cable) cable.kill();
    for (const socket of sockets) socket.destroy();
  }

  /** What a restart leaves of the connections: the till hears of it only once it sends something. */
  function forgetConnections(): void {
    for (const socket of sockets) {
      socket.removeAllListeners('data').on('data', () => socket.resetAndDestroy());
    }
  }

  return {
    config: {
      enabled: 1,
      driver,
      transport,
      host: '127.0.0.1',
      port,
      path,
    } as Partial<TerminalConfig>,
    options,
    requests,
    sockets,
    unplug,
    forgetConnections,
    async nextRequest(): Promise<string> {
      while (requests.length === 0) await sleep(5);
      return requests.shift() ?? '';
    },
    send: (text: string) => void sockets.at(-1)?.write(text),
    /** Sends one byte at a time, so that messages are cut everywhere. */
    async trickle(text: string): Promise<void> {
      for (const byte of Buffer.from(text)) {
        sockets.at(-1)?.write(Buffer.from([byte]));
        await sleep(1);
      }
    },
    async stop(): Promise<void> {
      unplug();
      server.close();
      await rm(folder, { recursive: true, force: true });
    },
  };
}
