// Keeps barcode scans out of amounts, number pads and buttons, for the whole window.
//
// Keys are delivered as usual, so typing never lags. When a burst turns out to be a scan, its
// effects are undone, its Enter is swallowed, and the code goes to the screen's `useScan` handler.
// Text fields receive scans as typing and number fields don't; `data-scan="accept"` or
// `data-scan="refuse"` on a field overrides that.
import { type RefObject, useEffectEvent, useLayoutEffect } from 'react';
import { isScan, type KeyBurst, MAX_PAUSE_MS, PLAUSIBLE, type Plausible } from './key-burst';
import { takesKeys } from './overlays';

/** Some scanners end with CR LF, which can arrive as a second Enter. */
const SECOND_ENTER_MS = 30;
/** A click or another field this soon after a key fell in the middle of a scan, and must not split it. */
const MID_SCAN_MS = 30;
/** Without a closing Enter or Tab, only a full retail barcode counts as a scan. */
const UNTERMINATED_CODE = /^\d{8,}$/;
const MODIFIERS = ['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'NumLock'];

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

interface Burst extends KeyBurst {
  field: Field | null;
  undo: (() => void) | null;
}

let burst: Burst | null = null;

const subscribers: { within?: RefObject<Element | null>; onScan: (code: string) => void }[] = [];

/**
 * Receives the scans that no text field took. A page gets them while no dialog is open; inside a
 * dialog, pass a ref to any element of it. The most recently mounted subscriber wins.
 */
export function useScan(handler: (code: string) => void, within?: RefObject<Element | null>): void {
  const onScan = useEffectEvent(handler);
  useLayoutEffect(() => {
    const subscriber = { within, onScan: (code: string) => onScan(code) };
    subscribers.push(subscriber);
    return () => void subscribers.splice(subscribers.indexOf(subscriber), 1);
  }, [within]);
}

/** For a control that reads keys itself: call before applying a key, with a way to take it back. */
export function undoIfScan(plausible: Plausible, undo: () => void): void {
  if (!burst) return;
  burst.plausible = plausible;
  burst.undo ??= undo;
}

/** Whether the keys arriving now already look like a scan. */
export const isScanning = (): boolean => burst !== null && isScan(burst);

const NO_TYPING = 'input:is([type=checkbox], [type=radio], [type=button], [type=range])';

export function isField(target: EventTarget | null): target is Field {
  if (!(target instanceof HTMLElement)) return false;
  return target.matches('input, textarea, select') && !target.matches(NO_TYPING);
}

/** What a field keeps as typing. The first matching selector wins. */
const FIELD_RULES: [selector: string, plausible: Plausible][] = [
  ['[data-scan=accept], [autocomplete=one-time-code]', PLAUSIBLE.anything],
  ['[type=password][inputmode=numeric]', PLAUSIBLE.pin],
  ['[type=number], [inputmode=decimal], [inputmode=numeric]', PLAUSIBLE.number],
  ['[data-scan=refuse], select', PLAUSIBLE.words],
];

const plausibleIn = (field: Field): Plausible =>
  FIELD_RULES.find(([selector]) => field.matches(selector))?.[1] ?? PLAUSIBLE.anything;

/** Changes a field as if its user had. */
export function writeValue(field: Field, value: string): void {
  // React ignores an input event after a plain assignment, so use the prototype's setter.
  Reflect.set(Object.getPrototypeOf(field), 'value', value, field);
  const type = field instanceof HTMLSelectElement ? 'change' : 'input';
  field.dispatchEvent(new Event(type, { bubbles: true }));
}

/** Returns a function that restores the field's current value. */
function snapshot(field: Field): () => void {
  const { value } = field;
  return () => writeValue(field, value);
}

/** Starts watching the window. `onUnused` is called for a scan that nothing subscribed to. */
export function watchScanner(onUnused: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lastKeyAt = 0;
  let scanEndedAt = Number.NEGATIVE_INFINITY;

  /** Ends the burst. Returns true if it was a scan. */
  function end(terminated: boolean): boolean {
    const ended = burst;
    burst = null;
    clearTimeout(timer);
    if (!ended || !isScan(ended)) return false;
    if (!terminated && !UNTERMINATED_CODE.test(ended.text)) return false;
    ended.undo?.();
    const subscriber = subscribers.findLast(({ within }) => takesKeys(within?.current ?? null));
    if (subscriber) subscriber.onScan(ended.text);
    else onUnused();
    return true;
  }

  function addCharacter(event: KeyboardEvent): void {
    const field = isField(event.target) ? event.target : null;
    const isSoon = event.timeStamp - (burst?.times.at(-1) ?? 0) <= MID_SCAN_MS;
    if (burst?.field && field && burst.field !== field && !isSoon) end(false);
    // A space inside a code would press the focused button.
    if (event.key === ' ' && !field) {
      if (!burst) return;
      event.preventDefault();
    }
    burst ??= { text: '', times: [], plausible: null, field: null, undo: null };
    burst.text += event.key;
    burst.times.push(event.timeStamp);
    if (field && burst.field !== field) {
      const { undo } = burst;
      const restore = snapshot(field);
      burst.field = field;
      burst.plausible = plausibleIn(field);
      burst.undo = () => {
        restore();
        undo?.();
      };
    } else if (!field && burst.field) {
      // A dialog took the focus in mid-scan, so the Enter won't reach the field.
      burst.plausible = null;
    }
    clearTimeout(timer);
    timer = setTimeout(end, MAX_PAUSE_MS, false);
  }

  function onKey(event: KeyboardEvent): void {
    const { key, timeStamp } = event;
    // Autofill sends keydown events without a key.
    if (!key || MODIFIERS.includes(key)) return;
    // AltGr is reported as Ctrl+Alt on Windows, and types a character.
    if (event.metaKey || event.ctrlKey !== event.altKey) return;
    if (timeStamp - lastKeyAt > MAX_PAUSE_MS) end(false);
    lastKeyAt = timeStamp;

    if (key.length === 1) {
      addCharacter(event);
    } else if (key !== 'Enter' && key !== 'Tab') {
      end(false);
    } else if (burst ? end(true) : timeStamp - scanEndedAt < SECOND_ENTER_MS) {
      scanEndedAt = timeStamp;
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  }

  function onClick({ timeStamp, isTrusted }: MouseEvent): void {
    if (!isTrusted || timeStamp - lastKeyAt > MID_SCAN_MS) end(false);
  }

  window.addEventListener('keydown', onKey, true);
  window.addEventListener('click', onClick, true);
  return () => {
    clearTimeout(timer);
    window.removeEventListener('keydown', onKey, true);
    window.removeEventListener('click', onClick, true);
  };
}
