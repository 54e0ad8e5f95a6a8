// Reads one barcode with the camera and hands it to whoever asked.
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Button, Icon, Modal, Select } from '../../ui';
import type { Reading } from './barcodes';
import { createScanGate } from './scan-gate';
import { type UsedCamera, useCamera } from './use-camera';

export interface BarcodeCameraModalProps {
  open: boolean;
  onClose: () => void;
  /** Whether the code was of use; then the scanner closes. The signal tells when it was left. */
  onScan: (code: string, signal: AbortSignal) => boolean | Promise<boolean>;
}

const START = 'Point the rear camera at a barcode.';

export function BarcodeCameraModal(props: BarcodeCameraModalProps) {
  const { open, onClose } = props;
  const camera = useCamera(open);
  const { code, message } = useBarcodes(props, camera);
  const { ready, error, devices, activeId, videoRef, start } = camera;

  return (
    <Modal
      open={open}
      onClose={onClose}
      title="Scan barcode"
      subtitle="Use your phone camera. No photo is uploaded."
      icon="camera"
    >
      <div className="flex flex-col gap-4">
        <div className="relative grid h-80 max-h-[45dvh] place-items-center overflow-hidden rounded-tile bg-ink/90 dark:bg-bg">
          <video ref={videoRef} muted playsInline className="absolute size-full object-cover" />
          {ready ? (
            <span className="relative h-2/5 w-3/5 rounded-card border-3 border-paper/85" />
          ) : (
            <Icon name={error ? 'warning' : 'camera'} size={40} className="text-paper/60" />
          )}
        </div>
        <div className="min-h-11" aria-live="polite">
          <p className={error ? 'font-semibold text-danger' : 'font-semibold text-ink'}>
            {error ?? (ready ? message : 'Opening camera…')}
          </p>
          {code && <p className="mt-0.5 font-mono text-muted">{code}</p>}
        </div>
        <div className="flex flex-wrap items-end gap-2.5">
          {devices.length > 1 && (
            <Select
              label="Camera"
              className="min-w-48 flex-1"
              options={devices.map(({ deviceId, label }) => ({ value: deviceId, label }))}
              value={activeId ?? ''}
              onChange={({ target }) => start(target.value)}
            />
          )}
          <Button icon="refresh" className="h-11!" onClick={() => start()}>
            Retry camera
          </Button>
          <Button className="ml-auto h-11!" onClick={onClose}>
            Close scanner
          </Button>
        </div>
      </div>
    </Modal>
  );
}

/** Reads while the camera is on; answers what to tell, and the last code that was taken up. */
function useBarcodes(props: BarcodeCameraModalProps, { videoRef, ready, activeId }: UsedCamera) {
  const { open } = props;
  const [message, setMessage] = useState(START);
  const [code, setCode] = useState('');
  const gate = useRef(createScanGate());
  const latest = useRef(props);
  useLayoutEffect(() => {
    latest.current = props;
  });

  useEffect(() => {
    if (!open) return;
    gate.current = createScanGate();
    setMessage(START);
    setCode('');
  }, [open]);

  // Another camera (`activeId`) needs another reading.
  useEffect(() => {
    const video = videoRef.current;
    if (!open || !ready || !video) return;
    const left = new AbortController();
    const { signal } = left;
    let reading: Reading | undefined;
    const say = (text: string) => !signal.aborted && setMessage(text);

    async function take(text: string) {
      const found = text.trim();
      const { current: taken } = gate;
      if (signal.aborted || !taken.admits(found, Date.now())) return;
      setCode(found);
      try {
        if (!(await latest.current.onScan(found, signal))) {
          say(`Barcode ${found} was not found. Add it in Stock, or scan another item.`);
        } else if (!signal.aborted) {
          left.abort();
          reading?.stop();
          latest.current.onClose();
        }
      } catch {
        say('The barcode could not be used. Please try again.');
      }
      taken.release();
    }

    import('./barcodes')
      .then(({ readFrom }) => readFrom(video, take))
      .then((started) => {
        reading = started;
        if (signal.aborted) started.stop();
      })
      .catch(() =>
        say('Barcode scanning could not start. Retry the camera or enter the code manually.'),
      );
    return () => {
      left.abort();
      reading?.stop();
    };
  }, [open, ready, activeId, videoRef]);

  return { message, code };
}
