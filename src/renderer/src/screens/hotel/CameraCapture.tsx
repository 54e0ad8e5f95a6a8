// Shows the webcam and takes pictures of a guest or an ID card, as many as are wanted.

import { plural } from '@shared/words';
import { motion } from 'motion/react';
import { useState } from 'react';
import { useCamera } from '../../features/scan';
import { toJpeg } from '../../lib/jpeg';
import { Button, Modal, Select, Spinner } from '../../ui';

interface CameraCaptureProps {
  open: boolean;
  title: string;
  onClose: () => void;
  /** Receives each picture as a JPEG data URL. The modal stays open. */
  onCapture: (data: string) => void;
}

export function CameraCapture({ open, title, onClose, onCapture }: CameraCaptureProps) {
  const { videoRef, ready, error, devices, activeId, start } = useCamera(open);
  // The camera is ready a moment before its first frame arrives.
  const [hasFrame, setHasFrame] = useState(false);
  const [count, setCount] = useState(0);

  function takePicture() {
    const video = videoRef.current;
    if (!video?.videoWidth) return;
    onCapture(toJpeg(video, video.videoWidth, video.videoHeight, 0.9));
    setCount(count + 1);
  }

  function close() {
    setCount(0);
    setHasFrame(false);
    onClose();
  }

  return (
    <Modal
      open={open}
      onClose={close}
      icon="camera"
      title={title}
      subtitle={
        count > 0 ? `${plural(count, 'picture')} taken` : 'Hold the card flat and fill the frame.'
      }
      footer={
        <>
          {devices.length > 1 && (
            <Select
              aria-label="Camera"
              className="mr-auto max-w-64"
              options={devices.map(({ deviceId, label }) => ({ value: deviceId, label }))}
              value={activeId ?? ''}
              onChange={({ target }) => start(target.value)}
            />
          )}
          <Button onClick={close}>{count > 0 ? 'Done' : 'Cancel'}</Button>
          <Button
            variant="primary"
            icon="camera"
            disabled={!ready || !hasFrame}
            onClick={takePicture}
          >
            Take picture
          </Button>
        </>
      }
    >
      <div className="relative grid aspect-video place-items-center overflow-hidden rounded-card border border-line bg-on-paper text-paper">
        <video
          ref={videoRef}
          onLoadStart={() => setHasFrame(false)}
          onLoadedData={() => setHasFrame(true)}
          muted
          playsInline
          className="absolute size-full object-contain"
        />
        {error ? (
          <p role="alert" className="relative max-w-sm px-6 text-center font-semibold">
            {error}
          </p>
        ) : (
          !ready && <Spinner size={28} className="relative" />
        )}
        {/* A flash, as the only sign of a new picture is otherwise a line of small text. */}
        {count > 0 && (
          <motion.span
            key={count}
            initial={{ opacity: 0.8 }}
            animate={{ opacity: 0 }}
            className="absolute inset-0 bg-paper"
          />
        )}
      </div>
    </Modal>
  );
}
