// Speaks to a browser through the private pipe that it was started with.
import type { Readable, Writable } from 'node:stream';
import type { ConnectOverCDPTransport } from 'playwright-core';

/** One line to one thing in the browser: the browser itself, or a page. */
export interface Session {
  send<Answer = unknown>(method: string, params?: object): Promise<Answer>;
  on<Params>(event: string, listener: (params: Params) => void): void;
}

export interface Connection extends Session {
  attach(targetId: string): Promise<Session>;
  /** A second speaker on the same pipe; it sees nothing of the shell's own sessions. */
  share(): ConnectOverCDPTransport;
  /** Ends every wait for an answer with this error. */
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

interface Wait {
  resolve(answer: unknown): void;
  reject(error: Error): void;
}

/** Messages end with a zero byte; a long one arrives in many pieces. */
function readMessages(pipe: Readable, take: (message: Message) => void): void {
  let pieces: Buffer[] = [];
  pipe.on('data', (chunk: Buffer) => {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      pieces.push(chunk.subarray(start, end));
      const text = Buffer.concat(pieces).toString('utf8');
      pieces = [];
      start = end + 1;
      take(JSON.parse(text) as Message);
    }
    if (start < chunk.length) pieces.push(chunk.subarray(start));
  });
}

export function connect(output: Writable, input: Readable): Connection {
  const waiting = new Map<number, Wait>();
  const listeners = new Map<string, ((params: never) => void)[]>();
  const ownSessions = new Set<string | undefined>();
  const guestIds = new Map<number, number>();
  let guest: ConnectOverCDPTransport | null = null;
  let ended: Error | null = null;
  let lastId = 0;

  // A browser that is going away closes the pipe under us; `end` tells everybody who waits.
  output.on('error', () => {});
  input.on('error', () => {});

  // Each in a turn of its own: the guest settles one answer before it reads the next message.
  const tellGuest = (message: object): void => {
    setImmediate(() => guest?.onmessage?.(message));
  };

  const write = (message: Message): void => {
    output.write(`${JSON.stringify(message)}\0`);
  };

  function session(sessionId?: string): Session {
    return {
      send: <Answer>(method: string, params: object = {}) =>
        new Promise<Answer>((resolve, reject) => {
          if (ended) return reject(ended);
          const id = ++lastId;
          waiting.set(id, { resolve: resolve as Wait['resolve'], reject });
          write({ id, sessionId, method, params });
        }),
      on(event, listener) {
        const key = `${sessionId ?? ''} ${event}`;
        listeners.set(key, [...(listeners.get(key) ?? []), listener]);
      },
    };
  }

  function answer({ id = 0, result, error }: Message): void {
    const wait = waiting.get(id);
    waiting.delete(id);
    if (error) wait?.reject(new Error(error.message));
    else wait?.resolve(result);
  }

  readMessages(input, (message) => {
    const guestId = guestIds.get(message.id ?? 0);
    if (guestId !== undefined) {
      guestIds.delete(message.id ?? 0);
      tellGuest({ ...message, id: guestId });
    } else if (message.id) {
      answer(message);
    } else {
      const own = `${message.sessionId ?? ''} ${message.method}`;
      for (const listener of listeners.get(own) ?? []) listener(message.params as never);
      const about = (message.params as { sessionId?: string } | undefined)?.sessionId;
      if (!ownSessions.has(message.sessionId) && !ownSessions.has(about ?? '')) {
        tellGuest(message);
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
      ended = reason;
      for (const wait of waiting.values()) wait.reject(reason);
      waiting.clear();
      guest?.onclose?.(reason.message);
    },
  };
}
