// The shared hooks in a real browser, with responses arriving at awkward moments.
import type { Page } from 'playwright-core';
import { describe, expect, it } from 'vitest';
import { openFixtureBeforeEach } from '../../../../test/fixture-page';
import type { Probe, Props } from './hooks.fixture';

declare const probe: Probe;

let page: Page;
openFixtureBeforeEach(new URL('./hooks.fixture.tsx', import.meta.url), (opened) => {
  page = opened;
});

const render = (props: Partial<Props> = {}) => page.evaluate((next) => probe.render(next), props);

/** Runs `step` in the page and renders the state it set. */
async function act(step: () => unknown) {
  await page.evaluate(step);
  await render();
}

async function respond(index: number, data: string) {
  await page.evaluate(([i, value]) => probe.requests[i]?.resolve(value), [index, data] as const);
  await render();
}

const requestCount = () => page.evaluate(() => probe.requests.length);

describe('useLoad', () => {
  const shown = () =>
    page.evaluate(() => {
      const { data, error, loading, isCurrent } = probe.load;
      return { data, error, loading, isCurrent };
    });

  it('shows only the newest response, and keeps it when a reload fails', async () => {
    await render({ query: 'a', options: {} });
    await render({ query: 'b' });
    await respond(1, 'B');
    await respond(0, 'A');
    expect(await shown()).toEqual({ data: 'B', error: null, loading: false, isCurrent: true });

    await act(() => void probe.load.reload());
    expect(await shown()).toMatchObject({ loading: true });
    await act(() => probe.requests[2]?.reject(new Error('Busy.')));
    expect(await shown()).toEqual({ data: 'B', error: 'Busy.', loading: false, isCurrent: true });

    await render({ query: 'c' });
    expect(await shown()).toEqual({ data: 'B', error: null, loading: true, isCurrent: false });
    await render({ options: { discardStale: true } });
    expect((await shown()).data).toBeUndefined();
  });

  it('debounces, polls without overlapping or setting loading, and stops when disabled', async () => {
    const options = { debounceMs: 200, pollMs: 1000, live: true };
    await render({ query: 'a', options });
    await page.clock.runFor(150);
    await render({ query: 'ab' });
    await page.clock.runFor(150);
    expect(await requestCount()).toBe(0);
    await page.clock.runFor(3000);
    expect(await requestCount()).toBe(1);

    await respond(0, 'first');
    await page.clock.runFor(1000);
    await respond(1, 'polled');
    await act(() => probe.bumpRefresh());
    expect(await requestCount()).toBe(3);
    expect(await shown()).toMatchObject({ data: 'polled', loading: false });

    await render({ options: { ...options, enabled: false } });
    await respond(2, 'too late');
    await page.clock.runFor(3000);
    expect([await requestCount(), (await shown()).data]).toEqual([3, 'polled']);
    await render({ options: {} });
    expect([await requestCount(), (await shown()).loading]).toEqual([4, true]);
  });

  it('protects the response of a write from older requests, and from a change of deps', async () => {
    await render({ query: 'a', options: {} });
    await act(() => probe.load.setData('written'));
    await respond(0, 'read before the write');
    expect((await shown()).data).toBe('written');

    await act(() => {
      const { setData } = probe.load;
      probe.render({ query: 'b' });
      setData('written for a');
    });
    expect(await shown()).toMatchObject({ data: 'written', isCurrent: false });
  });
});

describe('useAction', () => {
  const toasts = () => page.evaluate(() => probe.toasts());

  it('runs once for a double tap, and shows one toast for its failure', async () => {
    await act(() => void [probe.action.run(), probe.action.run()]);
    expect([await requestCount(), await page.evaluate(() => probe.action.busy)]).toEqual([1, true]);
    await act(() => {
      const error = new Error('No paper.');
      // What the request client does before it throws.
      probe.toastFailure(error);
      probe.requests[0]?.reject(error);
    });
    expect(await toasts()).toEqual([['Could not save.', 'No paper.']]);
    expect(await page.evaluate(() => [probe.action.busy, probe.action.error])).toEqual([
      false,
      'No paper.',
    ]);
  });

  it('runs calls for other records in turn, and a repeated one once', async () => {
    await act(() => {
      probe.action.run({ id: 'a', revision: 1 });
      // The list was loaded again between the two taps.
      probe.action.run({ id: 'a', revision: 2 });
      probe.action.run({ id: 'b' });
    });
    const running = () => page.evaluate(() => probe.action.running?.[0]?.id);
    expect([await requestCount(), await running()]).toEqual([1, 'a']);
    await respond(0, 'done');
    expect([await requestCount(), await running()]).toEqual([2, 'b']);
    await respond(1, 'done');
    expect([await requestCount(), await running()]).toEqual([2, undefined]);
  });

  it('opens only what was asked for last, and nothing once the user is elsewhere', async () => {
    await act(() => {
      probe.lookup.run({ id: 'a' });
      probe.lookup.run({ id: 'b' });
    });
    await respond(1, 'B');
    await respond(0, 'A');
    for (const hasDialog of [true, false]) {
      await act(() => void probe.lookup.run({ id: 'c' }));
      await render({ hasDialog });
      await respond((await requestCount()) - 1, `hasDialog is ${hasDialog} now`);
    }
    await act(() => void probe.lookup.run({ id: 'd' }));
    await page.evaluate(() => location.assign('#/elsewhere'));
    await respond((await requestCount()) - 1, 'on another page');
    expect(await page.evaluate(() => probe.shown)).toEqual(['B']);
  });

  it('shows one toast per reason when several requests fail', async () => {
    await act(() => {
      const errors = ['Disk full.', 'Offline.', 'Disk full.', 'Disk full.'].map((m) => Error(m));
      for (const error of errors) probe.toastFailure(error);
      // This one's toast has been replaced, but its screen's title must still appear.
      probe.toastFailure(errors[0], 'Could not save.');
    });
    expect(await toasts()).toEqual([
      ['Offline.', undefined],
      ['Disk full.', undefined],
      ['Could not save.', 'Disk full.'],
    ]);
  });

  it('does not report a successful write as failed when the follow-up throws', async () => {
    const isWritten = await page.evaluate(() => {
      const running = probe.action.run();
      probe.requests[0]?.resolve('bug');
      return running;
    });
    expect(isWritten).toBe(true);
    expect(await toasts()).toEqual([['Something went wrong.', undefined]]);
  });
});

describe('useDraft', () => {
  const values = () => page.evaluate(() => probe.form.values);

  it('keeps edited fields through a refresh, and text typed during a save', async () => {
    await act(() => probe.form.set({ name: 'Sam' }));
    await render({ stored: { name: 'Noor', phone: '2' } });
    expect(await values()).toEqual({ name: 'Sam', phone: '2' });

    await act(() => probe.form.set({ phone: '34' }));
    await act(() => probe.form.markSaved({ name: 'Sam', phone: '3' }));
    await render({ stored: { name: 'SAM', phone: '3' } });
    expect(await values()).toEqual({ name: 'SAM', phone: '34' });
  });

  it('discards edits on opening and on a new id, but not on closing', async () => {
    await act(() => probe.form.set({ name: 'Sam' }));
    await render({ draft: { open: false } });
    expect((await values()).name).toBe('Sam');
    await render({ draft: { open: true } });
    expect((await values()).name).toBe('Mira');

    await act(() => probe.form.set({ name: 'Sam' }));
    await render({ draft: { id: 'other' } });
    expect((await values()).name).toBe('Mira');
  });

  it('keeps named edits for the business that they were made in', async () => {
    await render({ draft: { keptAs: 'patient' } });
    await act(() => probe.openBusiness('a'));
    await act(() => probe.form.set({ name: 'Sam' }));
    await act(() => probe.openBusiness('b'));
    expect((await values()).name).toBe('Mira');
    await act(() => probe.openBusiness('a'));
    expect((await values()).name).toBe('Sam');
  });
});

it('useOpened: a late close leaves alone what was opened since, under a key of its own', async () => {
  const shown = () => page.evaluate(() => probe.editor[0]);
  const key = () => page.evaluate(() => probe.editor[3]);
  await act(() => probe.editor[1]('first'));
  const firstKey = await key();
  await act(() => {
    const [, open, close] = probe.editor;
    open('second');
    close();
  });
  expect(await shown()).toBe('second');
  const secondKey = await key();
  expect(secondKey).not.toBe(firstKey);
  await act(() => probe.editor[2]());
  // The editor stays mounted while it slides out.
  expect([await shown(), await key()]).toEqual([null, secondKey]);
});
