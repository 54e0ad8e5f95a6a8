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
  // Holds the URL that failed rather than a flag, so a new picture is still tried.
  const [failed, setFailed] = useState<string | null>(null);
  return (
    <span
      // The name is always shown next to it, so screen readers would read it twice.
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
        // Drawn by CSS, so the initials don't become part of a button's visible label.
        <span data-initials={initials(name)} className="before:content-[attr(data-initials)]" />
      )}
    </span>
  );
}
