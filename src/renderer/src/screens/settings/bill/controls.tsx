// The bill designer's slider, colour field and group heading.
import { type ReactNode, useId } from 'react';
import { Input } from '../../../ui';

export interface RangeProps {
  label: string;
  value: number;
  onChange: (value: number) => void;
  min: number;
  max: number;
  step?: number;
  suffix?: string;
}

/**
 * The remaining props, `min`, `max` and `step`, go straight to the input, and without a `step` the
 * browser moves by 1. The value and its suffix also form `aria-valuetext`, so a screen reader says
 * "12px" and not just "12".
 */
export function Range({ label, value, onChange, suffix = '', ...limits }: RangeProps) {
  // Links the label to its slider with an id that stays unique however many sliders are on the
  // page.
  const id = useId();
  const text = `${value}${suffix}`;
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <div className="flex justify-between gap-2 text-xs font-semibold">
        <label htmlFor={id} className="text-muted">
          {label}
        </label>
        <span>{text}</span>
      </div>
      <input
        id={id}
        type="range"
        {...limits}
        value={value}
        aria-valuetext={text}
        onChange={({ target }) => onChange(target.valueAsNumber)}
        className="control h-11 w-full cursor-pointer rounded-field"
      />
    </div>
  );
}

/** The system's picker accepts only "#rrggbb". Expands the short form and drops any alpha. */
const toSixDigits = (colour: string): string =>
  (colour.length <= 5 ? colour.replace(/\w/g, '$&$&') : colour).padEnd(7, '0').slice(0, 7);

export interface ColourProps {
  label: string;
  /** The text as typed. */
  value: string;
  /** The colour that the bill uses: `value`, or the default while that isn't a colour. */
  printed: string;
  onChange: (value: string) => void;
}

/**
 * Two inputs edit one value. The text field shows what was typed and is marked invalid while that
 * differs from `printed`. The swatch shows `printed`, as the system's picker can't hold unfinished
 * text: a printed "#1af" reaches it as "#11aaff". Picking a colour there replaces the typed text.
 */
export function Colour({ label, value, printed, onChange }: ColourProps) {
  return (
    <div className="relative min-w-0">
      <Input
        label={label}
        value={value}
        aria-invalid={value !== printed}
        onChange={({ target }) => onChange(target.value)}
        className="[&_input]:pl-12 [&_input]:font-mono [&_input]:uppercase [&_input]:aria-invalid:text-danger"
      />
      <input
        type="color"
        aria-label={`${label} swatch`}
        value={toSixDigits(printed)}
        onChange={({ target }) => onChange(target.value)}
        className="control absolute bottom-0 left-0 size-11 cursor-pointer rounded-field p-1.5 [&::-webkit-color-swatch]:rounded-lg [&::-webkit-color-swatch]:border-muted/50 [&::-webkit-color-swatch-wrapper]:p-0"
      />
    </div>
  );
}

export function Group({ title, children }: { title: string; children: ReactNode }) {
  // Browsers stop a fieldset from shrinking below its content, and `min-w-0` lifts that limit.
  return (
    <fieldset className="min-w-0">
      <legend className="mb-2 caption text-muted">{title}</legend>
      <div className="grid gap-2 @lg:grid-cols-2">{children}</div>
    </fieldset>
  );
}
