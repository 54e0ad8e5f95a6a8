// A product's picture: its photo, or else a drawing of what its name says.
import { memo, useId, useMemo } from 'react';
import { mediaUrl } from '../../lib/platform';
import { useApp } from '../../state';
import { cx } from '../../ui';
import { Lights } from './paint';
import { recipeFor, seedOf, tinted } from './recipes';
import { Contact, Scene } from './Scene';

export interface ProductArtProps {
  name?: string;
  /** The stored photo's path. */
  imagePath?: string | null;
  /** For lists: the object alone, without the floor that it stands on. */
  compact?: boolean;
  /** The class that rounds the box, such as "rounded-field". */
  rounded?: string;
  /** The box's size and place: the picture has none of its own and fills it. */
  className?: string;
}

export const ProductArt = memo(function ProductArt({
  name = '',
  imagePath,
  compact = false,
  rounded,
  className,
}: ProductArtProps) {
  const photo = mediaUrl(imagePath);
  return (
    // Of 300 tiles some 30 are in view: the browser lays out and paints only those.
    <span className={cx('block overflow-hidden [content-visibility:auto]', rounded, className)}>
      {photo ? (
        <img
          src={photo}
          alt=""
          loading="lazy"
          decoding="async"
          draggable={false}
          className="size-full object-cover"
        />
      ) : (
        <Drawn name={name} compact={compact} />
      )}
    </span>
  );
});

function Drawn({ name, compact }: { name: string; compact: boolean }) {
  const id = useId();
  const businessType = useApp((app) => app.settings?.businessType) ?? 'retail';
  const seed = useMemo(() => seedOf(name), [name]);
  const recipe = useMemo(
    () => tinted(recipeFor(name, businessType), seed),
    [name, businessType, seed],
  );
  return (
    <svg
      viewBox="0 0 120 120"
      aria-hidden="true"
      className={cx(
        'size-full',
        compact ? 'bg-raised' : 'bg-linear-to-b from-raised to-bg dark:to-line',
      )}
    >
      <Lights id={id} />
      {!compact && <Contact vessel={recipe.vessel} />}
      <Scene id={id} recipe={recipe} seed={seed} />
    </svg>
  );
}
