// The leaf printed faintly on the register's category cards.
import { cx } from '../../../ui';

export interface CategoryMotifProps {
  /** "dark" for a card in the brand colour. */
  tone?: 'light' | 'dark';
}

// One path, so that crossing lines do not show darker where they meet.
const LEAF =
  'M60 16C72 28 87 42 87 60C87 76 75 86 60 86C45 86 33 76 33 60C33 42 48 28 60 16Z' +
  'M60 30V88M40 56Q54 60 60 72Q66 60 80 56M45 74Q56 76 60 84Q64 76 75 74';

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
