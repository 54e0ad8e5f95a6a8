// The live camera picture with its error message, the choice of camera, and a sample's thumbnail.
import { type ReactNode, useState } from 'react';
import { mediaUrl } from '../../lib/platform';
import { Button, cx, Icon, type IconName, Select } from '../../ui';
import { saveSetting } from '../settings';
import type { CameraControls } from './use-camera';

interface CameraViewProps {
  camera: CameraControls;
  /** A switched-off camera keeps its last error, which is then not shown. */
  isOff?: boolean;
  /** Drawn over the picture. */
  children: ReactNode;
}

export function CameraView({ camera, isOff = false, children }: CameraViewProps) {
  const message = isOff ? 'Camera is off' : camera.error;
  return (
    <div className="relative grid aspect-4/3 w-full place-items-center overflow-hidden rounded-tile border border-line bg-on-paper">
      <video ref={camera.videoRef} muted playsInline className="absolute size-full object-cover" />
      {message ? (
        <div className="absolute inset-0 flex flex-col items-center justify-center gap-3 bg-on-paper px-8 text-center text-paper">
          <Icon name="camera" size={36} className="opacity-60" />
          <p role="status" className="font-semibold text-balance">
            {message}
          </p>
          {!isOff && (
            <Button icon="refresh" onClick={() => camera.start(camera.activeId)}>
              Try again
            </Button>
          )}
        </div>
      ) : (
        children
      )}
    </div>
  );
}

interface CameraChooserProps {
  camera: CameraControls;
  /** Saves the choice as the camera for scanning products. */
  remember?: boolean;
  className?: string;
}

/** Shown only when there is a choice. */
export function CameraChooser({ camera, remember = false, className }: CameraChooserProps) {
  if (camera.devices.length < 2) return null;
  return (
    <Select
      label="Camera"
      className={className}
      options={camera.devices.map(({ deviceId, label }) => ({ value: deviceId, label }))}
      value={camera.activeId ?? ''}
      onChange={({ target }) => {
        if (remember) saveSetting({ cameraDeviceId: target.value });
        void camera.start(target.value);
      }}
    />
  );
}

interface ThumbnailProps {
  path: string | null;
  /** Shown without a picture, or when its file is gone, as after a product's photo was replaced. */
  icon: IconName;
  className: string;
}

export function Thumbnail({ path, icon, className }: ThumbnailProps) {
  const url = mediaUrl(path);
  const [missingUrl, setMissingUrl] = useState<string | null>(null);
  return (
    <span
      className={cx(
        'relative grid shrink-0 place-items-center overflow-hidden bg-ink/5 text-muted',
        className,
      )}
    >
      {url && url !== missingUrl ? (
        <img
          src={url}
          alt=""
          loading="lazy"
          draggable={false}
          onError={() => setMissingUrl(url)}
          className="absolute size-full object-cover"
        />
      ) : (
        <Icon name={icon} size={22} />
      )}
    </span>
  );
}
