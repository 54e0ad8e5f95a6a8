// How the whole window takes a finger or the mouse: at once, and never twice by accident.

const PRESSABLE = '.press';

/**
 * Marks the control the moment it is pressed. The browser's own :active waits up to 150 ms on a
 * touch screen, in case the finger is scrolling.
 */
export function answerPresses(): () => void {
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
  const ends = ['pointerup', 'pointercancel', 'blur'];
  window.addEventListener('pointerdown', press, { capture: true, passive: true });
  for (const end of ends) window.addEventListener(end, release, true);
  return () => {
    release();
    window.removeEventListener('pointerdown', press, true);
    for (const end of ends) window.removeEventListener(end, release, true);
  };
}

const layerOf = (element: Element) => element.closest('body > *');

/**
 * Whoever taps twice means what stood there at first. The second tap must not press what has come
 * in its place: a product under a dialog that closed, or the backdrop of one that opened.
 */
export function refuseStrayTaps(): () => void {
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
    last = control;
  };
  window.addEventListener('click', tap, true);
  return () => window.removeEventListener('click', tap, true);
}

/**
 * Whoever types fast has the next finger down before the last one is up, and the browser then
 * reports a tap for neither. Those taps are made up for here.
 */
export function answerFastFingers(): () => void {
  /** In the order in which they came down, which is the order that counts. */
  const fingers = new Map<number, HTMLElement | null>();
  let overlapping = false;
  const down = ({ pointerType, pointerId, target }: PointerEvent) => {
    if (pointerType !== 'touch') return;
    fingers.set(pointerId, target instanceof Element ? target.closest(PRESSABLE) : null);
    overlapping ||= fingers.size > 1;
  };
  const up = ({ type, pointerId, clientX, clientY }: PointerEvent) => {
    // A finger that slid off takes its press back.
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
