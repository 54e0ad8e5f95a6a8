// The pane beside the board: the selected space and what can be done with it.
import type { Stay, Table, TableSession } from '@shared/routes/tables';
import { prepareCheckOut } from '../../features/cart/close-cover';
import { capacityLabel, STATUS, statusLabel } from '../../features/spaces';
import { money } from '../../lib/format';
import { useAction } from '../../state';
import { Badge, Button, cx, EmptyState, ErrorBoundary, IconButton, Notice } from '../../ui';
import { StayPanel } from '../hotel';
import { type Board, runningBill } from './board';
import { CodeTile } from './CodeTile';
import { CloseCover, CoverFacts, type CoverProps, RequestBill, useCloseCover } from './CoverBlock';
import { BookingPanel, RoomPanel } from './detail-parts';
import { FreeBlock, type FreeBlockProps } from './FreeBlock';
import { MoveCover } from './MoveCover';
import { useFloor } from './use-floor';

export interface TableDetailProps extends Omit<FreeBlockProps, 'table'> {
  staff: Board['staff'];
  table: Table | null;
  now: number;
  choose: CoverProps['choose'];
  onDeselect: () => void;
}

interface StayActionsProps extends CoverProps {
  stay: Stay;
  onOpen: (table: Table) => void;
}

function StayActions({ stay, onOpen, ...cover }: StayActionsProps) {
  const { table, session, reload, choose } = cover;
  const { canEdit } = useFloor();
  const close = useCloseCover(cover);

  async function prepare() {
    const isLastChoice = choose(table.id);
    const hasBill = await prepareCheckOut(session.id);
    return { hasBill, isLastChoice };
  }
  const checkOut = useAction(prepare, {
    failure: 'Could not open the bill.',
    onDone({ hasBill, isLastChoice }) {
      if (isLastChoice()) return hasBill ? onOpen(table) : close.run();
    },
  });
  return (
    <>
      <StayPanel
        roomCode={table.code}
        session={session}
        stay={stay}
        canEdit={canEdit}
        onChanged={reload}
        checkOut={checkOut}
      />
      <Button block icon="plus" onClick={() => onOpen(table)}>
        Add room service to the bill
      </Button>
      <MoveCover {...cover} />
      <CloseCover {...cover} />
    </>
  );
}

function SpaceActions(props: TableDetailProps & { table: Table }) {
  const { table, now, reload, choose, onOpen } = props;
  const { session } = table;
  if (!session) return <FreeBlock {...props} />;
  const cover = { table, session, reload, choose };
  if (session.stay) return <StayActions {...cover} stay={session.stay} onOpen={onOpen} />;
  return (
    <>
      <CoverFacts session={session} now={now} />
      <Button block size="lg" variant="primary" icon="cart" onClick={() => onOpen(table)}>
        Open the ticket
      </Button>
      <RequestBill {...cover} />
      <MoveCover {...cover} />
      <CloseCover {...cover} />
    </>
  );
}

function OtherCover(props: TableDetailProps & { table: Table; session: TableSession }) {
  const { table, session, onOpen } = props;
  const { one } = useFloor();
  return (
    <>
      <Notice tone="warn" title={`Two tills seated this ${one}.`}>
        There is a second bill of {money(runningBill(session))}. It shows here once the first is
        closed.
      </Notice>
      <Button block icon="receipt" onClick={() => onOpen({ ...table, session })}>
        Open the second bill
      </Button>
    </>
  );
}

function Head({ table, onClose }: { table: Table; onClose: () => void }) {
  const { words } = useFloor();
  const { tone, icon } = STATUS[table.status];
  return (
    <header className="flex items-center gap-3.5 border-b border-line p-4 low:py-3">
      <CodeTile table={table} />
      <div className="min-w-0 flex-1">
        <h2 className="line-clamp-2 text-lg leading-tight font-bold wrap-anywhere">{table.name}</h2>
        <p className="mt-0.5 mb-1.5 text-xs wrap-anywhere text-muted">
          {table.zone} · {capacityLabel(table.seats, words)}
        </p>
        <Badge tone={tone} icon={icon}>
          {statusLabel(table.status, words)}
        </Badge>
      </div>
      <IconButton
        icon="x"
        size="sm"
        variant="plain"
        label="Close the details"
        className="self-start"
        onClick={onClose}
      />
    </header>
  );
}

export function TableDetail(props: TableDetailProps) {
  const { table, staff, onEdit, onDeselect } = props;
  const { one, isHotel } = useFloor();
  const room = table && isHotel && <RoomPanel room={table} onEdit={() => onEdit(table)} />;
  return (
    <aside
      aria-label={`Selected ${one}`}
      data-avoid-toasts={table?.id}
      className={cx(
        'flex w-[clamp(20rem,24vw,23rem)] shrink-0 flex-col border-l border-line bg-surface',
        table ? 'narrow:absolute narrow:z-2 narrow:inset-0 narrow:w-auto' : 'narrow:hidden',
      )}
    >
      {table ? (
        // Keyed, so that a destination typed for one cover never moves another.
        <ErrorBoundary key={`${table.id}/${table.session?.id}`}>
          <Head table={table} onClose={onDeselect} />
          <div className="flex min-h-0 flex-1 flex-col gap-3 overflow-x-hidden overflow-y-auto overscroll-contain p-4 low:gap-2.5 low:p-3">
            {!table.session && room}
            {table.booking && <BookingPanel booking={table.booking} />}
            {table.otherSessions?.map((session) => (
              <OtherCover key={session.id} {...props} table={table} session={session} />
            ))}
            <SpaceActions {...props} table={table} />
            {/* While guests are in the room, their bill comes first. */}
            {table.session && room}
          </div>
        </ErrorBoundary>
      ) : (
        <EmptyState
          icon="table"
          className="flex-1"
          title={`Select a ${one}`}
          detail={`Tap any ${one} to see its cover, bill and options.`}
        />
      )}
      <footer className="flex flex-wrap items-center gap-1.5 border-t border-line px-4 py-3">
        <h3 className="caption mr-1 text-muted">On shift</h3>
        {staff.slice(0, 6).map(({ id, name }) => (
          <Badge key={id} tone="muted">
            {name.split(' ')[0]}
          </Badge>
        ))}
      </footer>
    </aside>
  );
}
