// A message across the window, under the header.
import type { ReactNode } from 'react';
import { cx } from './cx';
import { Icon } from './Icon';
import type { IconName } from './icons';

/**
 * The keys are also the allowed values of `tone`, so a new entry here extends the prop's type as
 * well.
 */
const TONES = {
  brand: 'border-brand/25 bg-brand-soft text-brand-ink',
  danger: 'border-danger/25 bg-danger-soft text-danger',
} as const;

export interface StripProps {
  /** Names the strip for screen readers. */
  label: string;
  icon: IconName;
  tone?: keyof typeof TONES;
  text: string;
  /** Buttons at the right. */
  children?: ReactNode;
}

/**
 * Only the paragraph is a live region: a changed text is announced without the buttons beside it.
 * On a narrow window the buttons wrap below the text.
 */
export function Strip({ label, icon, tone = 'brand', text, children }: StripProps) {
  return (
    <section
      aria-label={label}
      className={cx(
        'flex min-h-13 flex-wrap items-center gap-x-3 gap-y-1.5 border-b px-5 py-1.5 narrow:px-3',
        TONES[tone],
      )}
    >
      <Icon name={icon} size={17} />
      <p role="status" className="min-w-0 flex-[1_1_12rem] text-sm font-semibold wrap-anywhere">
        {text}
      </p>
      {children}
    </section>
  );
}
