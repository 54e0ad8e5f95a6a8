// The faint leaf watermark on the register's category cards.
import { cx } from '../../ui';

export interface CategoryMotifProps {
  /** "dark" for a card in the brand colour. */
  tone?: 'light' | 'dark';
}

// Placed in the card's bottom corner, clear of the category name.
// A single path, so that the translucent strokes don't darken where they cross.
const LEAF =
  'M55 70C66 61 94 61 102 94C82 100 61 92 55 70Z' +
  'M55 70Q82 76 102 94M70 74Q73 68 80 66M81 80Q85 73 91 72M71 74Q72 81 76 87M82 80Q82 86 86 92';

export function CategoryMotif({ tone = 'light' }: CategoryMotifProps) {
  return (
    <svg
      viewBox="0 0 120 120"
      aria-hidden="true"
      className={cx(
        'size-full',
        tone === 'dark' ? 'stroke-paper opacity-15' : 'stroke-brand-ink opacity-13',
      )}
    >
      <path d={LEAF} fill="none" strokeWidth={1.8} strokeLinecap="round" strokeLinejoin="round" />
    </svg>
  );
}
