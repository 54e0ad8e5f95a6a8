// Runs in the page before its own scripts and gives it the `api` object, its one way to the till.
import type { PushChannel } from '@shared/pushes';
import type { BridgeReply, WindowApi } from './api';

export interface BridgeFacts {
  platform: string;
  mediaBase: string;
  /** The global function by which the browser carries a text to the till. */
  sender: string;
  /** The global function by which the till hands a text to the page. */
  receiver: string;
}

export interface Size {
  width: number;
  height: number;
}

/** What travels to the till. */
export type FromPage =
  | { id: number; route: string; payload: unknown; token: string | null }
  | { size: Size; screen: Size };

/** What travels to the page. */
export type ToPage =
  | { id: number; reply: unknown }
  | { id: number; failure: string }
  | { channel: string; payload: unknown };

/** Handed to the browser as text: it may use nothing from outside its own braces. */
export function installBridge({ platform, mediaBase, sender, receiver }: BridgeFacts): void {
  const PUSH_CHANNELS: PushChannel[] = ['sync:changed', 'terminal:changed', 'terminal:progress'];
  const globals = globalThis as unknown as Record<string, unknown>;
  const carry = globals[sender] as (text: string) => void;
  const send = (message: FromPage) => carry(JSON.stringify(message));

  const waiting = new Map<
    number,
    { resolve(reply: BridgeReply): void; reject(error: Error): void }
  >();
  const subscriptions = new Set<{ channel: string; callback: (payload: never) => void }>();
  let sessionToken: string | null = null;
  let lastId = 0;

  const api: WindowApi = {
    invoke: (route, payload = null) =>
      new Promise((resolve, reject) => {
        const id = ++lastId;
        send({ id, route, payload, token: sessionToken });
        waiting.set(id, { resolve, reject });
      }),
    setToken(token) {
      sessionToken = token;
    },
    hasToken: () => sessionToken !== null,
    on(channel, callback) {
      if (!PUSH_CHANNELS.includes(channel)) {
        throw new Error(`Channel "${channel}" is not subscribable.`);
      }
      const subscription = { channel, callback };
      subscriptions.add(subscription);
      return () => {
        subscriptions.delete(subscription);
      };
    },
    platform,
    mediaBase,
  };

  const receive = (text: string) => {
    const message = JSON.parse(text) as ToPage;
    if ('channel' in message) {
      for (const { channel, callback } of [...subscriptions]) {
        // One listener's fault must not keep the news from the next.
        if (channel === message.channel) queueMicrotask(() => callback(message.payload as never));
      }
      return;
    }
    const wait = waiting.get(message.id);
    waiting.delete(message.id);
    if ('failure' in message) wait?.reject(new Error(message.failure));
    else wait?.resolve(message.reply as BridgeReply);
  };

  delete globals[sender];
  Object.defineProperty(globalThis, receiver, { value: receive });
  Object.defineProperty(globalThis, 'api', { value: Object.freeze(api), enumerable: true });
  addEventListener('resize', () =>
    send({
      size: { width: outerWidth, height: outerHeight },
      screen: { width: screen.availWidth, height: screen.availHeight },
    }),
  );

  // The browser would load the page anew: whoever works here signed out, the open ticket gone.
  addEventListener('keydown', (event) => {
    const reload = event.code === 'KeyR' && (event.ctrlKey || event.metaKey);
    if (reload || event.code === 'F5') event.preventDefault();
  });
  // Its menu offers the same, and opens under a finger that rests. Text fields keep theirs, to paste.
  addEventListener('contextmenu', (event) => {
    const isField = event.target instanceof Element && event.target.matches('input, textarea');
    if (!isField) event.preventDefault();
  });
}
