// The main process's end of the request channel: receives requests, sends replies and pushes.

import { messageOf } from '@shared/values';
import { type FromPage, installBridge, type Size, type ToPage } from '../../window-bridge/bridge';
import { blockBrowserShortcuts } from '../../window-bridge/shortcuts';
import type { Session } from './connection';
import { PAGE_URL } from './rules';

const SENDER = 'tillSend';
const RECEIVER = 'tillReceive';

/**
 * Frames, such as the bill preview, get no bridge. tsx inserts calls to its `__name` helper into
 * function bodies, so the page needs a stub for it.
 */
const bridgeScript = `if (window === top) { const __name = (named) => named; (${installBridge})(${JSON.stringify(
  {
    platform: process.platform,
    mediaBase: `${PAGE_URL}media/`,
    sender: SENDER,
    receiver: RECEIVER,
  },
)}); (${blockBrowserShortcuts})(); }`;

export interface ChannelOptions {
  serve(route: string, payload: unknown, token: string | null): Promise<unknown>;
  /** Called when a document opens and whenever the window is resized. */
  onScreen(screen: Size): void;
}

/** Must be called before the page loads. Returns a function that pushes an event to the page. */
export async function openChannel(
  session: Session,
  { serve, onScreen }: ChannelOptions,
): Promise<(channel: string, payload: unknown) => void> {
  // Without a context id the message goes to the current document.
  const sendToPage = (message: ToPage, contextId?: number): void => {
    const text = JSON.stringify(JSON.stringify(message));
    const expression = `globalThis.${RECEIVER}?.(${text})`;
    // Fails if the page has closed or reloaded since; then nobody is waiting for the message.
    session.send('Runtime.evaluate', { expression, contextId }).catch(() => {});
  };

  async function handleMessage(message: FromPage, contextId: number): Promise<void> {
    if ('screen' in message) return onScreen(message.screen);
    const { id, route, payload, token } = message;
    try {
      sendToPage({ id, reply: await serve(route, payload, token) }, contextId);
    } catch (error) {
      sendToPage({ id, failure: messageOf(error) }, contextId);
    }
  }

  session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }: BindingCall) => {
    if (name === SENDER) void handleMessage(JSON.parse(payload) as FromPage, executionContextId);
  });
  // Wait for all of these: a navigation to a new renderer process can drop pending commands.
  await Promise.all([
    session.send('Runtime.enable'),
    // Capturing a stack trace makes the browser parse the page's whole script again, and we never read
    // them.
    session.send('Runtime.setMaxCallStackSizeToCapture', { size: 0 }),
    session.send('Page.enable'),
    session.send('Runtime.addBinding', { name: SENDER }),
    session.send('Page.addScriptToEvaluateOnNewDocument', { source: bridgeScript }),
  ]);
  return (channel, payload) => sendToPage({ channel, payload });
}

interface BindingCall {
  name: string;
  payload: string;
  executionContextId: number;
}
