// Arrow-key navigation inside the product grid and the category row, each a single tab stop.
import type { KeyboardEvent } from 'react';

const buttonsOf = (list: Element) => [
  ...list.querySelectorAll<HTMLElement>(':scope > button, li > button'),
];

/** The number of columns in the current layout. */
function columnsOf(list: Element): number {
  const rows = [...list.children] as HTMLElement[];
  const second = rows.findIndex((item) => item.offsetTop > (rows[0]?.offsetTop ?? 0));
  return second > 0 ? second : rows.length;
}

export function moveByArrows(event: KeyboardEvent<HTMLElement>): void {
  const list = event.currentTarget;
  const buttons = buttonsOf(list);
  const at = buttons.indexOf(event.target as HTMLElement);
  const steps: Record<string, () => number> = {
    ArrowLeft: () => -1,
    ArrowRight: () => 1,
    ArrowUp: () => -columnsOf(list),
    ArrowDown: () => columnsOf(list),
  };
  const step = steps[event.key];
  if (at < 0 || !step) return;
  event.preventDefault();
  buttons[at + step()]?.focus();
}

/** Moves the focus to the first result. */
export function focusFirst(products: Element | null): void {
  products?.querySelector<HTMLElement>('li > button')?.focus();
}
