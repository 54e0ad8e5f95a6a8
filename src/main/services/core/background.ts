// Background work: fire-and-forget promises, calls that must not overlap, and repeating loops.
import { inBranch, PRIMARY } from './active-branch';

/** Runs without being awaited. A rejection is logged, so it can't crash the process. */
export function inBackground(work: Promise<unknown>): void {
  work.catch((error: unknown) => console.error(error));
}

export interface SingleFlight<Args extends unknown[], Result> {
  (...args: Args): Promise<Result>;
  isRunning(): boolean;
}

/**
 * Wraps `work` so that calls never overlap: a call made during a run gets that run's promise.
 * Calls with different keys are independent; pass `getDb` for one run per business.
 */
export function singleFlight<Args extends unknown[], Result>(
  work: (...args: Args) => Result | Promise<Result>,
  getKey: () => unknown = () => null,
): SingleFlight<Args, Result> {
  const runs = new Map<unknown, Promise<Result>>();
  const call = async (...args: Args): Promise<Result> => {
    const key = getKey();
    let run = runs.get(key);
    if (!run) {
      run = (async () => work(...args))().finally(() => runs.delete(key));
      runs.set(key, run);
    }
    return run;
  };
  return Object.assign(call, { isRunning: () => runs.has(getKey()) });
}

export interface LoopOptions {
  /** Names the loop in the error log. */
  name: string;
  run(): unknown;
  /** Omit for a job that runs once, or only through `runSoon`. */
  everyMs?: number;
  /** The delay before the first run. Defaults to `everyMs`. */
  firstRunMs?: number;
}

export interface Loop {
  start(): void;
  /** Cancels every timer. A run in progress continues to its end. */
  stop(): void;
  /** Schedules one extra run, replacing any that is already scheduled. Ignored while stopped. */
  runSoon(delayMs?: number): void;
  /** Waits for a run in progress, then runs once more. Resolves when both have ended. */
  runNow(): Promise<void>;
}

/**
 * A repeating job; list it in `src/main/loops.ts`. It skips a turn while the last run is still in
 * progress, logs failures instead of throwing, and never keeps the process alive.
 */
export function loop({ name, run, everyMs, firstRunMs = everyMs }: LoopOptions): Loop {
  let isStarted = false;
  let turnTimer: NodeJS.Timeout | undefined;
  let extraTimer: NodeJS.Timeout | undefined;

  const runOnce = singleFlight(async () => {
    try {
      // A timer inherits the branch of the request that set it, which has no meaning here.
      await inBranch(PRIMARY, run);
    } catch (error) {
      console.error(`${name} failed:`, error);
    }
  });

  function scheduleTurn(delayMs: number | undefined): void {
    if (delayMs === undefined) return;
    turnTimer = setTimeout(() => {
      scheduleTurn(everyMs);
      void runOnce();
    }, delayMs).unref();
  }

  async function runNow(): Promise<void> {
    // The run in progress may have missed the change that asked for this one.
    if (runOnce.isRunning()) await runOnce();
    if (isStarted) await runOnce();
  }

  function stop(): void {
    isStarted = false;
    clearTimeout(turnTimer);
    clearTimeout(extraTimer);
  }

  return {
    start() {
      stop();
      isStarted = true;
      scheduleTurn(firstRunMs);
    },
    stop,
    runSoon(delayMs = 0) {
      clearTimeout(extraTimer);
      if (isStarted) extraTimer = setTimeout(runNow, delayMs).unref();
    },
    runNow,
  };
}
