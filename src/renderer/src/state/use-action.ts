// Runs a write from a button or a form: once at a time, with its busy flag and its failure message.
import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import { describeFailure, toastFailure } from './failures';

export interface ActionOptions<Args extends unknown[], Result> {
  /**
   * The title of the error toast ("Could not save."); the error's message goes below it. Without
   * one the message is the title. `false` adds no toast, for screens that show `error` themselves.
   */
  failure?: string | false;
  /** Runs after a successful write (toast, close, reload). Its errors never count as `failure`. */
  onDone?: (result: Result, ...args: Args) => unknown;
}

export interface Action<Args extends unknown[]> {
  /** Resolves to whether the write succeeded; never rejects. Ignored (false) while busy. */
  run: (...args: Args) => Promise<boolean>;
  /** True from `run` until `onDone` has finished. */
  busy: boolean;
  /** The arguments of the running call, to show a spinner on one row of a list. */
  running: Args | null;
  /** The message of the last failure, until the next run. */
  error: string | null;
  clearError: () => void;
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
  const isBusy = useRef(false);
  const latest = useRef({ write, ...options });
  useLayoutEffect(() => {
    latest.current = { write, ...options };
  });

  const run = useCallback(async (...args: Args) => {
    if (isBusy.current) return false;
    const { write, failure, onDone } = latest.current;
    isBusy.current = true;
    setRunning(args);
    setError(null);
    let isWritten = false;
    try {
      const result = await write(...args);
      isWritten = true;
      await onDone?.(result, ...args);
    } catch (error) {
      if (isWritten) {
        toastFailure(error);
      } else {
        setError(describeFailure(error));
        if (failure !== false) toastFailure(error, failure);
      }
    }
    isBusy.current = false;
    setRunning(null);
    return isWritten;
  }, []);

  const clearError = useCallback(() => setError(null), []);
  return { run, busy: running !== null, running, error, clearError };
}
