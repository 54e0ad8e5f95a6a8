// One space on the board. Its colour tells the state from across the room.
import type { Stay, Table, TableStatus } from '@shared/routes/tables';
import type { ReactNode } from 'react';
import {
  capacityLabel,
  featureSummary,
  overdueLabel,
  STATUS,
  settledLabel,
  statusLabel,
  stayLabel,
  when,
} from '../../features/spaces';
import { elapsed, money } from '../../lib/format';
import { cx, Icon, type IconName } from '../../ui';
import { runningBill } from './board';
import { CodeTile } from './CodeTile';
import { useFloor } from './use-floor';

const LOOK: Record<TableStatus, { card: string; text: string }> = {
  available: { card: 'border-line bg-surface', text: 'text-brand-ink' },
  occupied: { card: 'border-ink/45 bg-surface', text: 'text-ink' },
  bill_requested: { card: 'border-warn/60 bg-warn-soft', text: 'text-warn' },
  reserved: { card: 'border-info/50 bg-info-soft', text: 'text-info' },
  needs_bussing: { card: 'border-danger/50 bg-danger-soft', text: 'text-danger' },
};

function Line(props: { icon: IconName; className?: string; title?: string; children: ReactNode }) {
  return (
    <span title={props.title} className={cx('flex gap-1.5 text-xs', props.className)}>
      <Icon name={props.icon} size={13} className="mt-px" />
      <span className="min-w-0 wrap-anywhere">{props.children}</span>
    </span>
  );
}

/** Cut to one line, so that a long name never hides the dates after it. */
const NAME = 'inline-block max-w-full truncate align-bottom font-semibold';

function StayLine({ stay: { guestName, checkOutAt }, now }: { stay: Stay; now: number }) {
  const isLate = checkOutAt !== null && now > checkOutAt;
  return (
    <Line icon="clock" className="text-ink">
      {guestName && <b className={NAME}>{guestName} ·</b>}{' '}
      <span className={cx('inline-block', isLate ? 'font-bold text-warn' : 'text-muted')}>
        {isLate && `${overdueLabel(now - checkOutAt)} past check-out`}
        {!isLate && (checkOutAt === null ? 'no check-out set' : `out ${when(checkOutAt)}`)}
      </span>
    </Line>
  );
}

export interface TableCardProps {
  table: Table;
  /** The code of the space that this one was merged into. */
  mergedInto?: string | null;
  now: number;
  isSelected: boolean;
  onSelect: () => void;
  onOpen: () => void;
  onCleanAndOpen: () => void;
}

export function TableCard(props: TableCardProps) {
  const { table, mergedInto, now, isSelected, onSelect, onOpen, onCleanAndOpen } = props;
  const { words, isHotel } = useFloor();
  const { name, seats, status, rate, session, booking } = table;
  const look = LOOK[status];
  const needsReset = status === 'needs_bussing';
  const isHousekept = isHotel && !table.isDirtyTable;
  const resetLabel = isHousekept ? 'Open housekeeping' : 'Mark clean & open';
  const server = session?.serverName ? ` · ${session.serverName}` : '';
  const size = session
    ? `${session.guests}/${seats} ${words.party}${server}`
    : capacityLabel(seats, words);
  const room = [rate > 0 && `${money(rate)}/night`, ...featureSummary(table.features, 1)]
    .filter(Boolean)
    .join(' · ');
  const days = booking && stayLabel(booking);

  return (
    <li
      aria-label={table.code}
      className={cx(
        '@container relative flex min-w-0 flex-col rounded-card border shadow-card transition-colors',
        look.card,
        isSelected && 'outline-3 -outline-offset-1 outline-brand',
      )}
    >
      {isSelected && (
        <span className="absolute -top-2 right-3 rounded-full bg-brand px-2 text-2xs font-bold text-on-brand">
          Selected
        </span>
      )}
      <button
        type="button"
        aria-pressed={isSelected}
        onClick={onSelect}
        onDoubleClick={onOpen}
        className="control flex flex-1 flex-col gap-1.5 rounded-t-card p-2.5 text-left"
      >
        <span className="flex w-full items-center gap-2.5">
          <CodeTile table={table} />
          <span className="flex min-w-0 flex-col gap-0.5">
            <span className={cx('flex gap-1 text-xs font-bold @[13rem]:text-sm/4', look.text)}>
              <Icon name={STATUS[status].icon} size={14} strokeWidth={2.4} className="mt-px" />
              {statusLabel(status, words)}
            </span>
            <span title={name} className="truncate font-semibold">
              {name}
            </span>
            <span title={size} className="truncate text-xs text-muted">
              {size}
            </span>
          </span>
        </span>
        {isHotel && room && (
          <span
            title={room}
            className={cx(
              'text-xs text-muted',
              session || booking ? 'line-clamp-1' : 'line-clamp-2',
            )}
          >
            {room}
          </span>
        )}
        {session?.stay && <StayLine stay={session.stay} now={now} />}
        {booking && (
          <Line icon="calendar" className="text-info" title={booking.note ?? undefined}>
            <b className={NAME}>
              {booking.name}
              {days && ' ·'}
            </b>{' '}
            <span className="inline-block">{days}</span>
          </Line>
        )}
        {mergedInto && (
          <Line icon="link" className="text-muted">
            Merged into {mergedInto}
          </Line>
        )}
      </button>
      <button
        type="button"
        title={session ? 'Open the ticket' : undefined}
        onClick={!session && needsReset && !isHousekept ? onCleanAndOpen : onOpen}
        className={cx(
          'control flex h-10 items-center justify-between gap-1 rounded-b-card border-t border-ink/10 pr-2 pl-3 font-semibold hover:bg-ink/5',
          look.text,
        )}
      >
        {session ? (
          <>
            <span className="text-left text-xs/tight whitespace-nowrap text-muted">
              {elapsed(session.openedAt, now)}
              <span className="block">{settledLabel(session, now)}</span>
            </span>
            <span className="ml-auto font-bold tracking-tight whitespace-nowrap @[12rem]:text-base @[13rem]:text-lg text-ink">
              {money(runningBill(session))}
            </span>
          </>
        ) : (
          <span className="truncate text-[0.8125rem]">
            {needsReset ? resetLabel : words.occupy}
          </span>
        )}
        <Icon name="chevronRight" size={16} />
      </button>
    </li>
  );
}
