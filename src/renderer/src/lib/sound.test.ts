/*
 * Checks which sound plays and when it stops, with fake timers and fake audio classes. Every
 * `FakeAudio` adds itself to `players`, so the tests can look at sounds that `playAlert` creates
 * internally.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ALERT_MS, playAlert } from './sound';

let players: FakeAudio[];
const AudioContext = vi.fn();

class FakeAudio {
  volume = 1;
  paused = false;
  constructor(readonly src: string) {
    players.push(this);
  }
  async play() {
    // Yielding first lets a `pause` made in the same turn reject this call, as a browser does when
    // playback is interrupted.
    await Promise.resolve();
    if (this.paused || this.src === 'missing') throw new Error('Not played.');
  }
  pause() {
    this.paused = true;
  }
}

const alert = (url: string) => playAlert(false, { id: 'a', name: 'A', file: '', url });

beforeEach(() => {
  players = [];
  AudioContext.mockClear();
  AudioContext.prototype.close = async () => {};
  vi.useFakeTimers();
  vi.stubGlobal('Audio', FakeAudio);
  vi.stubGlobal('AudioContext', AudioContext);
});
afterEach(() => vi.useRealTimers());

it('cuts the previous sound off without a chime, and fades a long one out', async () => {
  alert('first');
  alert('second');
  await vi.advanceTimersByTimeAsync(ALERT_MS);
  expect(players).toMatchObject([{ paused: true }, { paused: false, volume: 1 }]);
  // Eleven steps of 50 ms: after ten, subtracting 0.1 from 1 leaves a tiny remainder, and the
  // eleventh clamps it to 0.
  await vi.advanceTimersByTimeAsync(550);
  expect(players[1]).toMatchObject({ paused: true, volume: 0 });
  expect(AudioContext).not.toHaveBeenCalled();
});

it('falls back to the chime when the file cannot be played', async () => {
  alert('missing');
  // Advancing by zero still lets the rejected `play` reach the fallback.
  await vi.advanceTimersByTimeAsync(0);
  expect(AudioContext).toHaveBeenCalledOnce();
});
