// A search field with a drop-down of matches, which the arrow keys walk through.
import { type KeyboardEvent, type ReactNode, useState } from 'react';
import { cx } from '../../ui';
import { reveal } from './parts';

interface SuggestionsProps<Item> {
  label: string;
  items: readonly Item[];
  render: (item: Item) => ReactNode;
  onPick: (item: Item) => void;
  className?: string;
  /** The field. */
  children: ReactNode;
}

const ARROW_STEPS: Partial<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };

/** The list shows only while the focus is inside, so it never covers the field being typed in. */
export function Suggestions<Item extends { id: string }>(props: SuggestionsProps<Item>) {
  const { label, items, render, onPick, className, children } = props;
  const [isOpen, setOpen] = useState(false);

  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const stops = [...event.currentTarget.querySelectorAll<HTMLElement>('input, li > button')];
    const step = ARROW_STEPS[event.key];
    if (event.key === 'Escape') stops[0]?.focus();
    setOpen(event.key !== 'Escape');
    if (!step) return;
    event.preventDefault();
    stops[stops.indexOf(event.target as HTMLElement) + step]?.focus();
  }

  return (
    <search
      className={cx('relative min-w-0', className)}
      onKeyDown={onKeyDown}
      onFocus={() => setOpen(true)}
      onBlur={({ currentTarget, relatedTarget }) => setOpen(currentTarget.contains(relatedTarget))}
    >
      {children}
      {isOpen && items.length > 0 && (
        <ul
          aria-label={label}
          ref={reveal}
          className="drop-down absolute top-full left-0 z-20 mt-1.5 max-h-72 w-full min-w-72 overflow-y-auto rounded-card border border-line bg-surface p-1.5 shadow-pop"
        >
          {items.map((item) => (
            <li key={item.id}>
              <button
                type="button"
                tabIndex={-1}
                onClick={({ currentTarget }) => {
                  currentTarget.closest('search')?.querySelector('input')?.focus();
                  onPick(item);
                }}
                className="control flex min-h-11 w-full items-center justify-between gap-3 rounded-field px-2.5 py-1.5 text-left text-sm wrap-anywhere hover:bg-raised"
              >
                {render(item)}
              </button>
            </li>
          ))}
        </ul>
      )}
    </search>
  );
}
