// Buttons, and the spinner that they show while loading.
import type { ComponentProps } from 'react';
import { cx } from './cx';
import { Icon } from './Icon';
import type { IconName } from './icons';

const VARIANT = {
  primary: 'bg-brand text-on-brand shadow-brand hover:brightness-[1.06]',
  soft: 'bg-brand-soft text-brand-ink hover:brightness-[0.97] dark:hover:brightness-125',
  ghost: 'border border-line bg-surface text-ink hover:bg-raised',
  danger: 'bg-danger text-on-danger hover:brightness-[1.06]',
  plain: 'text-muted hover:bg-ink/5 hover:text-ink',
};

/**
 * The heights are repeated as widths in `ROUND`, so a change here needs the same change there to
 * keep icon buttons round.
 */
const SIZE = {
  sm: 'h-8 gap-1.5 px-3.5 text-xs',
  md: 'h-10 gap-2 px-4.5 text-sm',
  lg: 'h-14 gap-2.5 px-7 text-base',
};

/**
 * Takes the native button's props too, so handlers, `ref` and ARIA attributes reach the element
 * through `rest`.
 */
export interface ButtonProps extends ComponentProps<'button'> {
  variant?: keyof typeof VARIANT;
  size?: keyof typeof SIZE;
  icon?: IconName;
  iconRight?: IconName;
  /**
   * Disables the button, puts a spinner in place of the left icon and hides the right one. The
   * children stay.
   */
  loading?: boolean;
  /** Takes the full width. */
  block?: boolean;
}

/**
 * The order of the props matters. `type` and `aria-busy` come before `rest`, so a caller can
 * replace them, for instance with `type="submit"`. `disabled` and `className` come after it, so a
 * loading button stays disabled whatever is passed and the caller's classes are added to the
 * button's own.
 */
export function Button({
  variant = 'ghost',
  size = 'md',
  icon,
  iconRight,
  loading = false,
  block = false,
  disabled = false,
  className,
  children,
  ...rest
}: ButtonProps) {
  const iconSize = size === 'lg' ? 20 : 16;
  return (
    <button
      type="button"
      aria-busy={loading || undefined}
      {...rest}
      disabled={disabled || loading}
      className={cx(
        'control press reach inline-flex shrink-0 items-center justify-center rounded-full font-semibold whitespace-nowrap',
        VARIANT[variant],
        SIZE[size],
        block && 'w-full',
        className,
      )}
    >
      {loading ? (
        <Spinner size={size === 'lg' ? 20 : 14} />
      ) : (
        icon && <Icon name={icon} size={iconSize} />
      )}
      {children}
      {iconRight && !loading && <Icon name={iconRight} size={iconSize} />}
    </button>
  );
}

/**
 * The icon becomes required because it is the only visible content. `loading` is still accepted,
 * and then the spinner takes the icon's place.
 */
export interface IconButtonProps extends Omit<ButtonProps, 'iconRight' | 'block' | 'children'> {
  icon: IconName;
  /** The accessible name, also shown as the tooltip. */
  label: string;
}

/**
 * Each width equals the height of the same key in `SIZE`. The `px-0!` below removes that size's
 * side padding, which would leave too little room for the icon.
 */
const ROUND = { sm: 'w-8', md: 'w-10', lg: 'w-14' };

/** A round button that shows only an icon. */
export function IconButton({ label, size = 'md', className, ...rest }: IconButtonProps) {
  return (
    <Button
      aria-label={label}
      title={label}
      size={size}
      {...rest}
      className={cx(ROUND[size], 'px-0!', className)}
    />
  );
}

/**
 * Drawn in `currentColor`, so it takes the text colour of whichever variant it is in. It is hidden
 * from screen readers, which learn of the loading from the button's `aria-busy`.
 */
export function Spinner({ size = 16, className }: { size?: number; className?: string }) {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth="3"
      strokeLinecap="round"
      aria-hidden="true"
      className={cx('shrink-0 animate-spin', className)}
    >
      <circle cx="12" cy="12" r="9.5" opacity="0.2" />
      <path d="M21.5 12A9.5 9.5 0 0 0 12 2.5" />
    </svg>
  );
}
