// Shows the camera in a video element of the screen, for as long as the screen wants it.
import { type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import { type CameraState, CLOSED, createCamera } from './camera';

export interface UsedCamera extends CameraState {
  /** For the element that shows the picture. */
  videoRef: RefObject<HTMLVideoElement | null>;
  start: (deviceId?: string | null) => Promise<void>;
  stop: () => void;
}

export function useCamera(enabled: boolean, preferredId: string | null = null): UsedCamera {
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
          // Refused when the element leaves the page at once; then nobody looks.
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
