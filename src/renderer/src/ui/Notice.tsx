// A message box inside a page or dialog: a hint, a warning, or the result of a test.
import type { ReactNode } from 'react';
import { cx } from './cx';
import { Icon } from './Icon';
import type { IconName } from './icons';

/**
 * Draws a coloured box with an icon, an optional title and text, and room for one action. The tone
 * picks the colours, the default icon and how urgently a screen reader announces the box. `as
 * const` keeps the icon names literal, so that they fit the type `Icon` expects.
 */
const TONES = {
  info: { icon: 'info', style: 'border-info/25 bg-info-soft text-info' },
  success: { icon: 'check', style: 'border-brand/25 bg-brand-soft text-brand-ink' },
  warn: { icon: 'warning', style: 'border-warn/25 bg-warn-soft text-warn' },
  danger: { icon: 'warning', style: 'border-danger/25 bg-danger-soft text-danger' },
  muted: { icon: 'info', style: 'border-line bg-raised text-muted' },
} as const;

export interface NoticeProps {
  tone?: keyof typeof TONES;
  /**
   * Takes the place of the tone's own icon; the colours stay those of the tone.
   */
  icon?: IconName;
  /**
   * With a title, the text below it takes the normal ink colour. Without one, the text keeps the
   * tone's colour.
   */
  title?: ReactNode;
  /** A small button at the right. */
  action?: ReactNode;
  className?: string;
  children?: ReactNode;
}

export function Notice({ tone = 'info', icon, title, action, className, children }: NoticeProps) {
  // The `alert` role interrupts a screen reader at once, while `status` waits until it has
  // finished speaking.
  return (
    <div
      role={tone === 'danger' ? 'alert' : 'status'}
      className={cx(
        'flex flex-wrap items-center gap-x-4 gap-y-2 rounded-field border px-3.5 py-3',
        TONES[tone].style,
        className,
      )}
    >
      <div className="flex min-w-0 flex-[1_1_14rem] gap-2.5">
        <Icon name={icon ?? TONES[tone].icon} size={17} className="mt-px" />
        <div className="min-w-0 text-sm leading-snug wrap-anywhere">
          {title && <p className="font-semibold">{title}</p>}
          {children && <div className={cx(title && 'mt-0.5 text-ink')}>{children}</div>}
        </div>
      </div>
      {action}
    </div>
  );
}
