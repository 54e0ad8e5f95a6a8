// A large button that opens a file dialog.
import { cx, Icon, type IconName, Spinner } from '../../ui';

interface PickCardProps {
  icon: IconName;
  title: string;
  detail: string;
  /** The main choice. */
  primary?: boolean;
  busy: boolean;
  onClick: () => void;
}

export function PickCard({ icon, title, detail, primary, busy, onClick }: PickCardProps) {
  return (
    <button
      type="button"
      disabled={busy}
      aria-busy={busy}
      onClick={onClick}
      className={cx(
        'control press flex flex-col items-center rounded-tile border-2 border-dashed bg-surface px-6 py-10 text-center enabled:hover:-translate-y-0.5 enabled:hover:border-brand',
        primary ? 'border-brand/50' : 'border-line',
      )}
    >
      <span
        className={cx(
          'grid size-14 place-items-center rounded-full',
          primary ? 'bg-brand text-on-brand' : 'bg-brand-soft text-brand-ink',
        )}
      >
        {busy ? <Spinner size={24} /> : <Icon name={icon} size={24} />}
      </span>
      <span className="mt-4 text-base font-bold text-ink">{title}</span>
      <span className="mt-1 max-w-sm text-sm text-balance text-muted">{detail}</span>
    </button>
  );
}
