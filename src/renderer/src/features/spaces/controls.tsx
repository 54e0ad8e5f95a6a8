// Small controls shared by the forms for tables, rooms and stays.
import { type ReactNode, useId } from 'react';
import { cx, Icon, IconButton, type IconName } from '../../ui';

export function Chip(props: { on: boolean; onClick: () => void; children: ReactNode }) {
  const { on, onClick, children } = props;
  return (
    <button
      type="button"
      aria-pressed={on}
      onClick={onClick}
      className={cx(
        'control press reach inline-flex h-9 items-center gap-1.5 rounded-full border px-3.5 text-xs font-semibold',
        on
          ? 'border-brand bg-brand text-on-brand'
          : 'border-line bg-surface text-ink hover:bg-raised',
      )}
    >
      {on && <Icon name="check" size={13} strokeWidth={2.4} />}
      {children}
    </button>
  );
}

/** A row of controls under one label. */
export function ControlGroup({ label, children }: { label: string; children: ReactNode }) {
  return (
    <fieldset className="min-w-0">
      <legend className="mb-1.5 text-xs font-semibold text-muted">{label}</legend>
      <div className="flex flex-wrap gap-2">{children}</div>
    </fieldset>
  );
}

export interface StepperProps {
  label: string;
  icon?: IconName;
  hint?: string;
  value: number;
  onChange: (value: number) => void;
  min: number;
  max: number;
}

/** A whole number that can be typed or stepped. */
export function Stepper({ label, icon, hint, value, onChange, min, max }: StepperProps) {
  const id = useId();
  const report = (next: number) => onChange(Math.min(max, Math.max(min, next)));
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <label htmlFor={id} className="flex items-center gap-1.5 text-xs font-semibold text-muted">
        {icon && <Icon name={icon} size={14} />}
        {label}
      </label>
      <div className="flex h-11 items-center rounded-field border border-line bg-surface px-0.5">
        <IconButton
          icon="minus"
          variant="plain"
          label={`One fewer ${label.toLowerCase()}`}
          disabled={value <= min}
          onClick={() => report(value - 1)}
        />
        <input
          id={id}
          inputMode="numeric"
          value={value}
          // The field is never empty, so typing has to replace what it shows.
          onFocus={({ target }) => target.select()}
          onChange={({ target }) => report(Number(target.value.replace(/\D/g, '')))}
          className="control h-9 w-full min-w-0 rounded-field bg-transparent text-center text-base font-bold text-ink"
        />
        <IconButton
          icon="plus"
          variant="plain"
          label={`One more ${label.toLowerCase()}`}
          disabled={value >= max}
          onClick={() => report(value + 1)}
        />
      </div>
      {hint && <p className="text-xs leading-snug text-muted">{hint}</p>}
    </div>
  );
}

export const SECTION_BOX = 'flex flex-col gap-4 rounded-card border border-line bg-raised p-4';

export function RoomSection(props: {
  title: string;
  icon?: IconName;
  detail?: string;
  children: ReactNode;
}) {
  return (
    <section className={SECTION_BOX}>
      <header>
        <h3 className="flex items-center gap-2 font-semibold text-ink">
          {props.icon && <Icon name={props.icon} size={16} className="text-brand-ink" />}
          {props.title}
        </h3>
        {props.detail && <p className="mt-0.5 text-xs text-muted">{props.detail}</p>}
      </header>
      {props.children}
    </section>
  );
}
