// Text fields, multi-line fields and drop-downs, each with its label and its hint or error.
import { type ComponentProps, type ReactNode, useId } from 'react';
import { cx } from './cx';
import { DateField } from './DateField';
import { readDecimalSign } from './decimal-sign';
import { Icon } from './Icon';
import type { IconName } from './icons';

const BOX =
  'control w-full rounded-field border bg-surface text-sm text-ink placeholder:text-muted disabled:bg-raised';

/** The part of a change event that every field reports, the date field included. */
export interface FieldChange {
  target: { value: string; name: string };
  currentTarget: { value: string; name: string };
}

function fieldId(id?: string, name?: string, label?: string): string | undefined {
  return id || name || label?.replace(/\s+/g, '-').toLowerCase();
}

interface FieldProps {
  id: string | undefined;
  labelId: string;
  label?: string;
  hint?: ReactNode;
  error?: string | null;
  className?: string;
  children: ReactNode;
}

function Field({ id, labelId, label, hint, error, className, children }: FieldProps) {
  const note = error || hint;
  return (
    <div className={cx('flex min-w-0 flex-col gap-1.5', className)}>
      {label && (
        // biome-ignore lint/a11y/useKeyWithClickEvents: keyboard users focus the field directly.
        <label
          id={labelId}
          htmlFor={id}
          className="w-fit text-xs font-semibold text-muted"
          onClick={(event) => {
            // `htmlFor` could match a field with the same id on the page behind a dialog.
            event.preventDefault();
            event.currentTarget.parentElement
              ?.querySelector<HTMLElement>('input:not([type=hidden]), textarea, select, button')
              ?.focus();
          }}
        >
          {label}
        </label>
      )}
      {children}
      {note && (
        <p
          id={`${labelId}-note`}
          role={error ? 'alert' : undefined}
          className={cx('text-xs leading-snug', error ? 'text-danger' : 'text-muted')}
        >
          {note}
        </p>
      )}
    </div>
  );
}

export interface InputProps extends Omit<ComponentProps<'input'>, 'onChange'> {
  label?: string;
  hint?: ReactNode;
  /** Replaces the hint and marks the field invalid. */
  error?: string | null;
  icon?: IconName;
  /** A unit, or a small control, inside the right end. */
  suffix?: ReactNode;
  // Declared as a method so that a handler typed for the full change event is accepted too.
  onChange?(event: FieldChange): void;
}

export function Input(props: InputProps) {
  const { label, hint, error, icon, suffix, className, id: givenId, onChange, ...rest } = props;
  const id = fieldId(givenId, rest.name, label);
  const labelId = useId();
  const described = error || hint ? `${labelId}-note` : undefined;
  const frame = { id, labelId, label, hint, error, className };

  if (rest.type === 'date') {
    const name = rest.name ?? '';
    const value = rest.value == null ? '' : String(rest.value);
    return (
      <Field {...frame}>
        <DateField
          id={id}
          value={value}
          min={rest.min?.toString()}
          max={rest.max?.toString()}
          disabled={rest.disabled}
          invalid={Boolean(error)}
          clearable={!rest.required}
          placeholder={rest.placeholder}
          aria-label={rest['aria-label'] ?? label}
          onChange={(day) => {
            const field = { value: day, name };
            onChange?.({ target: field, currentTarget: field });
          }}
        />
        <input type="hidden" ref={rest.ref} name={rest.name} value={value} />
      </Field>
    );
  }

  return (
    <Field {...frame}>
      <span className="relative flex items-center">
        {icon && <Icon name={icon} size={16} className="absolute left-3.5 text-muted" />}
        <input
          aria-labelledby={label && !rest['aria-label'] ? labelId : undefined}
          aria-invalid={error ? true : undefined}
          aria-describedby={described}
          // Most of what is typed at a till is names and codes.
          spellCheck={false}
          // Scrolling the page over a focused number field would silently change its value.
          onWheel={rest.type === 'number' ? (event) => event.currentTarget.blur() : undefined}
          onBeforeInput={rest.type === 'number' ? readDecimalSign : undefined}
          {...rest}
          id={id}
          onChange={onChange}
          className={cx(
            BOX,
            'h-11',
            error ? 'border-danger' : 'border-line',
            icon ? 'pl-10' : 'pl-3.5',
            suffix ? 'pr-14' : 'pr-3.5',
          )}
        />
        {suffix && (
          <span className="absolute right-3.5 flex items-center text-xs font-medium text-muted">
            {suffix}
          </span>
        )}
      </span>
    </Field>
  );
}

export interface TextareaProps extends ComponentProps<'textarea'> {
  label?: string;
  hint?: ReactNode;
}

export function Textarea({ label, hint, rows = 3, className, ...rest }: TextareaProps) {
  const id = fieldId(rest.id, rest.name, label);
  const labelId = useId();
  return (
    <Field id={id} labelId={labelId} label={label} hint={hint} className={className}>
      <textarea
        aria-labelledby={label && !rest['aria-label'] ? labelId : undefined}
        aria-describedby={hint ? `${labelId}-note` : undefined}
        rows={rows}
        {...rest}
        id={id}
        className={cx(BOX, 'resize-none border-line px-3.5 py-2.5 leading-relaxed')}
      />
    </Field>
  );
}

export interface SelectProps extends ComponentProps<'select'> {
  label?: string;
  options: readonly { value: string | number; label: string }[];
}

export function Select({ label, options, className, ...rest }: SelectProps) {
  const id = fieldId(rest.id, rest.name, label);
  const labelId = useId();
  return (
    <Field id={id} labelId={labelId} label={label} className={className}>
      <span className="relative flex items-center">
        <select
          aria-labelledby={label && !rest['aria-label'] ? labelId : undefined}
          {...rest}
          id={id}
          className={cx(BOX, 'h-11 appearance-none truncate border-line pr-10 pl-3.5')}
        >
          {options.map((option) => (
            <option key={option.value} value={option.value}>
              {option.label}
            </option>
          ))}
        </select>
        <Icon
          name="chevronDown"
          size={16}
          className="pointer-events-none absolute right-3.5 text-muted"
        />
      </span>
    </Field>
  );
}
