// Keeps the search box ready for a scanner, which types like a keyboard wherever the focus is.
import { type RefObject, useEffect, useLayoutEffect } from 'react';
import { takesKeys } from '../../ui';

const FIRST_FOCUS_MS = 150;

export const isField = (target: EventTarget | null): boolean =>
  target instanceof HTMLElement && target.matches('input, textarea, select');

/** What is left of the last search gives way to the next one: a code added to it would match nothing. */
function focusSearch(box: HTMLInputElement | null) {
  if (!box || document.activeElement === box) return;
  box.focus({ preventScroll: true });
  box.select();
}

/** On a touch screen the focus would bring up the keyboard over half of the products. */
function focusUnasked(box: HTMLInputElement | null) {
  const touch = window.matchMedia('(pointer: coarse)').matches;
  if (!touch && takesKeys(box) && !isField(document.activeElement)) focusSearch(box);
}

/** `busy`: a dialog of the page is open; when it closes, the box has the focus again. */
export function useSearchFocus(box: RefObject<HTMLInputElement | null>, busy = false) {
  useEffect(() => {
    if (busy) return;
    // After the dialog has given the focus back to the button that opened it.
    const timer = setTimeout(() => focusUnasked(box.current), FIRST_FOCUS_MS);
    return () => clearTimeout(timer);
  }, [box, busy]);

  // Before the register is seen, so that no character of a scan is lost.
  useLayoutEffect(() => {
    // On the next turn: the press itself moves the focus first.
    const release = () => setTimeout(() => focusUnasked(box.current));
    const key = (event: KeyboardEvent) => {
      if (isField(event.target) || !takesKeys(box.current) || event.altKey || event.metaKey) return;
      const asked = event.ctrlKey ? event.key.toLowerCase() === 'f' : event.key === '/';
      if (asked) event.preventDefault();
      // The first character of a scan takes the focus along and lands in the box itself.
      if (asked || (!event.ctrlKey && /^[^\s]$/u.test(event.key))) focusSearch(box.current);
    };
    window.addEventListener('pointerup', release);
    window.addEventListener('keydown', key);
    return () => {
      window.removeEventListener('pointerup', release);
      window.removeEventListener('keydown', key);
    };
  }, [box]);
}
