// Loads data for a screen, and loads it again when its inputs change or on a timer.
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { LoadState } from '../ui';
import { describeFailure } from './failures';
import { useApp } from './store';

export interface LoadOptions {
  /** While false nothing is requested, as in a closed dialog. Turning it on loads again. */
  enabled?: boolean;
  /** Waits this long after `deps` change, for search boxes: `search ? 200 : 0`. */
  debounceMs?: number;
  /** Refreshes at this interval. A turn is skipped while a request is still running. */
  pollMs?: number;
  /** Tries again at this interval for as long as the load fails. */
  retryMs?: number;
  /** Refreshes on the shell's 15-second `refreshTick`. */
  live?: boolean;
  /** Hides data loaded for other `deps`, so a detail view never shows the previous record. */
  discardStale?: boolean;
}

export interface Load<Data> extends LoadState<Data> {
  /** Loads again and sets `loading` meanwhile. Never rejects. */
  reload: () => Promise<void>;
  /** Loads again without setting `loading`. Never rejects. */
  refresh: () => Promise<void>;
  /** Shows the response of a write. Requests sent before the write can't overwrite it. */
  setData: (next: Data | ((current: Data) => Data)) => void;
}

interface State<Data> {
  data?: Data;
  /** The deps that `data` was loaded for. */
  dataKey?: string;
  /** The deps of the last request that finished, with or without success. */
  settledKey?: string;
  error: string | null;
  isReloading: boolean;
}

/**
 * Calls `load` on mount and whenever `deps` change. Deps are compared as JSON, so an inline query
 * object is fine. Only the newest request counts, and a failed one keeps the data already shown.
 *
 *     const orders = useLoad(() => api.orders.list(query), [query], { live: true });
 */
export function useLoad<Data>(
  load: () => Promise<Data>,
  deps: readonly unknown[],
  options: LoadOptions = {},
): Load<Data> {
  const { enabled = true, debounceMs = 0, live = false, discardStale = false } = options;
  const key = JSON.stringify(deps);
  const [state, setState] = useState<State<Data>>({ error: null, isReloading: false });
  const pollMs = (state.error !== null && options.retryMs) || options.pollMs;

  const latest = useRef({ load, key, debounceMs });
  useLayoutEffect(() => {
    latest.current = { load, key, debounceMs };
  });
  const isActive = useRef(false);
  /** Identifies the request whose response is still wanted. */
  const pending = useRef<symbol | null>(null);

  const refresh = useCallback(async () => {
    if (!isActive.current) return;
    const { load, key } = latest.current;
    const request = Symbol();
    pending.current = request;
    let outcome: Partial<State<Data>>;
    try {
      outcome = { data: await load(), dataKey: key, error: null };
    } catch (error) {
      outcome = { error: describeFailure(error) };
    }
    if (pending.current !== request) return;
    pending.current = null;
    setState((state) => ({ ...state, ...outcome, settledKey: key, isReloading: false }));
  }, []);

  const reload = useCallback(() => {
    if (isActive.current) setState((state) => ({ ...state, isReloading: true }));
    return refresh();
  }, [refresh]);

  const setData = useCallback<Load<Data>['setData']>(
    (next) => {
      // The deps changed while the write ran, so its response belongs to another view.
      if (key !== latest.current.key) return void refresh();
      setState((state) => {
        if (!(next instanceof Function)) return { ...state, data: next, dataKey: key, error: null };
        return state.data === undefined ? state : { ...state, data: next(state.data) };
      });
      if (pending.current) void refresh();
    },
    [key, refresh],
  );

  useEffect(() => {
    if (!enabled) return;
    isActive.current = true;
    setState((state) => (state.settledKey === key ? { ...state, settledKey: undefined } : state));
    const { debounceMs } = latest.current;
    const timer = debounceMs > 0 ? setTimeout(refresh, debounceMs) : void refresh();
    return () => {
      clearTimeout(timer);
      isActive.current = false;
      pending.current = null;
    };
  }, [key, enabled, refresh]);

  useEffect(() => {
    if (!enabled) return;
    const poll = () => {
      if (!pending.current) void refresh();
    };
    const timer = pollMs ? setInterval(poll, pollMs) : undefined;
    const unsubscribe = useApp.subscribe((now, before) => {
      if (live && now.refreshTick !== before.refreshTick) poll();
    });
    return () => {
      clearInterval(timer);
      unsubscribe();
    };
  }, [enabled, pollMs, live, refresh]);

  const isCurrent = state.dataKey === key;
  const isSettled = state.settledKey === key;
  return {
    data: isCurrent || !discardStale ? state.data : undefined,
    error: isSettled ? state.error : null,
    loading: enabled && (!isSettled || state.isReloading),
    isCurrent,
    reload,
    refresh,
    setData,
  };
}
