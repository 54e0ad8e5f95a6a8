// Keeps toasts off the buttons that are marked with `data-avoid-toasts`.
import { type RefObject, useLayoutEffect } from 'react';

/** Dialogs and panes slide and close under a toast without telling it. */
const CHECK_INTERVAL_MS = 150;

/** The marked areas of the topmost dialog, or of the page while no dialog is open. */
function markedAreas(): DOMRect[] {
  const dialogs = document.querySelectorAll('[aria-modal]:not([inert] *)');
  const layer = [...dialogs].at(-1) ?? document;
  return [...layer.querySelectorAll('[data-avoid-toasts]')].map((area) =>
    area.getBoundingClientRect(),
  );
}

/** Moves the column to the left of a side pane that it would cover, and above anything else. */
function position(column: HTMLElement): void {
  const { offsetLeft: left, offsetTop: top, offsetWidth: width, offsetHeight: height } = column;
  const { innerWidth, innerHeight } = window;
  const gap = innerWidth - left - width;
  let [x, y] = [0, 0];
  for (const area of markedAreas()) {
    const coversX = area.right > left + x && area.left < left + x + width;
    const coversY = area.bottom > top + y && area.top < top + y + height;
    if (!coversX || !coversY) continue;
    if (area.height < innerHeight / 2) y = area.top - gap - height - top;
    else if (area.left > width + gap) x = area.left - gap - width - left;
  }
  column.style.translate = `${x}px ${y}px`;
}

export function useToastPosition(column: RefObject<HTMLElement | null>, count: number): void {
  useLayoutEffect(() => {
    const element = column.current;
    if (!element || count === 0) return;
    const update = () => position(element);
    update();
    // A page that opens meanwhile is never painted under the toast.
    const observer = new MutationObserver(update);
    observer.observe(document.body, { childList: true, subtree: true });
    const timer = setInterval(update, CHECK_INTERVAL_MS);
    return () => {
      observer.disconnect();
      clearInterval(timer);
    };
  }, [column, count]);
}
