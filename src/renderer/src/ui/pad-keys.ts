// What the number pad's keys do, pressed on the screen or on a keyboard.
import { type RefObject, useLayoutEffect, useRef } from 'react';
import { takesKeys } from './overlays';

export type PadVariant = 'amount' | 'pin' | 'integer';

/** Time to see the last dot fill before the PIN goes off. */
const SUBMIT_DELAY_MS = 90;

/** The value after a key, or null when the key has no place in it. Keys go by their keyboard names. */
export function typeKey(
  value: string,
  key: string,
  variant: PadVariant,
  maxLength: number,
): string | null {
  if (key === 'Escape') return '';
  if (key === 'Backspace') return value.slice(0, -1);
  if (key === '.' || key === ',') {
    if (variant !== 'amount' || value.includes('.')) return null;
    return value === '' ? '0.' : `${value}.`;
  }
  if (!/^\d$/.test(key) || value.length >= maxLength) return null;
  return variant === 'amount' && value === '0' ? key : value + key;
}

export interface PadOwner {
  value: string;
  onChange: (value: string) => void;
  onSubmit?: (value: string) => void;
  variant?: PadVariant;
  /** 4 for a PIN, else 10; a decimal point counts. */
  maxLength?: number;
  disabled?: boolean;
}

export function usePadKeys(
  owner: PadOwner,
  pad: RefObject<HTMLElement | null>,
): (key: string) => void {
  const current = useRef(owner);
  // Fast presses build on what was last reported, even before the owner passes it back.
  const latest = useRef(owner.value);
  const pending = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** The PIN that went off by itself; Enter after it must not send it again. */
  const sent = useRef<string | null>(null);

  useLayoutEffect(() => {
    current.current = owner;
  });
  useLayoutEffect(() => {
    latest.current = owner.value;
  }, [owner.value]);

  const press = useRef((key: string) => {
    const { variant = 'amount', disabled, onChange, onSubmit } = current.current;
    const { maxLength = variant === 'pin' ? 4 : 10 } = current.current;
    if (disabled) return;
    if (key === 'Enter') {
      if (sent.current !== latest.current) onSubmit?.(latest.current);
      return;
    }
    const value = typeKey(latest.current, key, variant, maxLength);
    if (value === null) return;
    latest.current = value;
    sent.current = null;
    onChange(value);
    if (variant === 'pin' && value.length === maxLength) {
      sent.current = value;
      pending.current = setTimeout(() => current.current.onSubmit?.(value), SUBMIT_DELAY_MS);
    }
  }).current;

  // Before the pad is seen: the first key of a quick hand counts.
  useLayoutEffect(() => {
    let tabbed = false;
    const listen = (event: KeyboardEvent) => {
      if (event.key === 'Tab') tabbed = true;
      if (current.current.disabled || event.ctrlKey || event.metaKey || event.altKey) return;
      if (belongsToField(event.target) || !takesKeys(pad.current)) return;
      if (!/^(\d|\.|,|Enter|Backspace|Escape)$/.test(event.key)) return;
      // Someone who goes to "Cancel" with Tab and presses Enter must not pay instead.
      if (event.key === 'Enter' && tabbed && isButtonOutside(event.target, pad.current)) return;
      tabbed = false;
      if (event.key !== 'Escape') event.preventDefault();
      if (event.key !== 'Enter' || !event.repeat) press(event.key);
    };
    window.addEventListener('keydown', listen);
    return () => {
      window.removeEventListener('keydown', listen);
      clearTimeout(pending.current);
    };
  }, [pad, press]);

  return press;
}

function isButtonOutside(target: EventTarget | null, pad: HTMLElement | null): boolean {
  if (!(target instanceof HTMLElement) || pad?.contains(target)) return false;
  return target.matches(':is(button, a, summary):focus-visible');
}

const NO_TYPING = 'input:is([type=checkbox], [type=radio], [type=button], [type=range])';

function belongsToField(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  return target.matches('input, textarea, select') && !target.matches(NO_TYPING);
}
