// A dialog that reads one barcode with the camera and passes it to the caller.
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Button, Icon, Modal } from '../../ui';
import type { BarcodeReader } from './barcodes';
import { CameraChooser } from './CameraView';
import { createScanGate } from './scan-gate';
import { type CameraControls, useCamera } from './use-camera';

interface BarcodeCameraModalProps {
  open: boolean;
  /**
   * Called by the user's closing and also by an accepted scan, so it must work without a click.
   */
  onClose: () => void;
  /** Return true to accept the code and close the dialog. The signal aborts when it closes. */
  onScan: (code: string, signal: AbortSignal) => boolean | Promise<boolean>;
}

/**
 * Shared by the first render and the reset on opening, so a reopened dialog starts with the same
 * words.
 */
const START_MESSAGE = 'Point the rear camera at a barcode.';

export function BarcodeCameraModal(props: BarcodeCameraModalProps) {
  const { open, onClose } = props;
  const camera = useCamera(open);
  // The hook reads from the same video element that is rendered below. That element is rendered
  // whether or not the camera is ready, because the reader needs it as soon as ready turns true.
  const { code, message } = useBarcodes(props, camera);
  const { ready, error, videoRef, start } = camera;

  return (
    <Modal
      open={open}
      onClose={onClose}
      title="Scan barcode"
      subtitle="Use your phone camera. No photo is uploaded."
      icon="camera"
    >
      <div className="flex flex-col gap-4">
        <div className="relative grid h-80 max-h-[45dvh] place-items-center overflow-hidden rounded-tile bg-on-paper">
          <video ref={videoRef} muted playsInline className="absolute size-full object-cover" />
          {ready ? (
            <span className="relative h-2/5 w-3/5 rounded-card border-3 border-paper/85 ring-[30rem] ring-on-paper/25" />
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
          <CameraChooser camera={camera} className="min-w-48 flex-1" />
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

/** Reads barcodes while the camera is on. Returns the status message and the last code. */
function useBarcodes(
  props: BarcodeCameraModalProps,
  { videoRef, ready, activeId }: CameraControls,
) {
  const { open } = props;
  const [message, setMessage] = useState(START_MESSAGE);
  const [code, setCode] = useState('');
  const gate = useRef(createScanGate());
  // Keeps the current callbacks out of the reader effect's dependencies. If they were listed
  // there, a host passing inline functions would restart the reader on every render.
  const latest = useRef(props);
  // Without a dependency list this runs after each commit, so a scan that arrives later calls the
  // newest onScan and onClose.
  useLayoutEffect(() => {
    latest.current = props;
  });

  useEffect(() => {
    if (!open) return;
    // Each opening gets a fresh gate, so whatever the previous session's gate holds doesn't carry
    // over.
    gate.current = createScanGate();
    setMessage(START_MESSAGE);
    setCode('');
  }, [open]);

  // Switching cameras (`activeId`) restarts the reader.
  useEffect(() => {
    const video = videoRef.current;
    if (!open || !ready || !video) return;
    // One controller serves one run of the reader. Its signal goes to onScan and also silences
    // messages that arrive after closing or a camera switch.
    const abort = new AbortController();
    const { signal } = abort;
    let reader: BarcodeReader | undefined;
    const showMessage = (text: string) => !signal.aborted && setMessage(text);

    // A code is trimmed, passed through the gate, shown, and then offered to the host. False
    // leaves the dialog open with a "not found" message, true closes it, and an error gives a
    // general message and lets scanning go on.
    async function handleCode(text: string) {
      const scanned = text.trim();
      // Held in a local because reopening the dialog during the await replaces gate.current, and
      // the release below must reach the gate that accepted the code.
      const currentGate = gate.current;
      if (signal.aborted || !currentGate.accept(scanned, Date.now())) return;
      setCode(scanned);
      try {
        if (!(await latest.current.onScan(scanned, signal))) {
          showMessage(`Barcode ${scanned} was not found. Add it in Stock, or scan another item.`);
        } else if (!signal.aborted) {
          // Aborting comes first, so that codes still arriving are ignored while the dialog
          // closes. The effect's cleanup then aborts and stops again: a second abort does nothing,
          // and the reader's stop has to bear a second call.
          abort.abort();
          reader?.stop();
          latest.current.onClose();
        }
      } catch {
        showMessage('The barcode could not be used. Please try again.');
      }
      // Reached after a match, a miss and an error alike, since the catch block doesn't return.
      currentGate.release();
    }

    import('./barcodes')
      .then(({ startReader }) => startReader(video, handleCode))
      .then((started) => {
        reader = started;
        // If the dialog closed while the reader was starting, the cleanup found no reader to stop,
        // so it is stopped here.
        if (signal.aborted) started.stop();
      })
      .catch(() =>
        showMessage(
          'Barcode scanning could not start. Retry the camera or enter the code manually.',
        ),
      );
    // Runs on closing, on a camera switch and on unmounting. The reader may still be undefined if
    // its module hasn't loaded.
    return () => {
      abort.abort();
      reader?.stop();
    };
  }, [open, ready, activeId, videoRef]);

  return { message, code };
}
