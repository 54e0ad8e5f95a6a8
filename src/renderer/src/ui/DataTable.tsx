// A table of records with a sticky header, clickable rows, a totals row and paging.
import {
  Fragment,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  use,
  useEffect,
  useRef,
  useState,
} from 'react';
import { cx } from './cx';
import { Icon } from './Icon';
import { IsCurrentContext } from './Loaded';
import { Pager, type PagerProps } from './Pager';

/** Measured against the table's own width, so they also work in a dialog or a half-width card. */
const HIDE_BELOW = { sm: '@max-lg:hidden', md: '@max-3xl:hidden', lg: '@max-5xl:hidden' };

export interface Column<Row> {
  /** Unique within the table. */
  header: string;
  /** Keeps the header for screen readers only, as above a column of buttons. */
  hideHeader?: boolean;
  cell: (row: Row, index: number) => ReactNode;
  /** Right-aligns money and counts. */
  numeric?: boolean;
  /** Takes the spare width and cuts long text. The first column does when no other is marked. */
  grow?: boolean;
  /** Hides the column when the table is narrower than 512, 768 or 1024 px. */
  hideBelow?: keyof typeof HIDE_BELOW;
  /** This column's cell in the totals row. */
  total?: ReactNode;
  className?: string;
}

export interface DataTableProps<Row> {
  /** The table's accessible name. */
  label: string;
  columns: readonly Column<Row>[];
  rows: readonly Row[];
  rowKey: (row: Row, index: number) => string | number;
  /** Also reached with the arrow keys and Enter. Buttons inside a row don't trigger it. */
  onRowClick?: (row: Row) => void;
  /** What to show under a row that is expanded; false for the others. */
  expansion?: (row: Row) => ReactNode;
  rowClassName?: (row: Row) => string | false | undefined;
  paging?: PagerProps;
  /**
   * For a page's main table: shrinks to the height left in `Page` and scrolls its own rows, which
   * keeps the header and the pager in view. Elsewhere, a `max-h-…` class does the same.
   */
  fill?: boolean;
  className?: string;
}

/** Rows are rendered in chunks of this size, and only near the viewport. */
const CHUNK_SIZE = 50;
const ESTIMATED_ROW_PX = 52;
const RENDER_MARGIN = '1200px 0px';

const CELL = 'px-3 whitespace-nowrap first:pl-4 last:pr-4';

const columnClass = <Row,>({ numeric, hideBelow }: Column<Row>) =>
  cx(CELL, numeric ? 'text-right' : 'text-left', hideBelow && HIDE_BELOW[hideBelow]);

export function DataTable<Row>(props: DataTableProps<Row>) {
  const { label, rows, onRowClick, paging, fill, className } = props;
  const growCount = props.columns.filter(({ grow }) => grow).length;
  const columns = props.columns.map((column, i) =>
    growCount === 0 && i === 0 ? { ...column, grow: true } : column,
  );
  const growWidth = growCount > 1 ? 'w-[28%]' : 'w-2/5 @max-lg:w-full';
  const chunkCount = Math.ceil(rows.length / CHUNK_SIZE);
  const chunkStarts = Array.from({ length: chunkCount }, (_, i) => i * CHUNK_SIZE);

  const scroller = useRef<HTMLDivElement>(null);
  const page = paging?.page;
  useEffect(() => {
    if (page !== undefined) scroller.current?.scrollTo({ top: 0 });
  }, [page]);
  // The rows of a new search or filter start at the top; a refresh keeps the position.
  const isCurrent = use(IsCurrentContext);
  useEffect(() => {
    if (isCurrent) scroller.current?.scrollTo({ top: 0 });
  }, [isCurrent]);

  return (
    <div
      className={cx(
        '@container flex flex-col overflow-hidden rounded-card border border-line bg-surface shadow-card',
        fill && rows.length > 4 ? 'min-h-64' : 'shrink-0',
        className,
      )}
    >
      <div
        ref={scroller}
        // Lets the keyboard scroll rows that take no focus themselves.
        tabIndex={onRowClick ? undefined : 0}
        className="relative min-h-0 scroll-py-12 overflow-auto -outline-offset-2 outline-brand focus-visible:outline-2"
      >
        <table
          aria-label={label}
          aria-rowcount={rows.length + 1}
          className="w-full border-separate border-spacing-0"
        >
          <thead className="caption sticky top-0 z-1 bg-raised text-muted">
            <tr className="*:h-10 *:border-b *:border-line">
              {columns.map((column) => (
                <th
                  key={column.header}
                  scope="col"
                  className={cx(columnClass(column), column.grow && growWidth)}
                >
                  <span className={cx(column.hideHeader && 'sr-only')}>{column.header}</span>
                </th>
              ))}
              {onRowClick && <td className="w-8" />}
            </tr>
          </thead>
          {chunkStarts.map((start) => (
            <RowChunk key={start} {...props} columns={columns} start={start} />
          ))}
          {columns.some(({ total }) => total !== undefined) && (
            <tfoot className="sticky bottom-0 z-1 bg-raised font-bold">
              <tr className="*:h-12 *:border-t *:border-line">
                {columns.map((column) => (
                  <td key={column.header} className={columnClass(column)}>
                    {column.total}
                  </td>
                ))}
                {onRowClick && <td />}
              </tr>
            </tfoot>
          )}
        </table>
      </div>
      {paging && <Pager {...paging} className="border-t border-line bg-raised px-4 py-2" />}
    </div>
  );
}

function RowChunk<Row>(props: DataTableProps<Row> & { start: number }) {
  const { columns, rowKey, onRowClick, expansion, rowClassName, start } = props;
  const rows = props.rows.slice(start, start + CHUNK_SIZE);
  const body = useRef<HTMLTableSectionElement>(null);
  // The first chunk is always rendered: its first row is the table's tab stop.
  const [isRendered, setIsRendered] = useState(start === 0);
  const rowPx = useRef(ESTIMATED_ROW_PX);

  useEffect(() => {
    const element = body.current;
    if (start === 0 || !element) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (!element.querySelector(':scope > [data-spacer]')) {
          rowPx.current = element.offsetHeight / element.rows.length;
        }
        const isNear = entries.at(-1)?.isIntersecting === true;
        setIsRendered(isNear || element.contains(document.activeElement));
      },
      { rootMargin: RENDER_MARGIN, scrollMargin: RENDER_MARGIN },
    );
    observer.observe(element);
    return () => observer.disconnect();
  }, [start]);

  if (!isRendered) {
    return (
      <tbody ref={body}>
        <tr data-spacer style={{ height: rows.length * rowPx.current }} />
      </tbody>
    );
  }
  return (
    <tbody ref={body}>
      {rows.map((row, offset) => {
        const index = start + offset;
        const expanded = expansion?.(row);
        return (
          <Fragment key={rowKey(row, index)}>
            <tr
              aria-rowindex={index + 2}
              {...(onRowClick && clickableRow(index, () => onRowClick(row)))}
              className={cx(
                '*:h-13 *:border-line *:py-2',
                index > 0 && '*:border-t',
                onRowClick &&
                  'cursor-pointer -outline-offset-2 outline-brand hover:bg-raised focus-visible:outline-2 active:bg-brand-soft',
                rowClassName?.(row),
              )}
            >
              {columns.map((column) => (
                <td
                  key={column.header}
                  className={cx(
                    columnClass(column),
                    column.grow && 'max-w-0 min-w-36 truncate',
                    column.className,
                  )}
                >
                  {column.cell(row, index)}
                </td>
              ))}
              {onRowClick && (
                <td className="pr-3 text-muted">
                  {expansion ? (
                    // A table's row may not carry `aria-expanded`, so its chevron is a button that does.
                    <button
                      type="button"
                      tabIndex={-1}
                      aria-label="Details"
                      aria-expanded={Boolean(expanded)}
                      onClick={() => onRowClick(row)}
                      className="ml-auto block transition-transform aria-expanded:rotate-90"
                    >
                      <Icon name="chevronRight" size={16} />
                    </button>
                  ) : (
                    <Icon name="chevronRight" size={16} className="ml-auto" />
                  )}
                </td>
              )}
            </tr>
            {expanded && (
              <tr>
                <td colSpan={columns.length + 1} className="border-t border-line bg-raised p-3">
                  {expanded}
                </td>
              </tr>
            )}
          </Fragment>
        );
      })}
    </tbody>
  );
}

function clickableRow(index: number, open: () => void) {
  return {
    tabIndex: index === 0 ? 0 : -1,
    onClick({ target, currentTarget }: MouseEvent<HTMLElement>) {
      // React also bubbles clicks from a cell's dialogs, which are outside the row in the DOM.
      if (!(target instanceof Element) || !currentTarget.contains(target)) return;
      if (!target.closest('button, a, input, select, textarea, label')) open();
    },
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      if (event.target !== event.currentTarget) return;
      const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
      if (step) {
        const neighbour = `:scope > tbody > tr[aria-rowindex="${index + 2 + step}"]`;
        event.currentTarget.closest('table')?.querySelector<HTMLElement>(neighbour)?.focus();
      } else if (event.key === 'Enter' || event.key === ' ') open();
      else return;
      event.preventDefault();
    },
  };
}

/** A cell with a bold first line and a muted second one, and optionally a picture before them. */
export function TitleCell(props: { title: ReactNode; detail?: ReactNode; lead?: ReactNode }) {
  return (
    <div className="flex items-center gap-3">
      {props.lead}
      <div className="min-w-0 flex-1">
        <div className="truncate font-semibold text-ink">{props.title}</div>
        {props.detail && <div className="truncate text-xs text-muted">{props.detail}</div>}
      </div>
    </div>
  );
}
