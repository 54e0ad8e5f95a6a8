// A DevTools protocol client that uses the browser's private debugging pipe.
import type { Readable, Writable } from 'node:stream';
import type { ConnectOverCDPTransport } from 'playwright-core';

/** A protocol session with one target: the browser itself, or a page. */
export interface Session {
  send<Result = unknown>(method: string, params?: object): Promise<Result>;
  on<Params>(event: string, listener: (params: Params) => void): void;
}

export interface Connection extends Session {
  attach(targetId: string): Promise<Session>;
  /**
   * Returns a transport for a guest client (Playwright). Events of our own sessions are hidden from
   * it.
   */
  share(): ConnectOverCDPTransport;
  /** Rejects all pending and future commands with this error; the first one counts. */
  end(reason: Error): void;
}

interface Message {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: object;
  result?: unknown;
  error?: { message: string };
}

interface PendingCommand {
  resolve(result: unknown): void;
  reject(error: Error): void;
}

/** Messages are NUL-terminated JSON, and a long one spans several chunks. */
function readMessages(pipe: Readable, onMessage: (message: Message) => void): void {
  let chunks: Buffer[] = [];
  pipe.on('data', (chunk: Buffer) => {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      chunks.push(chunk.subarray(start, end));
      const text = Buffer.concat(chunks).toString('utf8');
      chunks = [];
      start = end + 1;
      onMessage(JSON.parse(text) as Message);
    }
    if (start < chunk.length) chunks.push(chunk.subarray(start));
  });
}

export function connect(output: Writable, input: Readable): Connection {
  const pending = new Map<number, PendingCommand>();
  const listeners = new Map<string, ((params: never) => void)[]>();
  const ownSessions = new Set<string | undefined>();
  const guestIds = new Map<number, number>();
  let guest: ConnectOverCDPTransport | null = null;
  let endReason: Error | null = null;
  let lastId = 0;

  // The pipe breaks when the browser exits; `end` then rejects the pending commands.
  output.on('error', () => {});
  input.on('error', () => {});

  // One message per event-loop turn: Playwright must settle a response before it gets the next.
  const sendToGuest = (message: object): void => {
    setImmediate(() => guest?.onmessage?.(message));
  };

  const write = (message: Message): void => {
    output.write(`${JSON.stringify(message)}\0`);
  };

  function session(sessionId?: string): Session {
    return {
      send: <Result>(method: string, params: object = {}) =>
        new Promise<Result>((resolve, reject) => {
          if (endReason) return reject(endReason);
          const id = ++lastId;
          pending.set(id, { resolve: resolve as PendingCommand['resolve'], reject });
          write({ id, sessionId, method, params });
        }),
      on(event, listener) {
        const key = `${sessionId ?? ''} ${event}`;
        listeners.set(key, [...(listeners.get(key) ?? []), listener]);
      },
    };
  }

  function settle({ id = 0, result, error }: Message): void {
    const command = pending.get(id);
    pending.delete(id);
    if (error) command?.reject(new Error(error.message));
    else command?.resolve(result);
  }

  readMessages(input, (message) => {
    const guestId = guestIds.get(message.id ?? 0);
    if (guestId !== undefined) {
      guestIds.delete(message.id ?? 0);
      sendToGuest({ ...message, id: guestId });
    } else if (message.id) {
      settle(message);
    } else {
      const key = `${message.sessionId ?? ''} ${message.method}`;
      for (const listener of listeners.get(key) ?? []) listener(message.params as never);
      const subjectSessionId = (message.params as { sessionId?: string } | undefined)?.sessionId;
      if (!ownSessions.has(message.sessionId) && !ownSessions.has(subjectSessionId ?? '')) {
        sendToGuest(message);
      }
    }
  });

  const root = session();
  return {
    ...root,
    async attach(targetId) {
      const options = { targetId, flatten: true };
      const { sessionId } = await root.send<{ sessionId: string }>(
        'Target.attachToTarget',
        options,
      );
      ownSessions.add(sessionId);
      return session(sessionId);
    },
    share() {
      guest = {
        send(message: Message) {
          guestIds.set(++lastId, message.id ?? 0);
          write({ ...message, id: lastId });
        },
        close() {
          guest = null;
        },
      };
      return guest;
    },
    end(reason) {
      endReason ??= reason;
      for (const command of pending.values()) command.reject(endReason);
      pending.clear();
      guest?.onclose?.(reason.message);
    },
  };
}
