// The progress of an update's download.
import { Meter } from '../../ui';

export function DownloadBar({ percent, className }: { percent: number; className?: string }) {
  const shown = Math.min(100, Math.max(0, Math.round(percent)));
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
