// Opens, closes and switches the camera.

interface Camera {
  deviceId: string;
  label: string;
}

export interface CameraState {
  /** A stream is attached and playing. */
  ready: boolean;
  /** The message to show when the camera can't be used. Cleared by the next successful start. */
  error: string | null;
  devices: readonly Camera[];
  activeId: string | null;
}

export const CLOSED: CameraState = { ready: false, error: null, devices: [], activeId: null };

const NO_CAMERA = 'No camera was found. Plug one in, then reopen the scanner.';

const ERROR_MESSAGES: Record<string, string> = {
  NotAllowedError: 'Camera access was blocked. Allow it for Pelluvo and try again.',
  NotFoundError: NO_CAMERA,
  NotReadableError: 'The camera is already in use by another program.',
};

/** The browser gives no message when the camera that was asked for is gone. */
const UNPLUGGED = 'it is not connected.';

const errorMessage = ({ name, message }: Error): string =>
  ERROR_MESSAGES[name] ?? `The camera could not be opened: ${message || UNPLUGGED}`;

async function listCameras(media: MediaDevices): Promise<Camera[]> {
  const all = await media.enumerateDevices();
  return all
    .filter(({ kind }) => kind === 'videoinput')
    .map(({ deviceId, label }, i) => ({ deviceId, label: label || `Camera ${i + 1}` }));
}

function release(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

/**
 * `show` receives the stream to play, or null. Opening a camera can take seconds, during which the
 * screen may close or pick another camera, so only the newest request takes effect.
 */
export function createCamera(
  media: MediaDevices,
  show: (stream: MediaStream | null) => void,
  publish: (change: Partial<CameraState>) => void,
) {
  let request = 0;
  let current: MediaStream | null = null;

  function stop(): void {
    request++;
    if (current) release(current);
    current = null;
    show(null);
    publish({ ready: false });
  }

  /** The video would keep its last frame, which the scanner would ring up again and again. */
  function onUnplugged(): void {
    stop();
    publish({ error: NO_CAMERA });
  }

  /** Defaults to the rear camera. */
  async function start(deviceId?: string | null): Promise<void> {
    stop();
    const requestId = request;
    const which = deviceId ? { deviceId: { exact: deviceId } } : { facingMode: 'environment' };
    const size = { width: { ideal: 1280 }, height: { ideal: 720 } };
    try {
      const stream = await media.getUserMedia({ audio: false, video: { ...size, ...which } });
      if (requestId !== request) return release(stream);
      current = stream;
      show(stream);
      const [track] = stream.getVideoTracks();
      track?.addEventListener('ended', onUnplugged);
      const devices = await listCameras(media);
      if (requestId !== request) return;
      const used = track?.getSettings().deviceId;
      const activeId = used ?? deviceId ?? devices[0]?.deviceId ?? null;
      publish({ ready: true, error: null, devices, activeId });
    } catch (error) {
      if (requestId === request) publish({ ready: false, error: errorMessage(error as Error) });
    }
  }

  return { start, stop };
}
