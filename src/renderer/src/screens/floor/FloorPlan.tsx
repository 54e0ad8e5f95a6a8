// The live board of tables, rooms, studios or bays, with the selected one's detail beside it.
import { sumOf } from '@shared/numbers';
import type { Table } from '@shared/routes/tables';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { openBill } from '../../features/cart/open-bill';
import { partyLabel } from '../../features/spaces';
import { toast, useLastChoice, useLoad, useOpened } from '../../state';
import { Button, IconButton, Loaded, Page } from '../../ui';
import { CheckInModal } from '../hotel';
import { BoardFilters } from './BoardFilters';
import { BookModal } from './BookModal';
import {
  type BoardFilter,
  countIn,
  countTaken,
  findFree,
  groupByZone,
  loadBoard,
  takenLabel,
  type Zone,
} from './board';
import { EmptyBoard } from './EmptyBoard';
import { BulkRoomEditor } from './editor/BulkRoomEditor';
import type { EditorTarget } from './editor/layout';
import { TableEditor } from './editor/TableEditor';
import { SeatModal } from './SeatModal';
import { TableCard } from './TableCard';
import { TableDetail } from './TableDetail';
import { useFloor, useSetStatus } from './use-floor';
import { BoardPlaceholder, ZoneSection } from './ZoneSection';

const POLL_MS = 3000;

function BoardSummary({ tables }: { tables: readonly Table[] }) {
  const { words, many, isHotel } = useFloor();
  const guests = sumOf(tables, ({ session }) => session?.guests ?? 0);
  const total = `${tables.length} ${many}`;
  const spaces = isHotel
    ? `${countIn(tables, 'available')} of ${total} free · ${takenLabel(tables, words)}`
    : `${countTaken(tables)} of ${total} in service`;
  // A non-breaking space keeps each count on the line of its word.
  return `${spaces} · ${partyLabel(guests, words)} in`.replace(/(\d) /g, '$1\u00a0');
}

export function FloorPlan() {
  const { words, one, many, isHotel, canEdit } = useFloor();
  const navigate = useNavigate();
  const board = useLoad(loadBoard, [], { pollMs: POLL_MS });
  // Every poll renders the page again, which keeps the times current.
  const now = Date.now();
  const setStatus = useSetStatus(board.refresh);
  const [filter, setFilter] = useState<BoardFilter>({ zone: null, status: null });
  const [selectedId, setSelectedId] = useState<string | null>(null);
  // The forms keep the records that they were opened with, so polling never changes them.
  const [seating, seat, closeSeating] = useOpened<Table>();
  const [booking, book, closeBooking] = useOpened<Table>();
  const [editing, openEditor, closeEditor] = useOpened<EditorTarget>();
  const [bulkZone, editZone, closeZone] = useOpened<Zone>();
  /** Call for each tap on a space. What is still on its way for another one must not open. */
  const choose = useLastChoice();

  const { tables = [], staff = [] } = board.data ?? {};
  const zones = groupByZone(tables);
  const selected = tables.find(({ id }) => id === selectedId) ?? null;
  const isShown = ({ zone, status }: Table) =>
    (filter.zone ?? zone) === zone && (filter.status ?? status) === status;

  const edit = (table: Table | null, zone?: string) =>
    openEditor({ table, zone, zones: zones.map(({ name }) => name) });

  function select(id: string | null) {
    choose(id);
    setSelectedId(id);
  }

  async function openCover(sessionId: string, isLastChoice: () => boolean) {
    if ((await openBill({ sessionId })) && isLastChoice()) await navigate('/sell');
    else await board.refresh();
  }

  async function openTable(table: Table) {
    const isLastChoice = choose(table.id);
    // The cover comes first: another till may have marked the room for cleaning with guests in it.
    if (table.session) await openCover(table.session.id, isLastChoice);
    else if (isHotel && table.status === 'needs_bussing' && !table.isDirtyTable) {
      await navigate('/housekeeping');
    } else seat(table);
  }

  async function cleanAndOpen(table: Table) {
    const isLastChoice = choose(table.id);
    if ((await setStatus.run(table, 'available')) && isLastChoice()) seat(table);
  }

  /** The form stays until the bill opens, because the board would still offer the space as free. */
  async function onSeated(sessionId: string) {
    await openCover(sessionId, choose(sessionId));
    closeSeating();
  }

  function seatAnywhere() {
    // A hotel's restaurant has the rooms on its board, too. Only these have a price.
    const free = findFree(tables.filter(({ rate }) => rate > 0 === isHotel)) ?? findFree(tables);
    if (free) {
      seat(free);
    } else if (tables.length > 0) {
      toast.warn(`Every ${one} is in use.`, `Close a bill to free one, or add another ${one}.`);
    } else {
      toast.warn(`No ${many} yet.`, `Add your first ${one} and it will appear on the board.`);
      if (canEdit) edit(null);
    }
  }

  const renderCard = (table: Table) => (
    <TableCard
      key={table.id}
      table={table}
      mergedInto={table.mergedInto && tables.find(({ id }) => id === table.mergedInto)?.code}
      now={now}
      isSelected={table === selected}
      onSelect={() => select(table.id)}
      onOpen={() => openTable(table)}
      onCleanAndOpen={() => cleanAndOpen(table)}
    />
  );

  return (
    <div className="relative flex min-h-0 flex-1">
      <div className="flex min-w-0 flex-1 flex-col">
        <Page
          crumbs={false}
          eyebrow="Live floor"
          title={isHotel ? `${words.many} by floor` : `Floor & ${many}`}
          subtitle={board.data ? <BoardSummary tables={tables} /> : '\u00a0'}
          actions={
            <>
              <IconButton icon="refresh" label="Refresh" onClick={() => board.reload()} />
              {canEdit && (
                <Button icon="plus" disabled={!board.data} onClick={() => edit(null)}>
                  Add {many}
                </Button>
              )}
              <Button variant="primary" icon="users" disabled={!board.data} onClick={seatAnywhere}>
                {words.occupy}
              </Button>
            </>
          }
          toolbar={
            tables.length > 0 && (
              <BoardFilters tables={tables} zones={zones} value={filter} onChange={setFilter} />
            )
          }
          className="scroll-pt-11 gap-3!"
          bodyKey={`${filter.zone}/${filter.status}`}
        >
          <Loaded
            load={board}
            placeholder={<BoardPlaceholder />}
            isEmpty={() => !tables.some(isShown)}
            empty={
              <EmptyBoard
                filter={filter}
                hasSpaces={tables.length > 0}
                onAdd={() => edit(null)}
                reload={board.refresh}
              />
            }
          >
            {() =>
              zones
                .filter((zone) => zone.tables.some(isShown))
                .map((zone) => (
                  <ZoneSection
                    key={zone.name}
                    zone={zone}
                    onAdd={() => edit(null, zone.name)}
                    onEditAll={() => editZone(zone)}
                  >
                    {zone.tables.filter(isShown).map(renderCard)}
                  </ZoneSection>
                ))
            }
          </Loaded>
        </Page>
      </div>

      <TableDetail
        table={selected}
        staff={staff}
        now={now}
        reload={board.refresh}
        onOpen={openTable}
        onEdit={edit}
        onBook={book}
        choose={choose}
        onDeselect={() => select(null)}
      />

      {isHotel ? (
        <CheckInModal table={seating} staff={staff} onClose={closeSeating} onCheckedIn={onSeated} />
      ) : (
        <SeatModal table={seating} staff={staff} onClose={closeSeating} onSeated={onSeated} />
      )}
      <BookModal table={booking} onClose={closeBooking} onBooked={board.refresh} />
      <TableEditor target={editing} onClose={closeEditor} onSaved={board.refresh} />
      <BulkRoomEditor zone={bulkZone} onClose={closeZone} onSaved={board.refresh} />
    </div>
  );
}
