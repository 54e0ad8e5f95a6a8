// A person's picture, or their initials.
import { useState } from 'react';
import { initials } from '../lib/format';
import { cx } from './cx';
import { useUiHost } from './host';

export interface AvatarProps {
  name: string;
  /** A stored picture's path. */
  src?: string | null;
  size?: number;
  /** Draws a halo around it. */
  ring?: boolean;
  className?: string;
}

export function Avatar({ name, src, size = 40, ring, className }: AvatarProps) {
  const url = useUiHost().mediaUrl(src);
  // The address that failed, not a mere yes: another picture is tried again.
  const [failed, setFailed] = useState<string | null>(null);
  return (
    <span
      // The person's name stands beside it, and would be read out twice.
      aria-hidden="true"
      style={{ width: size, height: size, fontSize: size * 0.36 }}
      className={cx(
        'inline-grid shrink-0 place-items-center overflow-hidden rounded-full bg-brand-soft font-bold text-brand-ink select-none',
        ring && 'ring-2 ring-brand ring-offset-2 ring-offset-surface',
        className,
      )}
    >
      {url && url !== failed ? (
        <img
          src={url}
          alt=""
          draggable={false}
          onError={() => setFailed(url)}
          className="size-full object-cover"
        />
      ) : (
        initials(name)
      )}
    </span>
  );
}
