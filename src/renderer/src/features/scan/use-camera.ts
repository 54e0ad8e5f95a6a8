// Plays the camera in a video element while enabled.
import { type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import { type CameraState, CLOSED, createCamera } from './camera';

export interface CameraControls extends CameraState {
  /** Attach to the video element. */
  videoRef: RefObject<HTMLVideoElement | null>;
  start: (deviceId?: string | null) => Promise<void>;
  stop: () => void;
}

export function useCamera(enabled: boolean, preferredId: string | null = null): CameraControls {
  const videoRef = useRef<HTMLVideoElement>(null);
  const [state, setState] = useState<CameraState>(CLOSED);
  const camera = useMemo(
    () =>
      createCamera(
        navigator.mediaDevices,
        (stream) => {
          const video = videoRef.current;
          if (!video) return;
          video.srcObject = stream;
          // play() rejects if the element is removed straight away, which is harmless.
          if (stream) video.play().catch(() => {});
        },
        (change) => setState((now) => ({ ...now, ...change })),
      ),
    [],
  );

  useEffect(() => {
    if (!enabled) return;
    void camera.start(preferredId);
    return camera.stop;
  }, [camera, enabled, preferredId]);

  return { ...state, videoRef, start: camera.start, stop: camera.stop };
}
