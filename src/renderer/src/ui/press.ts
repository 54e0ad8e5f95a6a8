// Marks the control under a finger or the mouse the moment it goes down.
// The browser's own :active waits up to 150 ms on a touch screen, in case the finger is scrolling.

const PRESSABLE = '.press';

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
