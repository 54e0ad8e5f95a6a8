// Lets a window test fail or delay one of the window's requests.
import { setTimeout } from 'node:timers/promises';
import type { ApiReply, RouteName } from '@shared/routes';
import { vi } from 'vitest';
import * as dispatcher from '../src/main/dispatcher';

/** Each replaces the reply to the window's next request on a route. `send` runs the real handler. */
export const interceptors = new Map<string, (send: () => Promise<ApiReply>) => Promise<ApiReply>>();

/** Every request waits for this. */
let answering = Promise.resolve();

/** The till answers nothing until the returned function is called. */
export function holdRequests(): () => void {
  let release = () => {};
  answering = new Promise((resolve) => {
    release = resolve;
  });
  return release;
}

let delayMs = 0;

/** From now on each request is answered this much later, as by an old or busy computer. */
export const answerLate = (ms: number): void => {
  delayMs = ms;
};

/** Call before the till starts. */
export function interceptRequests(): void {
  const { serveWindow } = dispatcher;
  vi.spyOn(dispatcher, 'serveWindow').mockImplementation(async (...request) => {
    await answering;
    if (delayMs > 0) await setTimeout(delayMs);
    const send = () => serveWindow(...request);
    const intercept = interceptors.get(request[0]);
    interceptors.delete(request[0]);
    return intercept ? intercept(send) : send();
  });
}

export const failOnce = (route: RouteName) =>
  interceptors.set(route, async () => ({ ok: false, error: 'The disk is full.' }));
