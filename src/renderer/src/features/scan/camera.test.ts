// Camera start-up races, the scan gate and the picture helpers.
import { beforeEach, expect, it } from 'vitest';
import { type CameraState, CLOSED, createCamera } from './camera';
import { centreSquare, edgeVariance } from './pictures';
import { createScanGate } from './scan-gate';

/**
 * Plays both the stream and its only video track. `getVideoTracks` returns the stream itself with
 * `getSettings` added, so an `ended` event dispatched on the stream reaches the listener that
 * `start` puts on the track.
 */
class FakeStream extends EventTarget {
  live = true;
  constructor(readonly deviceId: string) {
    super();
  }
  getTracks() {
    return [{ stop: () => (this.live = false) }];
  }
  getVideoTracks() {
    return [Object.assign(this, { getSettings: () => ({ deviceId: this.deviceId }) })];
  }
}

/** Pending getUserMedia calls. */
let requests: { grant: (deviceId: string) => FakeStream; refuse: (name: string) => void }[];
/**
 * The last value the camera passed to `show`: a stream, or null after a stop.
 */
let shown: unknown;
let state: CameraState;
let camera: ReturnType<typeof createCamera>;

// A new camera for each test, because `createCamera` keeps its request number and current stream
// in a closure.
beforeEach(() => {
  requests = [];
  state = CLOSED;
  const media = {
    getUserMedia: () =>
      new Promise((resolve, reject) => {
        // Each call waits here until the test settles it, so answers can arrive in any order. The
        // index is the order of the calls.
        requests.push({
          grant(deviceId) {
            const stream = new FakeStream(deviceId);
            resolve(stream);
            return stream;
          },
          refuse: (name) => reject(Object.assign(new Error('No.'), { name })),
        });
      }),
    // The microphone must be dropped before unnamed cameras are numbered; otherwise `front` would
    // become "Camera 2".
    enumerateDevices: async () => [
      { kind: 'audioinput', deviceId: 'mic', label: '' },
      { kind: 'videoinput', deviceId: 'front', label: '' },
      { kind: 'videoinput', deviceId: 'rear', label: 'Rear' },
    ],
  };
  camera = createCamera(
    media as unknown as MediaDevices,
    (stream) => {
      shown = stream;
    },
    (change) => {
      state = { ...state, ...change };
    },
  );
});

it('stops a stream that arrives after the scanner was closed', async () => {
  // `start` reaches `getUserMedia` before its first await, so `requests[0]` exists as soon as it
  // returns.
  const opening = camera.start();
  camera.stop();
  const late = requests[0]?.grant('rear');
  await opening;
  expect(late?.live).toBe(false);
  expect(shown).toBeNull();
  expect(state.ready).toBe(false);
});

it('shows only the camera requested last', async () => {
  const first = camera.start('front');
  const second = camera.start('rear');
  // The second request is granted first, so the older stream arrives while the newer one is
  // already playing and has to be released without touching it.
  const rear = requests[1]?.grant('rear');
  await second;
  const front = requests[0]?.grant('front');
  await first;
  expect([front?.live, rear?.live, shown === rear]).toEqual([false, true, true]);
  expect(state).toMatchObject({ ready: true, activeId: 'rear' });
  expect(state.devices.map(({ label }) => label)).toEqual(['Camera 1', 'Rear']);

  const again = camera.start();
  // Checked before the new request is answered: `start` releases the old stream first.
  expect(rear?.live).toBe(false);
  requests[2]?.refuse('NotReadableError');
  await again;
  expect(state).toMatchObject({
    ready: false,
    error: 'The camera is already in use by another program.',
  });
});

it('takes the picture away when the camera is unplugged', async () => {
  const opening = camera.start();
  const stream = requests[0]?.grant('rear');
  await opening;
  stream?.dispatchEvent(new Event('ended'));
  expect(shown).toBeNull();
  expect(state).toMatchObject({ ready: false, error: expect.stringMatching(/^No camera/) });
});

// Times are passed in, so the test needs no clock. A different code is refused until `release`,
// while the same code stays refused until 2500 even after it.
it('accepts one code at a time and delays repeats', () => {
  const gate = createScanGate();
  expect(gate.accept('111', 0)).toBe(true);
  expect(gate.accept('222', 10)).toBe(false);
  gate.release();
  expect(gate.accept('111', 2499)).toBe(false);
  expect(gate.accept('111', 2500)).toBe(true);
  gate.release();
  expect(gate.accept('222', 2501)).toBe(true);
});

it('scores sharpness and crops the centre of the frame', () => {
  const picture = (light: (pixel: number) => number) =>
    Uint8ClampedArray.from({ length: 64 * 64 * 4 }, (_, i) => light(Math.floor(i / 4)));
  expect(
    edgeVariance(
      picture(() => 120),
      64,
    ),
  ).toBe(0);
  // A chessboard: `i >> 6` is the row of a picture 64 wide, and adding it shifts every other row
  // by one pixel.
  expect(
    edgeVariance(
      picture((i) => ((i + (i >> 6)) % 2) * 255),
      64,
    ),
  ).toBeGreaterThan(1);
  expect(centreSquare(1280, 720, 0.7).side).toBeCloseTo(504);
  // 0.8 of the shorter side is 576, which leaves (1280 - 576) / 2 = 352 at the left and (720 -
  // 576) / 2 = 72 at the top.
  expect(centreSquare(1280, 720, 0.8)).toMatchObject({ x: 352, y: 72, side: 576 });
});
