// The page's line to the till: its requests come in, replies and news go out.

import { messageOf } from '@shared/values';
import { type FromPage, installBridge, type Size, type ToPage } from '../../window-bridge/bridge';
import type { Session } from './connection';
import { PAGE_URL } from './rules';

const SENDER = 'tillSend';
const RECEIVER = 'tillReceive';

/** Compilers may add calls of a naming helper to a function's text; the page doesn't have it. */
const script = `{ const __name = (named) => named; (${installBridge})(${JSON.stringify({
  platform: process.platform,
  mediaBase: `${PAGE_URL}media/`,
  sender: SENDER,
  receiver: RECEIVER,
})}); }`;

export interface ChannelOptions {
  serve(route: string, payload: unknown, token: string | null): Promise<unknown>;
  onResize(size: Size, screen: Size): void;
}

/** Must be called before the page loads. Answers the function that sends it news. */
export async function openChannel(
  session: Session,
  { serve, onResize }: ChannelOptions,
): Promise<(channel: string, payload: unknown) => void> {
  // Without a context the page that is there now gets the message.
  const tell = (message: ToPage, contextId?: number): void => {
    const text = JSON.stringify(JSON.stringify(message));
    const expression = `globalThis.${RECEIVER}?.(${text})`;
    // A page that has gone, or has loaded anew since, doesn't miss it.
    session.send('Runtime.evaluate', { expression, contextId }).catch(() => {});
  };

  async function answer(message: FromPage, contextId: number): Promise<void> {
    if ('size' in message) return onResize(message.size, message.screen);
    const { id, route, payload, token } = message;
    try {
      tell({ id, reply: await serve(route, payload, token) }, contextId);
    } catch (error) {
      tell({ id, failure: messageOf(error) }, contextId);
    }
  }

  session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }: BindingCall) => {
    if (name === SENDER) void answer(JSON.parse(payload) as FromPage, executionContextId);
  });
  // Navigating before all are answered can lose them on the way to the page's new process.
  await Promise.all([
    session.send('Runtime.enable'),
    // Nobody reads the stacks that the browser would note from now on, and the first one alone has
    // it parse the page's whole script a second time.
    session.send('Runtime.setMaxCallStackSizeToCapture', { size: 0 }),
    session.send('Page.enable'),
    session.send('Runtime.addBinding', { name: SENDER }),
    session.send('Page.addScriptToEvaluateOnNewDocument', { source: script }),
  ]);
  return (channel, payload) => tell({ channel, payload });
}

interface BindingCall {
  name: string;
  payload: string;
  executionContextId: number;
}
