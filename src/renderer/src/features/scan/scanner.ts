// What the product scanner makes of a barcode, a camera frame or a label, and when it adds a product.
import type { Product } from '@shared/routes/catalog';
import type { VisionCandidate, VisionDescriptor, VisionMatch } from '@shared/routes/vision';
import { api } from '../../lib/api';
import { toast, toastFailure } from '../../state';

/** How the product was recognised. */
type MatchMethod = 'barcode' | 'visual' | 'ocr';

/** What a scanner passes to its caller. */
export type ScanResult = [product: Product, via: MatchMethod];

export type Candidate = Omit<VisionCandidate, 'vectorId'>;

export interface ScannerView {
  lane: MatchMethod | 'idle';
  status: string;
  confidence: number;
  candidates: readonly Candidate[];
  isBlurred: boolean;
  isReading: boolean;
  lastAdded: Product | null;
}

export const FIRST_VIEW: ScannerView = {
  lane: 'idle',
  status: '',
  confidence: 0,
  candidates: [],
  isBlurred: false,
  isReading: false,
  lastAdded: null,
};

const FRAMES_TO_CONFIRM = 3;
const ADDED_COOLDOWN_MS = 1500;
const UNKNOWN_CODE_COOLDOWN_MS = 2500;
/** How long a label's result stays before frames replace it: time to read it, or to choose. */
const LABEL_STATUS_MS = 3000;
const LABEL_CHOICE_MS = 10_000;
const MAX_QUOTED_LENGTH = 40;

interface ScannerHost {
  show: (change: Partial<ScannerView>) => void;
  /** Returns false if the product was not taken, as when the scanner has been closed meanwhile. */
  add: (...result: ScanResult) => boolean;
}

export function createScanner({ show, add }: ScannerHost) {
  let cooldownEnd = 0;
  let isReading = false;
  /** Counts the dialog's openings, so that a slow label doesn't land on the next customer's ticket. */
  let opening = 0;
  let labelShownUntil = 0;
  let stable: { productId: string; frames: number } | null = null;
  let warned = { code: '', until: 0 };
  /** The best match of the frames that look like two products, for as long as they do. */
  let listedFirst: string | undefined;

  /** Every lane adds through here, so two of them can't ring up the same item. */
  function accept(product: Product, via: MatchMethod): void {
    if (Date.now() < cooldownEnd) return;
    cooldownEnd = Date.now() + ADDED_COOLDOWN_MS;
    if (!add(product, via)) return;
    labelShownUntil = 0;
    show({ lastAdded: product, candidates: [] });
    const detail = via === 'barcode' ? 'Matched by barcode' : 'Matched visually';
    toast.success(`Added ${product.name}`, detail);
  }

  async function onBarcode(text: string): Promise<void> {
    const code = text.trim();
    if (!code) return;
    // A code in view is decoded ten times a second, which would flood the screen with warnings.
    const isRepeat = () => code === warned.code && Date.now() < warned.until;
    if (!isRepeat()) show({ lane: 'barcode', status: `Barcode ${code}` });
    const product = await api.catalog.byBarcode(code);
    if (product) return accept(product, 'barcode');
    cooldownEnd = Date.now() + UNKNOWN_CODE_COOLDOWN_MS;
    show({ lane: 'barcode', status: `Barcode ${code} is not in the catalogue` });
    if (isRepeat()) return;
    warned = { code, until: cooldownEnd };
    toast.warn(
      `Barcode ${code} is not on file.`,
      'Add it to a product from the Stock screen to scan it next time.',
    );
  }

  /** Two look-alikes take the lead in turn; their rows must not swap under the cashier's finger. */
  function steadyOrder({ ambiguous, candidates }: VisionMatch): Candidate[] {
    const [first, second, ...rest] = candidates;
    if (ambiguous && first && second && second.productId === listedFirst) {
      return [second, first, ...rest];
    }
    listedFirst = ambiguous ? first?.productId : undefined;
    return candidates;
  }

  function onMatch(match: VisionMatch, autoAdd: boolean): void {
    const { product, confidence } = match;
    show({ isBlurred: false, confidence, candidates: steadyOrder(match) });
    if (product) {
      const frames = stable?.productId === product.id ? stable.frames + 1 : 1;
      const isConfirmed = frames >= FRAMES_TO_CONFIRM;
      const progress = isConfirmed ? 'Visual match confirmed' : 'Hold steady to confirm';
      show({ lane: 'visual', status: `${product.name} · ${progress}` });
      stable = isConfirmed && autoAdd ? null : { productId: product.id, frames };
      if (isConfirmed && autoAdd) accept(product, 'visual');
      return;
    }
    stable = null;
    // Before an empty counter all products score equally low, which is no reason to ask.
    if (match.ambiguous && confidence >= match.threshold) {
      show({ lane: 'visual', status: 'Two products look alike — pick the right one' });
    } else if (match.candidates.length === 0) {
      show({ status: 'No products taught yet — use Vision Studio to teach some' });
    } else {
      show({ lane: 'idle', status: 'Move a little closer, or fill more of the frame' });
    }
  }

  /** `describeFrame` returns one descriptor per crop, or null for a blurred frame. */
  async function onFrame(
    describeFrame: () => VisionDescriptor[] | null,
    autoAdd: boolean,
    signal: AbortSignal,
  ): Promise<void> {
    const isWanted = () => !signal.aborted && !isReading && Date.now() >= labelShownUntil;
    if (!isWanted()) return;
    try {
      const vectors = describeFrame();
      if (!vectors) {
        stable = null;
        show({ isBlurred: true, status: 'Hold steady — the picture is still blurry' });
        return;
      }
      const matches = await Promise.all(vectors.map((vector) => api.vision.match(vector)));
      const best = matches.reduce((a, b) => (b.confidence > a.confidence ? b : a));
      if (isWanted()) onMatch(best, autoAdd);
    } catch (error) {
      stable = null;
      console.error(error);
    }
  }

  /** Returns how long the result should stay on screen. */
  async function matchLabel(readText: () => Promise<string>): Promise<number> {
    const askedIn = opening;
    const text = await readText();
    const products = text ? await api.vision.matchText(text) : [];
    if (opening !== askedIn) return 0;
    if (products.length > 1) {
      const candidates = products.map(({ id, name, imagePath }) => ({
        productId: id,
        productName: name,
        score: 0,
        sourceImage: imagePath,
      }));
      show({ candidates, status: `Read the label — ${products.length} possible matches` });
      return LABEL_CHOICE_MS;
    }
    if (products[0]) {
      accept(products[0], 'ocr');
      return 0;
    }
    const firstLine = text.split('\n', 1).join().slice(0, MAX_QUOTED_LENGTH);
    show({
      status: text ? `Read “${firstLine}” but nothing matched` : 'No readable text on that label',
    });
    return LABEL_STATUS_MS;
  }

  async function readLabel(readText: () => Promise<string>): Promise<void> {
    if (isReading) return;
    isReading = true;
    stable = null;
    show({ isReading, lane: 'ocr', status: 'Reading the label…', confidence: 0 });
    let shownMs = LABEL_STATUS_MS;
    try {
      shownMs = await matchLabel(readText);
    } catch (error) {
      show({ status: 'Text reading failed on this frame' });
      toastFailure(error, 'Could not read the label.');
    }
    labelShownUntil = Date.now() + shownMs;
    isReading = false;
    show({ isReading });
  }

  async function pick(productId: string): Promise<void> {
    const product = await api.catalog.product(productId);
    if (product) accept(product, 'visual');
  }

  /** Starts the count of matching frames again. */
  function forgetFrames(): void {
    stable = null;
    labelShownUntil = 0;
  }

  /** Drops the result of a label that is still being read. */
  function onClosed(): void {
    opening++;
  }

  return { onBarcode, onFrame, readLabel, pick, forgetFrames, onClosed };
}
