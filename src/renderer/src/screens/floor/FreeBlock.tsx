// The detail pane's buttons for a space without a cover: seat, clean, book, edit and remove.
import type { Table } from '@shared/routes/tables';
import { api } from '../../lib/api';
import { confirm, toast, useAction } from '../../state';
import { Button } from '../../ui';
import { useFloor, useSetStatus } from './use-floor';

export interface FreeBlockProps {
  table: Table;
  reload: () => Promise<void>;
  onOpen: (table: Table) => void;
  onEdit: (table: Table) => void;
  onBook: (table: Table) => void;
}

export function FreeBlock({ table, reload, onOpen, onEdit, onBook }: FreeBlockProps) {
  const { words, one, isHotel, canEdit } = useFloor();
  const setStatus = useSetStatus(reload);
  const remove = useAction(() => api.tables.delete(table.id), {
    failure: 'Could not remove it.',
    async onDone() {
      await reload();
      toast.success(`${table.code} removed.`);
    },
  });

  async function askToRemove() {
    const isConfirmed = await confirm({
      title: `Remove ${table.code}?`,
      message: `This ${one} disappears from the board. Past bills that used it are untouched.`,
      confirmLabel: 'Remove',
      tone: 'danger',
    });
    if (isConfirmed) await remove.run();
  }

  const release = { loading: setStatus.busy, onClick: () => setStatus.run(table, 'available') };
  const isReserved = table.status === 'reserved';
  return (
    <>
      <Button block size="lg" variant="primary" icon="users" onClick={() => onOpen(table)}>
        {words.occupy}
      </Button>
      {table.status === 'needs_bussing' &&
        (isHotel && !table.isDirtyTable ? (
          <Button block icon="sparkle" onClick={() => onOpen(table)}>
            Open housekeeping
          </Button>
        ) : (
          <Button block icon="sparkle" {...release}>
            Mark clean
          </Button>
        ))}
      <Button block icon="calendar" onClick={() => onBook(table)}>
        {isReserved || table.booking ? 'Change the booking' : (words.hold ?? 'Hold as reserved')}
      </Button>
      {isReserved && (
        <Button block icon="undo" {...release}>
          {words.hold ? 'Release the booking' : 'Release reservation'}
        </Button>
      )}
      {canEdit && (
        <div className="mt-auto grid grid-cols-2 gap-2.5 pt-2">
          <Button icon="pencil" onClick={() => onEdit(table)}>
            {isHotel ? 'Edit room' : 'Edit'}
          </Button>
          <Button icon="trash" variant="danger" loading={remove.busy} onClick={askToRemove}>
            Remove
          </Button>
        </div>
      )}
    </>
  );
}
