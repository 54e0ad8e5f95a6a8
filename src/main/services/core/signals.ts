// Lets a lower layer notify higher ones without importing them. Signals live in memory only:
// anything that must survive a crash needs a row written in the sender's transaction.
import { afterCommit } from '../../database/sql';
import { inBackground } from './background';

/** Every signal and its payload. */
export interface Signals {
  'catalogue:changed': { entity: 'category' | 'modifier_group' | 'product'; entityId: string };
  'design:saved': null;
  /** The kitchen switched a dish on or off, or changed its cooking time. */
  'menu:changed': null;
  /** The last payment settled the order. Pay-later orders included. */
  'order:paid': { orderId: string; userId: string };
  'receipt:queued': null;
  'settings:saved': null;
  'staff:changed': null;
  /** A stock move that other tills don't know yet. */
  'stock:moved': null;
}

type Listener<Payload> = (payload: Payload) => unknown;

const subscriptions = new Set<{ name: keyof Signals; listener: Listener<never> }>();

/**
 * Returns the function that unsubscribes. The listener is called before the sender's request is
 * answered, so it should only start slow work (`runSoon`, an async function), not do it.
 */
export function onSignal<Name extends keyof Signals>(
  name: Name,
  listener: Listener<Signals[Name]>,
): () => void {
  const subscription = { name, listener };
  subscriptions.add(subscription);
  return () => void subscriptions.delete(subscription);
}

/** Calls the listeners once the current transaction has committed. Their failures are only logged. */
export function emitSignal<Name extends keyof Signals>(name: Name, payload: Signals[Name]): void {
  afterCommit(() => {
    for (const subscription of [...subscriptions]) {
      if (subscription.name !== name) continue;
      inBackground((async () => subscription.listener(payload as never))());
    }
  });
}
