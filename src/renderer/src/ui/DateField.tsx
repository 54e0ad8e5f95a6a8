// A date, chosen from a calendar.
import { useId, useRef, useState } from 'react';
import { formatDay } from '../lib/format';
import { Calendar } from './Calendar';
import { cx } from './cx';
import { Icon } from './Icon';

/**
 * Shows the chosen day on a button and opens a calendar anchored to that button. The value belongs
 * to the parent; the only state held here is whether the calendar is open. A pick closes the
 * calendar, reports the day through `onChange` if it differs from `value`, and puts focus back on
 * the button.
 */
export interface DateFieldProps {
  /** "YYYY-MM-DD", or empty. */
  value: string;
  onChange: (day: string) => void;
  /**
   * Handed to the calendar as it is, like `max`; a `value` outside the limits is still shown on
   * the button.
   */
  min?: string;
  max?: string;
  placeholder?: string;
  /** `field` is as wide and tall as a text field, `button` fits a tool bar. */
  look?: 'field' | 'button';
  id?: string;
  disabled?: boolean;
  invalid?: boolean;
  clearable?: boolean;
  className?: string;
  'aria-label'?: string;
}

export function DateField(props: DateFieldProps) {
  const { value, onChange, min, max, id, disabled, invalid, clearable = true, className } = props;
  const { placeholder = 'Pick a date', look = 'field' } = props;
  const [open, setOpen] = useState(false);
  const anchor = useRef<HTMLButtonElement>(null);
  const shownId = useId();
  // An aria-label replaces the button's text for screen readers, so the shown day is added to it,
  // as in "From date: Any day" while no day is set.
  const label = props['aria-label'];
  const shown = formatDay(value);

  return (
    <>
      <button
        ref={anchor}
        id={id}
        type="button"
        disabled={disabled}
        aria-haspopup="dialog"
        aria-expanded={open}
        aria-label={label && `${label}: ${shown || placeholder}`}
        onClick={() => setOpen(!open)}
        className={cx(
          'control flex items-center gap-2.5 border bg-surface text-sm whitespace-nowrap',
          look === 'field'
            ? 'h-11 w-full justify-between rounded-field px-3.5 disabled:bg-raised'
            : 'reach h-10 w-fit flex-row-reverse rounded-full px-4 font-semibold hover:bg-raised',
          invalid ? 'border-danger' : 'border-line',
          className,
        )}
      >
        <span id={shownId} className={cx('truncate', shown ? 'text-ink' : 'text-muted')}>
          {shown || placeholder}
        </span>
        <Icon name="calendar" size={16} className="text-muted" />
      </button>
      {open && (
        <Calendar
          anchor={anchor}
          value={value}
          min={min}
          max={max}
          clearable={clearable}
          onClose={() => setOpen(false)}
          onPick={(day) => {
            setOpen(false);
            // Picking the day that is already set only closes the calendar, so the parent does no
            // needless work.
            if (day !== value) onChange(day);
            // The picked day's control goes away with the calendar, and keyboard focus would be
            // lost with it.
            anchor.current?.focus();
          }}
        />
      )}
    </>
  );
}
