// Runs a till in a process of its own, since one process can hold only one till.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import type { TillClient } from './till';

export interface TillProcess extends TillClient {
  /** Runs a statement that returns rows on the till's database. */
  query<Row = Record<string, unknown>>(sql: string): Promise<Row[]>;
  /** Sets the till's clock this much ahead of the computer's; negative for the past. */
  shiftClock(ms: number): Promise<void>;
  /** Calls an export of the module `steps` in the till's process. */
  call(name: string, args: unknown[]): Promise<unknown>;
  /** Ends the process as a power cut would. */
  kill(): Promise<void>;
}

/** A till with the session of whoever is signed in there. */
export type StaffedTill = TillProcess & { token: string };

/** Sends requests as whoever is signed in on the till. */
export const askOn =
  (till: StaffedTill): TillClient['ask'] =>
  (route, payload) =>
    till.ask(route, payload, till.token);

export type TillRequest = {
  id: number;
  method: 'ask' | 'query' | 'shiftClock' | 'call';
  args: unknown[];
};
type TillResponse = { id: number; data?: unknown; error?: string };

interface TillProcessOptions {
  /** False for a till that syncs only when the test asks it to. */
  syncsByItself?: boolean;
  /** The path of a module to load beside the till. Its `start` gets the till. */
  steps?: string;
}

export async function startTillProcess(
  userData: string,
  vendorUrl: string,
  { syncsByItself = true, steps = '' }: TillProcessOptions = {},
): Promise<TillProcess> {
  const args = [userData, steps, ...(syncsByItself ? [] : ['--no-sync-timers'])];
  const child = fork(join(import.meta.dirname, 'till-process-main.ts'), args, {
    execArgv: ['--import', 'tsx'],
    env: { ...process.env, ORVANE_VENDOR_URL: vendorUrl },
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  });
  const ended = once(child, 'exit');
  const waiting = new Map<number, (response: TillResponse) => void>();
  child.on('message', (response: TillResponse) => waiting.get(response.id)?.(response));

  async function receive(id: number): Promise<never> {
    const { data, error } = await Promise.race([
      new Promise<TillResponse>((resolve) => waiting.set(id, resolve)),
      ended.then((): TillResponse => ({ id, error: 'The till process has ended.' })),
    ]);
    waiting.delete(id);
    if (error) throw new Error(error);
    return data as never;
  }

  let lastId = 0;
  function request(method: TillRequest['method'], args: unknown[]): Promise<never> {
    child.send({ id: ++lastId, method, args } satisfies TillRequest);
    return receive(lastId);
  }

  // The process announces that it is ready with id 0.
  await receive(0);
  return {
    ask: (...args) => request('ask', args),
    query: (sql) => request('query', [sql]),
    shiftClock: (ms) => request('shiftClock', [ms]),
    call: (...args) => request('call', args),
    async kill() {
      child.kill('SIGKILL');
      await ended;
    },
  };
}
