// A kitchen ticket on the board, set large enough to be read from across the room.
import type { KitchenItem, KitchenTicket, KitchenTicketState } from '@shared/routes/kitchen';
import { motion } from 'motion/react';
import type { ReactNode } from 'react';
import { num } from '../../lib/format';
import { Badge, cx, Icon, type IconName, springSnappy } from '../../ui';
import { STATE_LABELS } from './labels';
import { ReadyBy } from './ReadyBy';
import { StageButtons, type StageButtonsProps } from './StageButtons';

/** From a distance, the colour and icon of a card's header tell its state. */
const LOOKS: Record<KitchenTicketState, { icon: IconName; header: string; outline: string }> = {
  queued: { icon: 'bell', header: 'bg-warn-soft text-warn', outline: 'border-warn/40' },
  preparing: { icon: 'clock', header: 'bg-info-soft text-info', outline: 'border-info/40' },
  ready: { icon: 'check', header: 'bg-brand text-on-brand', outline: 'border-brand' },
  served: { icon: 'coffee', header: 'bg-raised text-muted', outline: 'border-line' },
  bill_requested: {
    icon: 'receipt',
    header: 'bg-brand-soft text-brand-ink',
    outline: 'border-line',
  },
  returned: { icon: 'undo', header: 'bg-danger text-on-danger', outline: 'border-danger' },
};

export function TicketGrid({ label, children }: { label: string; children: ReactNode }) {
  return (
    <ul aria-label={label} className="grid grid-cols-1 gap-4 md:grid-cols-2 lg:grid-cols-3">
      {children}
    </ul>
  );
}

export interface TicketCardProps extends StageButtonsProps {
  /** The card slides to its new place when this changes. */
  position: number;
}

export function TicketCard({ position, ...props }: TicketCardProps) {
  const { ticket } = props;
  const { table, orderNo, server, state, items, note } = ticket;
  const returned = state === 'returned' ? ticket.returned : null;
  const { icon, header, outline } = LOOKS[state];
  const isSolid = state === 'ready' || state === 'returned';
  return (
    <motion.li
      layout="position"
      layoutDependency={position}
      // A tap that is repeated must not take the next step, too.
      data-place={`${position} ${state}`}
      transition={springSnappy}
      className={cx(
        'fade-in @container flex min-w-0 flex-col overflow-hidden rounded-tile border-2 bg-surface shadow-card',
        outline,
      )}
    >
      <header className={cx('px-4 py-3 transition-colors duration-300', header)}>
        <div className="flex items-start gap-3">
          <h2 className="min-w-0 flex-1 text-sm font-semibold wrap-anywhere">
            <span
              className={cx(
                'text-[1.75rem] leading-8 font-extrabold @max-xs:text-2xl',
                !isSolid && 'text-ink',
              )}
            >
              {table}
            </span>{' '}
            <span className="whitespace-nowrap">- {orderNo}</span>
          </h2>
          <Icon name={icon} size={28} strokeWidth={2.2} className="mt-0.5 @max-xs:hidden" />
        </div>
        <div className="mt-1 flex items-center justify-between gap-2">
          <p className="min-w-0 text-sm font-semibold wrap-anywhere">
            {server} - {STATE_LABELS[state]}
          </p>
          {state === 'ready' && <Badge tone="success">Ready</Badge>}
          {state === 'returned' && <Badge tone="danger">Sent back</Badge>}
        </div>
      </header>
      <div className="flex flex-1 flex-col gap-3 p-4 wrap-anywhere">
        <ReadyBy ticket={ticket} />
        {returned && <ReturnedBox {...returned} />}
        <ul className="divide-y divide-line">
          {items.map((item, i) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: items have no id and are replaced as a whole.
            <ItemRow key={i} item={item} isReturned={returned?.items.includes(item.name)} />
          ))}
        </ul>
        {note && (
          <p className="rounded-field bg-warn-soft px-3 py-2 text-lg leading-snug font-semibold text-warn">
            {note}
          </p>
        )}
        <StageButtons {...props} />
      </div>
    </motion.li>
  );
}

function ReturnedBox({ items, reason, by }: NonNullable<KitchenTicket['returned']>) {
  return (
    <div className="rounded-field bg-danger-soft px-3 py-2 text-danger">
      <p className="text-lg leading-snug font-bold">Not available: {items.join(', ')}</p>
      <p className="text-sm font-medium">
        {reason} - {by}
      </p>
    </div>
  );
}

function ItemRow({ item, isReturned }: { item: KitchenItem; isReturned?: boolean }) {
  const { qty, name, notes, modifiers, served = 0, isChanged } = item;
  const isDone = served >= qty && !isChanged;
  return (
    <li className="py-2 leading-snug first:pt-0 last:pb-0">
      <p
        className={cx(
          'text-[1.375rem] font-bold @max-xs:text-xl',
          isReturned && 'text-danger line-through',
          isDone && 'text-muted',
        )}
      >
        {num(qty)} <span className={cx('font-medium', !isReturned && 'text-muted')}>x</span> {name}
      </p>
      {served > 0 && (
        <p className="pl-9 text-lg leading-snug font-semibold text-info">
          {num(served)} served{isChanged ? ', changed since' : ' before'}
        </p>
      )}
      {notes && (
        <p
          className={cx(
            'pl-9 text-lg leading-snug font-semibold',
            isDone ? 'text-muted' : 'text-warn',
          )}
        >
          {notes}
        </p>
      )}
      {modifiers.length > 0 && (
        <p className="pl-9 text-base leading-snug font-medium text-muted">
          {modifiers.map((modifier) => modifier.name).join(', ')}
        </p>
      )}
    </li>
  );
}
