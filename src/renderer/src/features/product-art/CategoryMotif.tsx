// The faint leaf watermark on the register's category cards.
import { cx } from '../../ui';

export interface CategoryMotifProps {
  /** "dark" for a card in the brand colour. */
  tone?: 'light' | 'dark';
}

// A single path, so that the translucent strokes don't darken where they cross.
const LEAF =
  'M60 16C74 28 87 42 87 60C87 76 75 86 60 86C45 86 33 76 33 60C33 42 46 28 60 16Z' +
  'M60 30V88M40 56Q48 68 60 72Q72 68 80 56M45 74Q52 82 60 84Q68 82 75 74';

export function CategoryMotif({ tone = 'light' }: CategoryMotifProps) {
  return (
    <svg
      viewBox="0 0 120 120"
      aria-hidden="true"
      className={cx(
        'size-full',
        tone === 'dark' ? 'stroke-paper opacity-26' : 'stroke-brand-ink opacity-13',
      )}
    >
      <path d={LEAF} fill="none" strokeWidth={3.4} strokeLinecap="round" strokeLinejoin="round" />
    </svg>
  );
}
