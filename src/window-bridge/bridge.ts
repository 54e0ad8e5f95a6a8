// Runs in the page before its own scripts and defines the global `api` object.
import type { PushChannel } from '@shared/pushes';
import type { BridgeReply, WindowApi } from './api';

export interface BridgeConfig {
  platform: string;
  mediaBase: string;
  /** Name of the global function that sends a string to the main process. */
  sender: string;
  /** Name of the global function that the main process calls to deliver a string. */
  receiver: string;
}

export interface Size {
  width: number;
  height: number;
}

export type FromPage =
  { id: number; route: string; payload: unknown; token: string | null } | { screen: Size };

export type ToPage =
  | { id: number; reply: unknown }
  | { id: number; failure: string }
  | { channel: string; payload: unknown };

/** Injected as source text, so it can't refer to anything outside its own body. */
export function installBridge({ platform, mediaBase, sender, receiver }: BridgeConfig): void {
  const PUSH_CHANNELS: PushChannel[] = ['sync:changed', 'terminal:changed', 'terminal:progress'];
  const globals = globalThis as unknown as Record<string, unknown>;
  const sendText = globals[sender] as (text: string) => void;
  const send = (message: FromPage) => sendText(JSON.stringify(message));

  const pending = new Map<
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
        pending.set(id, { resolve, reject });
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
        // A microtask each, so a listener that throws doesn't stop the others.
        if (channel === message.channel) queueMicrotask(() => callback(message.payload as never));
      }
      return;
    }
    const request = pending.get(message.id);
    pending.delete(message.id);
    if ('failure' in message) request?.reject(new Error(message.failure));
    else request?.resolve(message.reply as BridgeReply);
  };

  delete globals[sender];
  Object.defineProperty(globalThis, receiver, { value: receive });
  Object.defineProperty(globalThis, 'api', { value: Object.freeze(api), enumerable: true });
  // The window's own size isn't sent: `outerWidth` can still hold the old value during a resize.
  const sendScreen = () =>
    send({ screen: { width: screen.availWidth, height: screen.availHeight } });
  addEventListener('resize', sendScreen);
  sendScreen();
}
