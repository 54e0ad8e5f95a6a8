// Buttons that show whether they are chosen: a small pill, and a card with room for a description.
import type { ComponentProps } from 'react';
import { cx } from './cx';

interface ChoiceProps extends ComponentProps<'button'> {
  /** Omit for a button that acts at once instead of staying chosen. */
  active?: boolean;
}

const CHIP_SIZE = {
  sm: 'h-8 min-w-8 text-xs',
  md: 'h-9 min-w-9 text-xs',
  lg: 'h-11 min-w-11 text-sm',
};

export function Chip(props: ChoiceProps & { size?: keyof typeof CHIP_SIZE }) {
  const { active, size = 'md', className, ...rest } = props;
  return (
    <button
      type="button"
      aria-pressed={active}
      {...rest}
      className={cx(
        'control press reach inline-flex shrink-0 items-center justify-center gap-1.5 rounded-full border px-3 font-semibold whitespace-nowrap',
        CHIP_SIZE[size],
        active
          ? 'border-brand bg-brand text-on-brand'
          : 'border-line bg-surface text-ink hover:bg-raised',
        className,
      )}
    />
  );
}

/** The caller lays out and pads the content. */
export function ChoiceCard({ active, className, ...rest }: ChoiceProps) {
  return (
    <button
      type="button"
      aria-pressed={active}
      {...rest}
      className={cx(
        'control press rounded-field border text-left',
        active ? 'border-brand bg-brand-soft' : 'border-line bg-raised hover:border-brand/40',
        className,
      )}
    />
  );
}
