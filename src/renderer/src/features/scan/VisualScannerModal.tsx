// The desktop till's scanner: recognises a product by its barcode, its look or its label.
import { DEFAULT_THRESHOLD } from '@shared/vision';
import { pct } from '@shared/words';
import { useState } from 'react';
import { money } from '../../lib/format';
import { useApp } from '../../state';
import { Badge, Button, Checkbox, cx, Dot, type DotTone, Icon, Modal } from '../../ui';
import { saveSetting } from '../settings';
import { CameraChooser, CameraView, Thumbnail } from './CameraView';
import type { Candidate, ScannerView } from './scanner';
import { type ScannerModalProps, useScanner } from './use-scanner';
import './scanner.css';

/**
 * The scanning itself happens in `useScanner`; this component owns just the two switches and draws
 * what the hook returns. `camera` feeds the picture and the camera chooser, `view` feeds the
 * viewfinder, the list and the last item added, and a clicked candidate goes back to the hook
 * through `pick`.
 */
export function VisualScannerModal(props: ScannerModalProps) {
  const { open, onClose } = props;
  // Only a stored 0 turns this off: with no settings loaded the comparison is `undefined !== 0`,
  // so it starts on. The initialiser runs once per mount, so a later change of the setting
  // elsewhere doesn't move this checkbox.
  const [autoAdd, setAutoAdd] = useState(() => useApp.getState().settings?.visionAutoAdd !== 0);
  // Kept in this component and not saved, so it is off again after a remount.
  const [keepScanning, setKeepScanning] = useState(false);
  const { camera, view, readLabel, pick } = useScanner({ ...props, autoAdd, keepScanning });

  // The local state drives the checkbox and is what the scanner receives on the next render; the
  // saved copy is read at the next mount. It must be stored as 0 for off, because the initial
  // value above tests for exactly that.
  function switchAutoAdd(isOn: boolean) {
    setAutoAdd(isOn);
    saveSetting({ visionAutoAdd: isOn ? 1 : 0 });
  }

  // The label button needs a live camera, and shows itself as loading while `view.isReading` is
  // set. "Done" calls the same `onClose` as the dialog itself.
  return (
    <Modal
      open={open}
      onClose={onClose}
      size="lg"
      icon="camera"
      title="Camera product capture"
      subtitle="Barcode, visual match and label reading — all running on this machine."
      badge={
        <Badge tone={camera.ready ? 'brand' : 'warn'} icon={camera.ready ? 'check' : 'clock'}>
          {camera.ready ? 'Camera live' : 'Starting…'}
        </Badge>
      }
      footer={
        <div className="-my-1.5 flex w-full flex-wrap items-center gap-x-5 gap-y-1">
          <Checkbox checked={autoAdd} onChange={switchAutoAdd}>
            Add confident matches automatically
          </Checkbox>
          <Checkbox checked={keepScanning} onChange={setKeepScanning}>
            Keep scanning after each item
          </Checkbox>
          <div className="ml-auto flex gap-2.5">
            <Button loading={view.isReading} disabled={!camera.ready} onClick={readLabel}>
              Read the label instead
            </Button>
            <Button variant="primary" onClick={onClose}>
              Done
            </Button>
          </div>
        </div>
      }
    >
      <div className="grid gap-4 md:grid-cols-[minmax(0,1fr)_19rem] md:flat:grid-cols-[27rem_minmax(0,1fr)]">
        <CameraView camera={camera}>
          <Viewfinder view={view} isLive={camera.ready} />
        </CameraView>
        {/* Takes the picture's height, so that the dialog doesn't jump as matches come and go. */}
        <div className="flex flex-col gap-2.5 md:h-0 md:min-h-full">
          <CameraChooser camera={camera} remember />
          <h3 className="caption text-muted">
            {view.candidates.length > 0 ? 'Best matches' : 'Waiting for a match'}
          </h3>
          <Candidates candidates={view.candidates} onPick={pick} />
          {view.lastAdded && (
            <div className="mt-auto rounded-field bg-brand-soft px-3.5 py-2.5 text-brand-ink">
              <p className="caption">Added to ticket</p>
              <p className="flex justify-between gap-3 font-bold">
                <span className="truncate">{view.lastAdded.name}</span>
                {money(view.lastAdded.price)}
              </p>
            </div>
          )}
        </div>
      </div>
    </Modal>
  );
}

/**
 * One text colour recolours the whole frame, since the border, the corners and the scan line all
 * draw in `current`. A tone without an entry, such as `muted`, gets the pale fallback in
 * `Viewfinder`.
 */
const FRAME_COLOURS: Partial<Record<DotTone, string>> = {
  info: 'text-info',
  brand: 'text-brand',
  warn: 'text-warn',
};

/**
 * Each entry draws two sides of a square and rounds the corner between them. The strings are also
 * the React keys, so no two may be equal.
 */
const CORNERS = [
  'top-0 left-0 rounded-tl-card border-t-4 border-l-4',
  'top-0 right-0 rounded-tr-card border-t-4 border-r-4',
  'bottom-0 left-0 rounded-bl-card border-b-4 border-l-4',
  'right-0 bottom-0 rounded-br-card border-r-4 border-b-4',
];

function Viewfinder({ view, isLive }: { view: ScannerView; isLive: boolean }) {
  const { lane, status, confidence, isBlurred } = view;
  // `??` keeps a stored threshold of 0 and falls back only when the setting is missing.
  const threshold = useApp((app) => app.settings?.visionThreshold ?? DEFAULT_THRESHOLD);
  // The order decides: a barcode is `info` even in a blurred frame, and a good result outranks
  // blur. Frame and dot pass different tests. With a threshold of 0.8, a sharp frame in the visual
  // lane at confidence 0.6 has a muted frame but a `brand` dot.
  const tone = (isGood: boolean): DotTone =>
    lane === 'barcode' ? 'info' : isGood ? 'brand' : isBlurred ? 'warn' : 'muted';
  // The very wide ring shades the picture around the square, to point out where to hold the
  // product. The scan line shows only while the camera is live and the picture is sharp.
  // `role="status"` lets screen readers announce each new text, and a confidence of 0 shows no
  // percentage.
  return (
    <>
      <div
        className={cx(
          'relative aspect-square w-[62%] rounded-card border border-current/50 ring-[30rem] ring-on-paper/25 transition-colors',
          FRAME_COLOURS[tone(confidence >= threshold)] ?? 'text-paper/70',
        )}
      >
        {CORNERS.map((corner) => (
          <span key={corner} className={cx('absolute -m-0.5 size-10 border-current', corner)} />
        ))}
        {isLive && !isBlurred && (
          <span className="scan-line absolute inset-x-4 inset-y-0 border-t-2 border-current" />
        )}
      </div>
      <div className="absolute inset-x-2.5 bottom-2.5 flex min-h-10 items-center gap-2.5 rounded-field bg-surface px-3.5 py-1.5 text-sm font-semibold">
        <Dot tone={tone(lane === 'visual')} />
        <span role="status" className="line-clamp-2 flex-1">
          {status}
        </span>
        {confidence > 0 && <span className="text-muted">{pct(confidence)}</span>}
      </div>
    </>
  );
}

/**
 * Shows the candidates in the order given, without sorting them, and reports a click by product id
 * alone. Ids must be unique in the list, as they are the keys.
 */
function Candidates(props: { candidates: readonly Candidate[]; onPick: (id: string) => void }) {
  if (props.candidates.length === 0) {
    return (
      <p className="rounded-field border border-dashed border-line p-4 text-sm leading-relaxed text-muted">
        Barcodes work immediately. For items without one, teach the camera a few photos in{' '}
        <strong className="text-ink">Vision Studio</strong> first.
      </p>
    );
  }
  // `min-h-0` lets the list shrink and scroll inside a column that is only as tall as the picture,
  // while `shrink-0` keeps the rows at full height. A candidate with score 0 is still offered, but
  // without a percentage.
  return (
    <div className="-m-1 flex max-h-77 min-h-0 flex-col gap-1.5 overflow-y-auto p-1">
      {props.candidates.map(({ productId, productName, score, sourceImage }) => (
        <button
          key={productId}
          type="button"
          onClick={() => props.onPick(productId)}
          className="control press flex shrink-0 items-center gap-3 rounded-field border border-line bg-raised p-1.5 pr-3 text-left hover:border-brand/50"
        >
          <Thumbnail path={sourceImage} icon="box" className="size-10 rounded-lg" />
          <span className="min-w-0 flex-1">
            <span className="line-clamp-2 text-sm leading-tight font-semibold">{productName}</span>
            {score > 0 && <span className="block text-xs text-muted">{pct(score)} match</span>}
          </span>
          <Icon name="plus" size={18} className="text-brand-ink" />
        </button>
      ))}
    </div>
  );
}
