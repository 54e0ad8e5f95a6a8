// Window-wide pointer handling: instant press feedback, stray double taps and overlapping touches.

const PRESSABLE = '.press';

/**
 * Sets `data-pressed` on a control immediately. The browser's own :active waits up to 150 ms on a
 * touch screen, in case the finger is scrolling.
 */
export function markPressedControls(): () => void {
  let pressed: Element | null = null;
  const release = () => {
    pressed?.removeAttribute('data-pressed');
    pressed = null;
  };
  const press = (event: PointerEvent) => {
    release();
    if (event.button !== 0 || !(event.target instanceof Element)) return;
    pressed = event.target.closest(PRESSABLE);
    pressed?.setAttribute('data-pressed', '');
  };
  const releaseEvents = ['pointerup', 'pointercancel', 'blur'];
  window.addEventListener('pointerdown', press, { capture: true, passive: true });
  for (const type of releaseEvents) window.addEventListener(type, release, true);
  return () => {
    release();
    window.removeEventListener('pointerdown', press, true);
    for (const type of releaseEvents) window.removeEventListener(type, release, true);
  };
}

/** How long somebody takes to see a change, and to hold back a tap that is on its way. */
export const REACTION_MS = 500;

const layerOf = (element: Element) => element.closest('body > *');

/**
 * Drops the second tap of a double tap when something else has appeared under the finger, such as
 * a product behind a dialog that closed, or the backdrop of one that opened.
 */
export function ignoreStrayDoubleTaps(): () => void {
  let last: Element | null = null;
  const tap = (event: MouseEvent) => {
    if (!(event.target instanceof Element)) return;
    const control = event.target.closest('button, a, input, label') ?? event.target;
    const stray =
      event.detail > 1 && last && (!last.isConnected || layerOf(last) !== layerOf(control));
    if (stray) {
      event.preventDefault();
      event.stopPropagation();
    }
    if (event.type === 'click') last = control;
  };
  // A drop-down opens, and a field takes the focus, before the click.
  const types = ['mousedown', 'click'] as const;
  for (const type of types) window.addEventListener(type, tap, true);
  return () => {
    for (const type of types) window.removeEventListener(type, tap, true);
  };
}

/**
 * A fast typist puts the next finger down before lifting the last, and the browser then fires a
 * click for neither. This dispatches the missing clicks.
 */
export function recoverOverlappingTaps(): () => void {
  /** The control under each finger, in touch order, which is also the order of the clicks. */
  const fingers = new Map<number, HTMLElement | null>();
  let overlapping = false;
  const down = ({ pointerType, pointerId, target }: PointerEvent) => {
    if (pointerType !== 'touch') return;
    fingers.set(pointerId, target instanceof Element ? target.closest(PRESSABLE) : null);
    overlapping ||= fingers.size > 1;
  };
  const up = ({ type, pointerId, clientX, clientY }: PointerEvent) => {
    // A finger that slid off its control cancels the tap.
    const isTap = fingers.get(pointerId)?.contains(document.elementFromPoint(clientX, clientY));
    if (overlapping && isTap && type === 'pointerup') {
      for (const [finger, control] of fingers) {
        control?.click();
        fingers.set(finger, null);
        if (finger === pointerId) break;
      }
    }
    fingers.delete(pointerId);
    if (fingers.size === 0) overlapping = false;
  };
  window.addEventListener('pointerdown', down, true);
  window.addEventListener('pointerup', up, true);
  window.addEventListener('pointercancel', up, true);
  return () => {
    window.removeEventListener('pointerdown', down, true);
    window.removeEventListener('pointerup', up, true);
    window.removeEventListener('pointercancel', up, true);
  };
}
