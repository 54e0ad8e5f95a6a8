// The pop-up of a date field: a month's days, or a year's months.

import { iso, todayIso } from '@shared/days';
import { LOCALE } from '@shared/locale';
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { formatDay } from '../lib/format';
import { Button, IconButton } from './Button';
import { cx } from './cx';
import { type Month, monthPage, parse, WEEK } from './month-grid';
import { keepTabInside, useOverlay } from './overlays';

/**
 * Kept both between the field and the panel and between the panel and the window's edges.
 */
const GAP_PX = 8;
const MONTH_AND_YEAR = new Intl.DateTimeFormat(LOCALE, { month: 'long', year: 'numeric' });
const MONTH = new Intl.DateTimeFormat(LOCALE, { month: 'short' });
/**
 * The index is the month as `Date` counts it, from 0 to 11. The year is arbitrary, since only the
 * month's name is formatted.
 */
const MONTHS = Array.from({ length: 12 }, (_, month) => MONTH.format(new Date(2000, month, 1)));

export interface CalendarProps {
  /**
   * The field that the panel is placed against. It gets the focus back after Escape, and a press
   * on it doesn't count as outside.
   */
  anchor: RefObject<HTMLElement | null>;
  /**
   * An ISO day such as "2024-09-30". If it can't be parsed, the calendar opens on today's month.
   */
  value: string;
  /**
   * Both limits are inclusive, and leaving one out lifts it.
   */
  min?: string;
  max?: string;
  clearable: boolean;
  /** Receives the day, or an empty string for "Clear". */
  onPick: (day: string) => void;
  /**
   * Called on Escape and on a press outside. Picking a day calls only `onPick`, so closing after a
   * pick is up to the caller.
   */
  onClose: () => void;
}

/**
 * The caller mounts this only while the calendar is open: it registers as an open overlay from its
 * first render. The chosen day belongs to the caller, while the page being viewed is local state,
 * so browsing changes nothing outside until `onPick` is called.
 */
export function Calendar(props: CalendarProps) {
  const { anchor, value, min, max, clearable, onPick, onClose } = props;
  const today = todayIso();
  const [view, setView] = useState<'days' | 'months'>('days');
  // Read from `value` on mounting only, so a later change of `value` doesn't turn the page.
  const [viewed, setViewed] = useState<Month>(() => parse(value) ?? (parse(today) as Month));
  const panel = useRef<HTMLDivElement>(null);
  const place = usePlacement(anchor, panel, view);
  // ISO days sort as text in the order of their dates ("2024-09-30" < "2024-10-01"), so no parsing
  // is needed.
  const isAllowed = (day: string) => (!min || day >= min) && (!max || day <= max);

  const layer = useOverlay(true, panel, (event) => {
    if (event.key === 'Escape') {
      event.preventDefault();
      // Keeps the listeners that come after this one from also acting on the same Escape.
      event.stopImmediatePropagation();
      onClose();
      // The focused button disappears with the panel, so the focus is handed back to the field.
      anchor.current?.focus();
    } else if (!moveByArrows(event, panel.current)) keepTabInside(event, panel.current);
  });

  useEffect(() => {
    const close = ({ target }: PointerEvent) => {
      const inside = (part: HTMLElement | null) => part?.contains(target as Node);
      if (!inside(panel.current) && !inside(anchor.current)) onClose();
    };
    // Listening in the capture phase notices a press even if a handler further down stops its
    // propagation.
    document.addEventListener('pointerdown', close, true);
    return () => document.removeEventListener('pointerdown', close, true);
  }, [anchor, onClose]);

  const step = (by: 1 | -1) => {
    // `Date` carries an overflowing month into the year: one step on from December 2024 is month
    // 12, which becomes January 2025. The months view steps by 12, a whole year. Using day 1
    // avoids skipping a short month.
    const date = new Date(viewed.year, viewed.month + (view === 'days' ? by : by * 12), 1);
    setViewed({ year: date.getFullYear(), month: date.getMonth() });
  };
  const unit = view === 'days' ? 'month' : 'year';

  // Rendering into the body keeps ancestors with hidden overflow from clipping the panel. Until
  // `usePlacement` has measured it, it is rendered far off to the left, because it needs a layout
  // to have a size.
  return createPortal(
    <div
      ref={panel}
      role="dialog"
      aria-label="Choose a date"
      style={{ zIndex: layer, left: place?.left ?? -9999, top: place?.top ?? 0 }}
      className={cx(
        'fixed w-83 rounded-card border border-line bg-surface p-3 shadow-pop',
        place && (place.above ? 'drop-up' : 'drop-down'),
      )}
    >
      <div className="mb-2 flex items-center justify-between">
        <IconButton
          icon="chevronLeft"
          label={`Previous ${unit}`}
          variant="plain"
          onClick={() => step(-1)}
        />
        <Button
          variant="plain"
          className="text-ink!"
          aria-live="polite"
          onClick={() => setView(view === 'days' ? 'months' : 'days')}
        >
          {view === 'days'
            ? MONTH_AND_YEAR.format(new Date(viewed.year, viewed.month, 1))
            : viewed.year}
        </Button>
        <IconButton
          icon="chevronRight"
          label={`Next ${unit}`}
          variant="plain"
          onClick={() => step(1)}
        />
      </div>

      {view === 'months' ? (
        <div data-columns="3" className="grid grid-cols-3 gap-1.5">
          {MONTHS.map((name, month) => (
            <button
              key={name}
              type="button"
              aria-pressed={month === viewed.month}
              onClick={() => {
                // Keeps the year reached with the arrows, then returns to the days of the chosen
                // month.
                setViewed({ ...viewed, month });
                setView('days');
              }}
              className={cx(
                'control h-13 rounded-field text-sm font-semibold',
                month === viewed.month ? 'bg-brand text-on-brand' : 'text-ink hover:bg-raised',
              )}
            >
              {name}
            </button>
          ))}
        </div>
      ) : (
        <>
          <div className="grid grid-cols-7 text-center text-2xs font-semibold text-muted">
            {WEEK.map((name) => (
              <span key={name} className="py-1.5">
                {name}
              </span>
            ))}
          </div>
          <div data-columns="7" className="grid grid-cols-7">
            {monthPage(viewed).map((day) => {
              const chosen = day === value;
              // Compares the "YYYY-MM" part. Days of the neighbouring months that fill up the page
              // are muted but can still be picked.
              const isInMonth = day.startsWith(iso(viewed.year, viewed.month, 1).slice(0, 7));
              return (
                <button
                  key={day}
                  type="button"
                  aria-label={formatDay(day)}
                  aria-pressed={chosen}
                  aria-current={day === today ? 'date' : undefined}
                  disabled={!isAllowed(day)}
                  onClick={() => onPick(day)}
                  className={cx(
                    'control grid h-11 place-items-center rounded-field text-sm',
                    chosen
                      ? 'bg-brand font-bold text-on-brand'
                      : cx('hover:bg-raised', isInMonth ? 'text-ink' : 'text-muted'),
                    day === today && 'font-bold inset-ring-2 inset-ring-brand',
                  )}
                >
                  {Number(day.slice(8))}
                </button>
              );
            })}
          </div>
        </>
      )}

      <div className="mt-2 flex justify-between border-t border-line pt-2">
        {clearable && value ? (
          <Button variant="plain" size="sm" onClick={() => onPick('')}>
            Clear
          </Button>
        ) : (
          <span />
        )}
        <Button variant="soft" size="sm" disabled={!isAllowed(today)} onClick={() => onPick(today)}>
          Today
        </Button>
      </div>
    </div>,
    document.body,
  );
}

/** Moves the focus through the grid with the arrow keys. Returns whether the key was handled. */
function moveByArrows(event: KeyboardEvent, panel: HTMLElement | null): boolean {
  // Both views mark their grid with `data-columns`, so the same code serves 7 columns of days and
  // 3 of months.
  const grid = panel?.querySelector<HTMLElement>('[data-columns]');
  const columns = Number(grid?.dataset.columns);
  // Up and down move by a whole row, 7 cells among days. Any other key gives undefined, and
  // returning false lets the caller pass it to `keepTabInside`.
  const step = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns }[event.key];
  if (!grid || step === undefined) return false;
  event.preventDefault();
  event.stopPropagation();
  const cells = [...grid.querySelectorAll('button')];
  // This is -1 while the focus is outside the grid, as on a header button. The first arrow key
  // then enters the grid at a marked cell, or at the first cell if none is marked.
  const at = cells.indexOf(document.activeElement as HTMLButtonElement);
  const start = cells.find((cell) => cell.ariaPressed === 'true' || cell.ariaCurrent === 'date');
  // A step past either end finds no cell, so the focus stays and the page doesn't turn: Up from
  // cell 3 looks for cell -4. The key still counts as handled.
  (at === -1 ? (start ?? cells[0]) : cells[at + step])?.focus();
  return true;
}

/**
 * In window coordinates, because the panel is `fixed`. `above` also selects the direction of the
 * opening animation.
 */
interface Place {
  left: number;
  top: number;
  above: boolean;
}

/** Places the panel below the anchor, or above it if only that fits. Null until measured. */
function usePlacement(
  anchor: RefObject<HTMLElement | null>,
  panel: RefObject<HTMLElement | null>,
  view: string,
): Place | null {
  const [place, setPlace] = useState<Place | null>(null);
  // A layout effect runs before the browser paints, so the off-screen first render is never seen.
  // `view` is a dependency because the two grids differ in height.
  useLayoutEffect(() => {
    const reposition = () => {
      if (!anchor.current || !panel.current) return;
      const at = anchor.current.getBoundingClientRect();
      // Uses the offset size because the opening animation scales the bounding rectangle.
      const { offsetWidth: width, offsetHeight: height } = panel.current;
      const below = at.bottom + GAP_PX;
      const over = at.top - GAP_PX - height;
      // In a window 768 high, a panel of 380 under a field from 460 to 500 would end at 508 + 380
      // = 888, beyond 760. Above, it would start at 460 - 8 - 380 = 72, which fits, so it goes
      // there.
      const above = below + height > window.innerHeight - GAP_PX && over >= GAP_PX;
      // Moves the panel left if it would pass the right edge. The outer `max` wins in a window too
      // narrow for it, which keeps the left edge visible.
      const left = Math.max(GAP_PX, Math.min(at.left, window.innerWidth - GAP_PX - width));
      // If neither side has room, cover the field so that the last row stays on screen.
      const lowest = Math.max(GAP_PX, window.innerHeight - GAP_PX - height);
      setPlace({ left, top: above ? over : Math.min(below, lowest), above });
    };
    reposition();
    window.addEventListener('resize', reposition);
    // Scroll events of inner containers don't bubble, so only a capturing listener on the document
    // hears them and keeps the panel at its field.
    document.addEventListener('scroll', reposition, true);
    return () => {
      window.removeEventListener('resize', reposition);
      document.removeEventListener('scroll', reposition, true);
    };
  }, [anchor, panel, view]);
  return place;
}
