// The camera behind the screens that look: opening it, closing it, and changing to another.

export interface Camera {
  deviceId: string;
  label: string;
}

export interface CameraState {
  /** A stream is attached and playing. */
  ready: boolean;
  /** Why the camera can't be used, for the person in front of it. Stays until it can. */
  error: string | null;
  devices: readonly Camera[];
  activeId: string | null;
}

export const CLOSED: CameraState = { ready: false, error: null, devices: [], activeId: null };

const SENTENCES: Record<string, string> = {
  NotAllowedError: 'Camera access was blocked. Allow it for Pelluvo and try again.',
  NotFoundError: 'No camera was found. Plug one in, then reopen the scanner.',
  NotReadableError: 'The camera is already in use by another program.',
};

const sentence = ({ name, message }: Error): string =>
  SENTENCES[name] ?? `The camera could not be opened: ${message}`;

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
 * `show` gets the stream to play, and null when there is none. Opening takes up to seconds, and
 * meanwhile the screen may be closed or ask for another camera: only the newest request counts.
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

  /** Without a device, the camera that faces away from the user. */
  async function start(deviceId?: string | null): Promise<void> {
    stop();
    const mine = request;
    const which = deviceId ? { deviceId: { exact: deviceId } } : { facingMode: 'environment' };
    const size = { width: { ideal: 1280 }, height: { ideal: 720 } };
    try {
      const stream = await media.getUserMedia({ audio: false, video: { ...size, ...which } });
      if (mine !== request) return release(stream);
      current = stream;
      show(stream);
      const devices = await listCameras(media);
      if (mine !== request) return;
      const used = stream.getVideoTracks()[0]?.getSettings().deviceId;
      const activeId = used ?? deviceId ?? devices[0]?.deviceId ?? null;
      publish({ ready: true, error: null, devices, activeId });
    } catch (error) {
      if (mine === request) publish({ ready: false, error: sentence(error as Error) });
    }
  }

  return { start, stop };
}
