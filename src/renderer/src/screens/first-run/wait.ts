// Waits for something that the owner finishes elsewhere: in the browser, or in their mail.
import { useCallback, useEffect, useRef } from 'react';
import { ApiError } from '../../lib/api';

const PAUSE = 2000;
const PAUSE_AFTER_FAILURE = 3000;

export interface Wait<Answer> {
  endsAt: number;
  poll: () => Promise<{ pending: true } | Answer>;
  onAnswer: (answer: Answer) => void;
  onExpired: () => void;
  onFailure: (message: string) => void;
}

/** A server that can't be reached for a moment ends no wait. */
const passes = (error: unknown): boolean =>
  error instanceof ApiError && (error.code === 'OFFLINE' || !!error.code?.startsWith('HTTP_5'));

export interface Waiting<Answer> {
  start: (wait: Wait<Answer>) => void;
  /** Answers whether a wait was going on. */
  stop: () => boolean;
  isLive: () => boolean;
}

/** One wait at a time. It ends with the screen; `onLeave` then tells whoever was asked. */
export function useWait<Answer extends { pending: false }>(onLeave: () => void): Waiting<Answer> {
  const live = useRef<Wait<Answer> | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const asking = useRef(false);

  const stop = useCallback(() => {
    const wasLive = live.current !== null;
    live.current = null;
    clearTimeout(timer.current);
    return wasLive;
  }, []);

  const turn = useCallback(async () => {
    const wait = live.current;
    if (!wait || asking.current) return;
    clearTimeout(timer.current);
    if (Date.now() > wait.endsAt) {
      stop();
      return wait.onExpired();
    }
    asking.current = true;
    let pause = PAUSE;
    let finish: (() => void) | null = null;
    try {
      const answer = await wait.poll();
      if (!answer.pending) finish = () => wait.onAnswer(answer);
    } catch (error) {
      if (passes(error)) pause = PAUSE_AFTER_FAILURE;
      else finish = () => wait.onFailure((error as Error).message);
    }
    asking.current = false;
    // Cancelled meanwhile; another wait may have begun and found this question still on its way.
    if (live.current !== wait) return void turn();
    if (!finish) {
      timer.current = setTimeout(turn, pause);
      return;
    }
    stop();
    finish();
  }, [stop]);

  useEffect(() => {
    // Whoever comes back from their mail has just finished there.
    const wake = () => void turn();
    window.addEventListener('focus', wake);
    document.addEventListener('visibilitychange', wake);
    return () => {
      window.removeEventListener('focus', wake);
      document.removeEventListener('visibilitychange', wake);
    };
  }, [turn]);

  const leave = useRef(onLeave);
  useEffect(
    () => () => {
      if (stop()) leave.current();
    },
    [stop],
  );

  const start = useCallback(
    (wait: Wait<Answer>) => {
      live.current = wait;
      void turn();
    },
    [turn],
  );
  const isLive = useCallback(() => live.current !== null, []);
  return { start, stop, isLive };
}
