// The columns of the receipts list.
import { BALANCE_TOLERANCE } from '@shared/money';
import type { ListedOrder, OrderStatus } from '@shared/routes/orders';
import { dateTime, money, relative } from '../../lib/format';
import { Badge, type Column, cx, Icon, type IconName, TitleCell } from '../../ui';
import { modeOf, StatusBadge, statusLabel } from './status';

/**
 * Statuses without an entry fall back to the receipt icon.
 */
const STATUS_ICON: Partial<Record<OrderStatus, IconName>> = { refunded: 'refresh', void: 'x' };

/**
 * The first column takes the spare width. It repeats the status in words for narrow tables, where
 * the status column is hidden, so the two have to change together.
 */
export const COLUMNS: Column<ListedOrder>[] = [
  {
    header: 'Receipt',
    className: 'w-full',
    // Only a paid order gets the brand colours. A missing or empty customer name shows as a
    // walk-in, without the emphasis of a real name.
    cell: ({ orderNo, status, customerName, createdAt, userName }) => (
      <TitleCell
        lead={
          <span
            className={cx(
              'grid size-9 shrink-0 place-items-center rounded-field',
              status === 'paid' ? 'bg-brand-soft text-brand-ink' : 'bg-ink/5 text-muted',
            )}
          >
            <Icon name={STATUS_ICON[status] ?? 'receipt'} size={17} />
          </span>
        }
        title={orderNo}
        detail={
          <>
            {/* Where the table is too narrow for the next column. */}
            <span className="@lg:hidden">{statusLabel(status)} · </span>
            <span className={cx(customerName && 'font-medium text-ink')}>
              {customerName || 'Walk-in'}
            </span>{' '}
            · {dateTime(createdAt)} · {relative(createdAt)}
            {userName && (
              <>
                {' '}
                · billed by <b className="font-semibold">{userName}</b>
              </>
            )}
          </>
        }
      />
    ),
  },
  {
    header: 'Status',
    hideBelow: 'sm',
    // The sync badge appears only while the order is not synced: red for a failure, a warning tone
    // for any other state.
    cell: (order) => (
      <div className="flex gap-1.5 pr-6">
        <StatusBadge status={order.status} />
        <Badge tone="muted">{modeOf(order)}</Badge>
        {order.syncState !== 'synced' && (
          <Badge
            tone={order.syncState === 'failed' ? 'danger' : 'warn'}
            icon="cloudOff"
            title="Cloud sync"
          >
            {order.syncState}
          </Badge>
        )}
      </div>
    ),
  },
  {
    header: 'Total',
    numeric: true,
    // The tolerance keeps tiny differences from showing as a debt. A total of 80 with 30 paid
    // shows 50 due, but a void order never shows an amount due.
    cell: ({ total, paid, status }) => (
      <>
        <p className="text-base leading-5 font-bold">{money(total)}</p>
        {status !== 'void' && total - paid > BALANCE_TOLERANCE && (
          <p className="text-xs font-semibold text-warn">{money(total - paid)} due</p>
        )}
      </>
    ),
  },
];
