import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { currentBranch, inBranch } from './active-branch';
import { loop, singleFlight } from './background';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const advance = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const sleep = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

describe('singleFlight', () => {
  it('shares a run between overlapping calls with the same key, and runs again after a failure', async () => {
    let key = 'a';
    const work = vi.fn(async (result: string) => {
      await sleep(10);
      if (result === 'fail') throw new Error(result);
      return result;
    });
    const run = singleFlight(work, () => key);
    const calls = [run('fail'), run('joined')];
    expect(run.isRunning()).toBe(true);
    key = 'b';
    const settled = Promise.allSettled([...calls, run('other key')]);
    await advance(10);
    expect(await settled).toMatchObject([
      { reason: { message: 'fail' } },
      { reason: { message: 'fail' } },
      { value: 'other key' },
    ]);
    key = 'a';
    const again = run('again');
    await advance(10);
    expect(await again).toBe('again');
  });
});

describe('loop', () => {
  /** A loop whose runs take `runMs`, and the times at which they began. */
  function timedLoop(runMs: number, options: { everyMs?: number; firstRunMs?: number }) {
    const startedAt = Date.now();
    const times: number[] = [];
    const run = () => {
      times.push(Date.now() - startedAt);
      return sleep(runMs);
    };
    return { times, ...loop({ name: 'Test', run, ...options }) };
  }

  it.each([
    ['repeats', 1, { everyMs: 100 }, [100, 200, 300, 400]],
    ['starts after its own delay', 1, { everyMs: 200, firstRunMs: 10 }, [10, 210, 410]],
    ['runs once without a period', 1, { firstRunMs: 10 }, [10]],
    ['skips turns while running', 150, { everyMs: 100 }, [100, 300]],
  ])('%s, until it is stopped', async (_, runMs, options, expected) => {
    const { times, start, stop } = timedLoop(runMs, options);
    start();
    start();
    await advance(450);
    stop();
    await advance(1000);
    expect(times).toEqual(expected);
  });

  it('debounces extra runs, queues one behind a run in progress, and ignores them when stopped', async () => {
    const { times, start, stop, runSoon } = timedLoop(50, {});
    start();
    runSoon(10);
    runSoon(20);
    await advance(30);
    runSoon(5);
    await advance(50);
    runSoon(5);
    await advance(10);
    stop();
    runSoon(5);
    await advance(1000);
    expect(times).toEqual([20, 70]);
  });

  it('logs a failure and carries on, always in the main branch', async () => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    const run = () => {
      throw new Error(currentBranch());
    };
    const failing = loop({ name: 'Sync', run, everyMs: 10 });
    failing.start();
    await inBranch('harbour', () => advance(20));
    failing.stop();
    const logged = ['Sync failed:', new Error('primary')];
    expect(log.mock.calls).toEqual([logged, logged]);
  });
});
