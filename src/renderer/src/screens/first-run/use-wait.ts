// Polls until the owner completes a sign-in in the browser or by e-mail.
import { messageOf } from '@shared/values';
import { useCallback, useEffect, useRef } from 'react';
import { ApiError } from '../../lib/api';

const POLL_INTERVAL_MS = 2000;
const RETRY_INTERVAL_MS = 3000;

interface Wait<Result> {
  endsAt: number;
  poll: () => Promise<{ pending: true } | Result>;
  onResult: (result: Result) => void;
  onExpired: () => void;
  onFailure: (message: string) => void;
}

/** A temporary network or server failure, after which polling continues. */
const passing = (error: unknown): boolean =>
  error instanceof ApiError && (error.code === 'OFFLINE' || !!error.code?.startsWith('HTTP_5'));

export interface WaitControls<Result> {
  start: (wait: Wait<Result>) => void;
  /** Returns whether a wait was running. */
  stop: () => boolean;
  isLive: () => boolean;
}

/** Runs one wait at a time. If one is running at unmount, it stops and `onLeave` is called. */
export function useWait<Result extends { pending: false }>(
  onLeave: () => void,
): WaitControls<Result> {
  const live = useRef<Wait<Result> | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isPolling = useRef(false);

  const stop = useCallback(() => {
    const wasLive = live.current !== null;
    live.current = null;
    clearTimeout(timer.current);
    return wasLive;
  }, []);

  const pollOnce = useCallback(async () => {
    const wait = live.current;
    if (!wait || isPolling.current) return;
    clearTimeout(timer.current);
    if (Date.now() > wait.endsAt) {
      stop();
      return wait.onExpired();
    }
    isPolling.current = true;
    let delayMs = POLL_INTERVAL_MS;
    let finish: (() => void) | null = null;
    try {
      const result = await wait.poll();
      if (!result.pending) finish = () => wait.onResult(result);
    } catch (error) {
      if (passing(error)) delayMs = RETRY_INTERVAL_MS;
      else finish = () => wait.onFailure(messageOf(error));
    }
    isPolling.current = false;
    // Cancelled during the poll. A newer wait may have skipped its turn because of it, so run one now.
    if (live.current !== wait) return void pollOnce();
    if (!finish) {
      timer.current = setTimeout(pollOnce, delayMs);
      return;
    }
    stop();
    finish();
  }, [stop]);

  useEffect(() => {
    // Poll at once when the owner returns from the browser or the mail program.
    const pollNow = () => void pollOnce();
    window.addEventListener('focus', pollNow);
    document.addEventListener('visibilitychange', pollNow);
    return () => {
      window.removeEventListener('focus', pollNow);
      document.removeEventListener('visibilitychange', pollNow);
    };
  }, [pollOnce]);

  const leave = useRef(onLeave);
  useEffect(
    () => () => {
      if (stop()) leave.current();
    },
    [stop],
  );

  const start = useCallback(
    (wait: Wait<Result>) => {
      live.current = wait;
      void pollOnce();
    },
    [pollOnce],
  );
  const isLive = useCallback(() => live.current !== null, []);
  return { start, stop, isLive };
}
