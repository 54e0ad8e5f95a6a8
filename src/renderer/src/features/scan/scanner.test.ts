/*
 * Drives a real scanner with stubbed API calls and a fake clock, and checks what it shows, adds
 * and warns about. `setUp` gives each test its own scanner, whose changes are merged into `view`
 * and whose additions are logged in `added`. Time moves only when `showFrames` advances it, so
 * cool-downs and label delays are measured in frames.
 */
import type { Product } from '@shared/routes/catalog';
import type { VisionMatch } from '@shared/routes/vision';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { api } from '../../lib/api';
import { useToasts } from '../../state/toasts';
import { createScanner, FIRST_VIEW } from './scanner';

const product = (name: string) => ({ id: name, name, imagePath: null }) as Product;

/** A match with these candidates; two of them are look-alikes. */
function matchOf(names: string[], confidence = 0.9): VisionMatch {
  // One name is a sure match. Two names give no product, and the default 0.9 is above the
  // threshold of 0.82, so the scanner asks the cashier to choose.
  const matched = names.length === 1;
  return {
    matched,
    product: matched ? product(names.join()) : null,
    confidence,
    ambiguous: names.length > 1,
    threshold: 0.82,
    candidates: names.map((name) => ({
      productId: name,
      productName: name,
      score: confidence,
      vectorId: name,
      sourceImage: null,
    })),
  };
}

function setUp() {
  // A copy, because `show` writes into it and `FIRST_VIEW` is shared by all tests.
  const view = { ...FIRST_VIEW };
  const added: string[] = [];
  const scanner = createScanner({
    show: (change) => Object.assign(view, change),
    // `push` returns the new length, so this is always true and the scanner takes the product as
    // added.
    add: ({ name }, via) => added.push(`${name} ${via}`) > 0,
  });
  const { signal } = new AbortController();
  /** One frame per word: a product's name, "a|b" for look-alikes, or "blur". */
  async function showFrames(frames: string, autoAdd = true) {
    for (const frame of frames.split(' ')) {
      // A sharp frame has two descriptors and so asks for two matches. The named one comes second
      // with 0.9 against 0.85, so it wins only if the scanner compares confidences.
      vi.spyOn(api.vision, 'match')
        .mockResolvedValueOnce(matchOf(['weaker'], 0.85))
        .mockResolvedValueOnce(matchOf(frame.split('|')));
      await scanner.onFrame(() => (frame === 'blur' ? null : [[1], [2]]), autoAdd, signal);
      // A blurred frame uses neither answer, and they must not be left queued for the next frame.
      vi.mocked(api.vision.match).mockRestore();
      vi.advanceTimersByTime(420);
    }
  }
  const listed = () => view.candidates.map(({ productName }) => productName);
  return { scanner, view, added, showFrames, listed };
}

beforeEach(() => {
  vi.useFakeTimers();
  useToasts.setState({ toasts: [] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

// Frames are 420 ms apart. With six figs the third confirms at 840 ms and starts a cool-down until
// 2340 ms; the sixth confirms at 2100 ms and is refused.
it.each([
  ['fig fig', []],
  ['fig fig fig', ['fig visual']],
  ['fig fig kiwi fig fig', []],
  ['fig fig blur fig fig', []],
  ['fig fig fig|kiwi fig fig', []],
  // The second confirmation falls within the cool-down of the first.
  ['fig fig fig fig fig fig', ['fig visual']],
])('adds a product only after three frames in a row: %s', async (frames, expected) => {
  const { added, showFrames } = setUp();
  await showFrames(frames);
  expect(added).toEqual(expected);
});

it('only suggests when automatic adding is off', async () => {
  const { view, added, showFrames } = setUp();
  await showFrames('fig fig fig fig', false);
  expect([view.status, added]).toEqual(['fig · Visual match confirmed', []]);
});

it("doesn't swap two look-alikes under the cashier's finger", async () => {
  const { showFrames, listed } = setUp();
  await showFrames('fig|kiwi kiwi|fig');
  expect(listed()).toEqual(['fig', 'kiwi']);
});

it('warns once about an unknown barcode, and takes its item for nothing else meanwhile', async () => {
  const { scanner, added, showFrames } = setUp();
  vi.spyOn(api.catalog, 'byBarcode').mockResolvedValue(null);
  // Both calls are waiting for the lookup before either warns, and trimming makes their codes
  // equal, so the second finds the warning already given.
  await Promise.all([scanner.onBarcode('123'), scanner.onBarcode(' 123 ')]);
  expect(useToasts.getState().toasts).toMatchObject([{ title: 'Barcode 123 is not on file.' }]);
  // These confirm at 840 and 2100 ms, within the 2500 ms that an unknown code blocks adding. The
  // next three start at 2520 ms.
  await showFrames('fig fig fig fig fig fig');
  expect(added).toEqual([]);
  await showFrames('fig fig fig');
  expect(added).toEqual(['fig visual']);
});

it("keeps a label's matches on screen long enough to choose one", async () => {
  const { scanner, view, added, showFrames, listed } = setUp();
  const matchText = vi.spyOn(api.vision, 'matchText');
  matchText.mockResolvedValue([product('green tea'), product('black tea')]);
  await scanner.readLabel(async () => 'TEA');
  // Two matches hold the screen for ten seconds, so these frames are dropped before they are
  // matched.
  await showFrames('fig fig fig');
  expect([listed(), added]).toEqual([['green tea', 'black tea'], []]);

  matchText.mockResolvedValue([]);
  await scanner.readLabel(async () => 'Net weight\n250 g');
  expect(view.status).toBe('Read “Net weight” but nothing matched');
  await scanner.readLabel(() => Promise.reject(new Error('No engine')));
  expect(view).toMatchObject({ status: 'Text reading failed on this frame', isReading: false });
});

it('adds nothing for a label that was still being read when the scanner closed', async () => {
  const { scanner, view, added } = setUp();
  vi.spyOn(api.vision, 'matchText').mockResolvedValue([product('tea')]);
  // Runs up to its first `await` at once, so the scanner notes the current opening before
  // `onClosed` changes it.
  const reading = scanner.readLabel(async () => 'TEA');
  scanner.onClosed();
  await reading;
  expect([added, view.isReading]).toEqual([[], false]);
});
