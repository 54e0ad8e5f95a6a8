// Listens to a channel of the main process for as long as a component is mounted.
import type { PushChannel, Pushes } from '@shared/pushes';
import { useEffect, useEffectEvent } from 'react';

export function usePush<Channel extends PushChannel>(
  channel: Channel,
  handler: (payload: Pushes[Channel]) => void,
): void {
  const onPush = useEffectEvent(handler);
  useEffect(
    () => window.api.on(channel, (payload) => onPush(payload as Pushes[Channel])),
    [channel],
  );
}
