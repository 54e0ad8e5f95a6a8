// The studio's camera: captures samples of the selected product and tests a match.
import type { Product } from '@shared/routes/catalog';
import type { VisionMatch } from '@shared/routes/vision';
import { MIN_SAMPLES_HINT } from '@shared/vision';
import { pct, plural } from '@shared/words';
import { useEffect, useState } from 'react';
import {
  CameraChooser,
  type CameraControls,
  CameraView,
  embed,
  SHARPNESS_FLOOR,
  sharpness,
  useCamera,
} from '../../features/scan';
import { api } from '../../lib/api';
import { toast, useAction, useApp } from '../../state';
import { Badge, Button, cx, SettingsCard } from '../../ui';
import { teachFromCamera } from './teach';

const FOCUS_INTERVAL_MS = 300;
/** The sharpness that fills the focus bar, and the share of it that counts as in focus. */
const FULL_FOCUS = 0.006;
const IN_FOCUS_SHARE = 0.4;
const TEST_RESULT_MS = 4000;

interface CaptureCardProps {
  isCameraOn: boolean;
  product: Product | null;
  sampleCount: number;
  threshold: number;
  onTaught: () => Promise<void>;
}

export function CaptureCard(props: CaptureCardProps) {
  const { isCameraOn, product, sampleCount, threshold, onTaught } = props;
  const cameraId = useApp((app) => app.settings?.cameraDeviceId);
  const camera = useCamera(isCameraOn, cameraId);

  const capture = useAction(
    async () => {
      const video = camera.videoRef.current;
      if (!product || !video) return;
      if (sharpness(video) < SHARPNESS_FLOOR) {
        toast.warn(
          'That frame is too blurry to learn from.',
          'Hold the item still and let the camera focus.',
        );
        return;
      }
      await teachFromCamera(product, video);
      await onTaught();
      toast.success(
        `Sample added for ${product.name}.`,
        'Turn the item and capture again from another angle.',
      );
    },
    { failure: 'Could not learn that frame.' },
  );

  const [result, setResult] = useState<VisionMatch | null>(null);
  const testMatch = useAction(
    async () => {
      const video = camera.videoRef.current;
      if (video) setResult(await api.vision.match(await embed(video)));
    },
    { failure: 'Test failed.' },
  );
  useEffect(() => {
    if (!result) return;
    const timer = setTimeout(() => setResult(null), TEST_RESULT_MS);
    return () => clearTimeout(timer);
  }, [result]);

  return (
    <SettingsCard
      title="Capture"
      aside={
        <Badge tone={product ? 'brand' : 'muted'} title={product?.name}>
          <span className="max-w-28 truncate xl:max-w-52">
            {product?.name ?? 'Pick a product first'}
          </span>
        </Badge>
      }
    >
      <CameraView camera={camera} isOff={!isCameraOn}>
        <span className="relative aspect-square w-[70%] rounded-card border-2 border-dashed border-paper/80 ring-[30rem] ring-on-paper/25" />
        {camera.ready && <FocusMeter videoRef={camera.videoRef} />}
        {result && (
          <div
            role="status"
            className={cx(
              'absolute inset-x-2.5 bottom-2.5 rounded-field border bg-surface px-3.5 py-2',
              result.matched ? 'border-brand text-brand-ink' : 'border-warn text-warn',
            )}
          >
            <p className="truncate font-bold">{result.candidates[0]?.productName ?? 'No match'}</p>
            <p className="text-xs">
              {pct(Math.max(0, result.confidence))} · threshold {pct(threshold)}
            </p>
          </div>
        )}
      </CameraView>
      <div className="grid grid-cols-2 gap-2.5">
        <Button icon="scan" disabled={!camera.ready} onClick={() => testMatch.run()}>
          Test a match
        </Button>
        <Button
          variant="primary"
          icon="plus"
          disabled={!camera.ready || !product}
          loading={capture.busy}
          onClick={() => capture.run()}
        >
          Capture sample
        </Button>
      </div>
      {product && <SampleProgress count={sampleCount} />}
      {isCameraOn && <CameraChooser camera={camera} remember />}
    </SettingsCard>
  );
}

function FocusMeter({ videoRef }: Pick<CameraControls, 'videoRef'>) {
  const [share, setShare] = useState(0);
  useEffect(() => {
    const measure = () => {
      if (videoRef.current) setShare(Math.min(1, sharpness(videoRef.current) / FULL_FOCUS));
    };
    measure();
    const timer = setInterval(measure, FOCUS_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [videoRef]);
  const isSharp = share > IN_FOCUS_SHARE;
  return (
    <div className="absolute inset-x-2.5 top-2.5 flex items-center gap-2.5 rounded-full bg-surface px-3 py-1">
      <span className="h-1.5 flex-1 overflow-hidden rounded-full bg-ink/10">
        <span
          style={{ width: pct(share) }}
          className={cx('block h-full transition-[width]', isSharp ? 'bg-brand' : 'bg-warn')}
        />
      </span>
      <span
        className={cx(
          'w-13 text-right text-xs font-semibold',
          isSharp ? 'text-brand-ink' : 'text-warn',
        )}
      >
        {isSharp ? 'In focus' : 'Blurry'}
      </span>
    </div>
  );
}

function SampleProgress({ count }: { count: number }) {
  return (
    <div className="flex flex-col gap-2">
      <p className="flex justify-between text-sm">
        <strong>{plural(count, 'sample')}</strong>
        <span className="text-muted">{MIN_SAMPLES_HINT}+ recommended</span>
      </p>
      <div className="flex gap-1.5">
        {[...Array(MIN_SAMPLES_HINT).keys()].map((segment) => (
          <span
            key={segment}
            className={cx('h-1.5 flex-1 rounded-full', segment < count ? 'bg-brand' : 'bg-ink/10')}
          />
        ))}
      </div>
      <p className="text-xs leading-snug text-muted">
        Capture the front, the back and one angled view. Different lighting helps more than more
        photos of the same pose.
      </p>
    </div>
  );
}
