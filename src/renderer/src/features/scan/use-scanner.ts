// Runs the product scanner's three lanes on the live camera while its dialog is open.
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { toast, toastFailure, useApp } from '../../state';
import { takesKeys } from '../../ui';
import { describeVariants } from './describe';
import { indexPendingCataloguePhotos } from './photo-index';
import { copyFrame, SHARPNESS_FLOOR, sharpness } from './pictures';
import { createScanner, FIRST_VIEW, type ScannerView, type ScanResult } from './scanner';
import { useCamera } from './use-camera';

const FIRST_MATCH_DELAY_MS = 700;
const MATCH_INTERVAL_MS = 420;
const CLOSE_DELAY_MS = 550;

export interface ScannerModalProps {
  open: boolean;
  onClose: () => void;
  onPick: (...result: ScanResult) => void;
}

interface Options extends ScannerModalProps {
  autoAdd: boolean;
  keepScanning: boolean;
}

/** Returns true once the product photos have samples, or failed to get them. */
function usePreparedPhotos(open: boolean): boolean {
  const [isReady, setIsReady] = useState(false);
  useEffect(() => {
    if (!open) return;
    let isClosed = false;
    const finish = (warning?: [title: string, detail: string]) => {
      if (isClosed) return;
      if (warning) toast.warn(...warning);
      setIsReady(true);
    };
    indexPendingCataloguePhotos(() => isClosed).then(
      (failed) =>
        failed > 0
          ? finish([
              'Some product photos could not be prepared.',
              'Check their images in Inventory.',
            ])
          : finish(),
      () =>
        finish([
          'Inventory photos could not be prepared.',
          'Close and reopen the scanner to retry.',
        ]),
    );
    return () => {
      isClosed = true;
      setIsReady(false);
    };
  }, [open]);
  return isReady;
}

export function useScanner(options: Options) {
  const { open, autoAdd } = options;
  const cameraId = useApp((app) => app.settings?.cameraDeviceId);
  const camera = useCamera(open, cameraId);
  const { ready, videoRef } = camera;
  const arePhotosReady = usePreparedPhotos(open);

  const latest = useRef(options);
  useLayoutEffect(() => {
    latest.current = options;
  });
  const closeTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [view, setView] = useState<ScannerView>(FIRST_VIEW);
  const [scanner] = useState(() =>
    createScanner({
      show: (change) => setView((now) => ({ ...now, ...change })),
      add(product, via) {
        const { open, onPick, keepScanning } = latest.current;
        // On a busy computer closing can outlast the cool-down, with the item still in view.
        if (!open || closeTimer.current) return false;
        // Not while another dialog is on top, such as the options of the product just added.
        if (!takesKeys(videoRef.current)) return false;
        onPick(product, via);
        // The register refuses it and says why.
        if (product.unavailable) return false;
        if (!keepScanning) {
          closeTimer.current = setTimeout(() => latest.current.onClose(), CLOSE_DELAY_MS);
        }
        return true;
      },
    }),
  );

  useEffect(() => {
    if (!open) return;
    const status = 'Preparing your inventory photos for recognition…';
    setView((now) => ({ ...now, status, lane: 'idle', isBlurred: false }));
    return () => {
      clearTimeout(closeTimer.current);
      closeTimer.current = undefined;
      scanner.onClosed();
    };
  }, [open, scanner]);

  useEffect(() => {
    const video = videoRef.current;
    if (!open || !ready || !video) return;
    let isLeft = false;
    const onCode = (text: string) => {
      if (!isLeft) scanner.onBarcode(text).catch(toastFailure);
    };
    const reader = import('./barcodes')
      .then(({ startReader }) => startReader(video, onCode))
      // The other two lanes work without it.
      .catch(console.error);
    return () => {
      isLeft = true;
      void reader.then((started) => started?.stop());
    };
  }, [open, ready, scanner, videoRef]);

  useEffect(() => {
    const video = videoRef.current;
    if (!open || !ready || !arePhotosReady || !video) return;
    const abort = new AbortController();
    const describeFrame = () =>
      sharpness(video) < SHARPNESS_FLOOR ? null : describeVariants(video);
    async function tick() {
      await scanner.onFrame(describeFrame, autoAdd, abort.signal);
      if (!abort.signal.aborted) timer = setTimeout(tick, MATCH_INTERVAL_MS);
    }
    let timer = setTimeout(tick, FIRST_MATCH_DELAY_MS);
    return () => {
      abort.abort();
      clearTimeout(timer);
      scanner.forgetFrames();
    };
  }, [open, ready, arePhotosReady, autoAdd, scanner, videoRef]);

  function readLabel() {
    const video = videoRef.current;
    if (!video) return;
    // Copied first, so that the label needn't be held still while the engine loads.
    const frame = copyFrame(video);
    void scanner.readLabel(async () => (await import('./label-reader')).readText(frame));
  }

  const pick = (productId: string) => scanner.pick(productId).catch(toastFailure);
  return { camera, view, readLabel, pick };
}
