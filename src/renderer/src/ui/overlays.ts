// The stack of open dialogs, drawers and pop-ups. Only the top one receives key events.
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { REACTION_MS } from './press';

/** How long an overlay stays mounted after it closes, even if its exit animation never ends. */
const EXIT_DEADLINE_MS = 450;

/** The lowest z-index of an overlay. Toasts use a higher one. */
const FIRST_LAYER = 100;

interface Overlay {
  panel: RefObject<HTMLElement | null>;
  onKey: (event: KeyboardEvent) => void;
  layer: number;
}

const open: Overlay[] = [];

let changedAt = Number.NEGATIVE_INFINITY;

/** Whether a tap beside the top overlay may belong to a slow double tap, whose first one has opened it. */
export const isStrayTap = ({ timeStamp }: { timeStamp: number }): boolean =>
  timeStamp - changedAt < REACTION_MS;

/**
 * Drops an Enter of a key that is held down, and one that follows the Enter which has just opened or
 * closed an overlay. They would answer the dialog unread, or open it again.
 */
export function ignoreStrayEnters(): () => void {
  /** The last Enter, until another key or a tap. Ctrl+Enter is not the same press as Enter. */
  let last: { top: Overlay | undefined; ctrlKey: boolean } | null = null;
  const forget = () => {
    last = null;
  };
  const press = (event: KeyboardEvent) => {
    const { key, ctrlKey, repeat, target, timeStamp } = event;
    const top = open.at(-1);
    const isStray =
      last &&
      (repeat
        ? !(target instanceof HTMLTextAreaElement)
        : !last.ctrlKey && last.top !== top && timeStamp - changedAt < REACTION_MS);
    if (key !== 'Enter') last = null;
    else if (isStray) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else last = { top, ctrlKey };
  };
  window.addEventListener('keydown', press, true);
  window.addEventListener('pointerdown', forget, true);
  return () => {
    window.removeEventListener('keydown', press, true);
    window.removeEventListener('pointerdown', forget, true);
  };
}

// A single listener: with one per overlay, one Escape would close them all in turn.
function passKey(event: KeyboardEvent) {
  open.at(-1)?.onKey(event);
}

/** Whether `element` should handle global keys: it is in the top overlay, or none is open. */
export function takesKeys(element: Element | null): boolean {
  const top = open.at(-1)?.panel.current;
  return !top || top.contains(element);
}

/**
 * Returns a function that tells whether the user is still there: on this page, with the same dialogs
 * open. Call it before a request whose response opens something.
 */
export function rememberPlace(): () => boolean {
  const before = [...open];
  const { hash } = location;
  const isSame = (overlay: Overlay, depth: number) => overlay === before[depth];
  return () => location.hash === hash && open.length === before.length && open.every(isSame);
}

/** Keeps a panel on the stack while it is open. Returns its z-index. */
export function useOverlay(
  isOpen: boolean,
  panel: RefObject<HTMLElement | null>,
  onKey: (event: KeyboardEvent) => void,
): number {
  const [layer, setLayer] = useState(FIRST_LAYER);
  const latest = useRef(onKey);
  useLayoutEffect(() => {
    latest.current = onKey;
  });
  useLayoutEffect(() => {
    if (!isOpen) return;
    const overlay: Overlay = {
      panel,
      onKey: (event) => latest.current(event),
      layer: (open.at(-1)?.layer ?? FIRST_LAYER) + 1,
    };
    setLayer(overlay.layer);
    if (open.length === 0) window.addEventListener('keydown', passKey, true);
    open.push(overlay);
    changedAt = performance.now();
    return () => {
      changedAt = performance.now();
      open.splice(open.indexOf(overlay), 1);
      if (open.length === 0) window.removeEventListener('keydown', passKey, true);
    };
  }, [isOpen, panel]);
  return layer;
}

/** Keeps an overlay mounted during its exit animation. While `closing` it must ignore input. */
export function useOverlayPresence(isOpen: boolean): { mounted: boolean; closing: boolean } {
  const [lingering, setLingering] = useState(isOpen);
  useEffect(() => {
    if (isOpen) {
      setLingering(true);
      return;
    }
    const timer = setTimeout(() => setLingering(false), EXIT_DEADLINE_MS);
    return () => clearTimeout(timer);
  }, [isOpen]);
  return { mounted: isOpen || lingering, closing: !isOpen };
}

const FOCUSABLE =
  'button:enabled, input:enabled:not([type=hidden]), select:enabled, textarea:enabled, a[href], [tabindex]:not([tabindex="-1"])';

function focusable(panel: HTMLElement): HTMLElement[] {
  return [...panel.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => element.tabIndex !== -1 && element.checkVisibility(),
  );
}

/** Wraps Tab and Shift+Tab around inside the panel. */
export function keepTabInside(event: KeyboardEvent, panel: HTMLElement | null) {
  const stops = panel ? focusable(panel) : [];
  const first = stops[0];
  const last = stops.at(-1);
  if (event.key !== 'Tab' || !panel || !first || !last) return;
  const current = document.activeElement;
  const outside = !panel.contains(current) || current === panel;
  if (event.shiftKey ? outside || current === first : outside || current === last) {
    event.preventDefault();
    (event.shiftKey ? last : first).focus();
  }
}

/**
 * Moves the focus into the panel when it opens and restores it when it closes. Otherwise the
 * next Enter would press the button behind the dialog again.
 */
export function useFocusInside(isOpen: boolean, panel: RefObject<HTMLElement | null>) {
  useEffect(() => {
    if (!isOpen) return;
    const element = panel.current;
    const before = document.activeElement;
    // A field takes the focus at once, or it would miss the first digits of a fast typist. A button
    // waits, because the key that opened the dialog would press it.
    const field = element?.querySelector<HTMLElement>('input[data-autofocus]');
    if (element && !element.contains(before)) (field ?? element).focus({ preventScroll: true });
    const timer = setTimeout(() => {
      // Whoever is quicker has chosen a field already, and would go on typing in this one.
      const hasChosen = element?.matches(':has(:focus)');
      if (!hasChosen) element?.querySelector<HTMLElement>('[data-autofocus]')?.focus();
    }, 80);
    // A new stage removes the focused button. The panel takes over, where Enter presses nothing.
    const stages = new MutationObserver(() => {
      if (document.activeElement === document.body && takesKeys(element)) {
        element?.focus({ preventScroll: true });
      }
    });
    if (element) stages.observe(element, { childList: true, subtree: true });
    return () => {
      clearTimeout(timer);
      stages.disconnect();
      const current = document.activeElement;
      const unclaimed = !current || current === document.body || element?.contains(current);
      if (!unclaimed) return;
      // An opener that was disabled while it worked had lost the focus: use the dialog below.
      const opener = before instanceof HTMLElement && before !== document.body ? before : null;
      (opener ?? open.at(-1)?.panel.current)?.focus({ preventScroll: true });
    };
  }, [isOpen, panel]);
}
