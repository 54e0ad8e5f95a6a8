// The progress of an update's download.
import { clamp } from '@shared/numbers';
import { Meter } from '../../ui';

export function DownloadBar({ percent, className }: { percent: number; className?: string }) {
  const shown = clamp(Math.round(percent), 0, 100);
  return (
    <div
      role="progressbar"
      aria-label="Update download progress"
      aria-valuenow={shown}
      className={className}
    >
      <Meter fraction={shown / 100} label={`${shown}%`} />
    </div>
  );
}
