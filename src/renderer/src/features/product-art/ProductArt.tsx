// A product's picture: its photo, or a drawing chosen from its name.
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
  /** For list rows: a flat background and no shadow. */
  compact?: boolean;
  /** The border-radius class, such as "rounded-field". */
  rounded?: string;
  /** Sets the size and position. The picture has no intrinsic size and fills its box. */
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
    // `content-visibility` skips layout and paint of off-screen tiles, about 270 of a page of 300.
    <span
      data-art
      className={cx(
        'block overflow-hidden bg-raised [content-visibility:auto]',
        rounded,
        className,
      )}
    >
      {photo ? (
        <img
          key={photo}
          src={photo}
          alt=""
          loading="lazy"
          decoding="async"
          draggable={false}
          className="size-full object-cover"
          // A missing file leaves the box empty, instead of showing the browser's broken-image icon.
          onError={({ currentTarget }) => {
            currentTarget.hidden = true;
          }}
        />
      ) : (
        <Illustration name={name} compact={compact} />
      )}
    </span>
  );
});

function Illustration({ name, compact }: { name: string; compact: boolean }) {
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
      className={cx('size-full', !compact && 'bg-linear-to-b from-raised to-bg dark:to-line')}
    >
      <Lights id={id} />
      {!compact && <Contact vessel={recipe.vessel} />}
      <Scene id={id} recipe={recipe} seed={seed} />
    </svg>
  );
}
