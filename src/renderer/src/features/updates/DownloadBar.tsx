// The progress of an update's download.
import { cx } from '../../ui';

export function DownloadBar({ percent, className }: { percent: number; className?: string }) {
  const shown = Math.min(100, Math.max(0, Math.round(percent)));
  return (
    <div
      role="progressbar"
      aria-label="Update download progress"
      aria-valuenow={shown}
      className={cx('flex items-center gap-3', className)}
    >
      <div className="h-2 flex-1 overflow-hidden rounded-full bg-brand/20">
        <div
          className="h-full rounded-full bg-brand transition-[width] duration-500"
          style={{ width: `${shown}%` }}
        />
      </div>
      <span className="w-10 text-right text-sm font-semibold tabular-nums">{shown}%</span>
    </div>
  );
}
