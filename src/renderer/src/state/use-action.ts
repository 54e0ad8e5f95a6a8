// Runs a write from a button or a form: once for a double tap, with its busy flag and its failure message.
import { isRecord } from '@shared/values';
import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import { rememberPlace } from '../ui';
import { describeFailure, toastFailure } from './failures';

export interface ActionOptions<Args extends unknown[], Result> {
  /**
   * The title of the error toast ("Could not save."); the error's message goes below it. Without
   * one the message is the title. `false` adds no toast, for screens that show `error` themselves.
   */
  failure?: string | false;
  /**
   * For a read whose result `onDone` opens. A newer call replaces it, and a late response is dropped
   * once the user has opened or closed a dialog, or gone to another page.
   */
  opens?: boolean;
  /** Runs after a successful write (toast, close, reload). Its errors never count as `failure`. */
  onDone?: (result: Result, ...args: Args) => unknown;
}

export interface Action<Args extends unknown[]> {
  /**
   * Resolves to whether the write succeeded; never rejects. While busy, a call with other arguments
   * than the one before waits its turn, and a repeated one is ignored (false).
   */
  run: (...args: Args) => Promise<boolean>;
  /** True from `run` until `onDone` has finished. */
  busy: boolean;
  /** The arguments of the running call, to show a spinner on one row of a list. */
  running: Args | null;
  /** The message of the last failure, until the next run. */
  error: string | null;
  clearError: () => void;
}

interface Call {
  subject: string;
  ended: Promise<void>;
}

/**
 * What a call is about. A record counts by its id, because it may have been loaded again since the
 * first tap. Functions and a button's click event don't count.
 */
function subjectOf(args: unknown[]): string {
  const parts = args.map((arg) => {
    if (!isRecord(arg)) return arg;
    return 'nativeEvent' in arg ? null : (arg.id ?? arg);
  });
  return JSON.stringify(parts);
}

/**
 *     const save = useAction(() => api.offers.save(form.values), {
 *       failure: 'Could not save.',
 *       onDone: offers.reload,
 *     });
 *     <Button loading={save.busy} onClick={save.run}>Save</Button>
 */
export function useAction<Args extends unknown[], Result>(
  write: (...args: Args) => Promise<Result>,
  options: NoInfer<ActionOptions<Args, Result>> = {},
): Action<Args> {
  const [running, setRunning] = useState<Args | null>(null);
  const [error, setError] = useState<string | null>(null);
  // A ref, because the second tap of a double tap can arrive before the next render.
  const calls = useRef<Call[]>([]);
  const latest = useRef({ write, ...options });
  useLayoutEffect(() => {
    latest.current = { write, ...options };
  });

  const run = useCallback(async (...args: Args) => {
    // Read now, also for a call that waits: by its turn, the screen can show another record.
    const { write, failure, opens, onDone } = latest.current;
    const subject = subjectOf(args);
    const earlier = calls.current.at(-1);
    if (earlier?.subject === subject) return false;
    const { promise: ended, resolve: end } = Promise.withResolvers<void>();
    const call = { subject, ended };
    calls.current = opens ? [call] : [...calls.current, call];
    const isStillHere = rememberPlace();
    const isWanted = () => !opens || (calls.current.includes(call) && isStillHere());
    if (earlier && !opens) await earlier.ended;
    setRunning(args);
    setError(null);
    let isWritten = false;
    try {
      const result = await write(...args);
      isWritten = isWanted();
      if (isWritten) await onDone?.(result, ...args);
    } catch (error) {
      if (isWritten) {
        toastFailure(error);
      } else if (isWanted()) {
        setError(describeFailure(error));
        if (failure !== false) toastFailure(error, failure);
      }
    }
    calls.current = calls.current.filter((other) => other !== call);
    if (calls.current.length === 0) setRunning(null);
    end();
    return isWritten;
  }, []);

  const clearError = useCallback(() => setError(null), []);
  return { run, busy: running !== null, running, error, clearError };
}
