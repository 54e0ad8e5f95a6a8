// One-way messages from the main process to the window.
import type { PushChannel, Pushes } from '@shared/pushes';

interface PushTarget {
  push(channel: PushChannel, payload: unknown): void;
}

let target: PushTarget | null = null;

export function setPushTarget(window: PushTarget | null): void {
  target = window;
}

/** Dropped when there is no window; a window that opens later requests the current state itself. */
export function push<Channel extends PushChannel>(
  channel: Channel,
  payload: Pushes[Channel],
): void {
  target?.push(channel, payload);
}
