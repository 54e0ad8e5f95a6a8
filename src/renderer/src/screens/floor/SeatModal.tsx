// Seats a party: how many they are and who serves them.
import type { Table } from '@shared/routes/tables';
import { useState } from 'react';
import { capacityLabel, FormButtons, partyLabel } from '../../features/spaces';
import { api } from '../../lib/api';
import { toast, useAction, useApp, useDraft, useLastValue } from '../../state';
import { cx, Modal, Notice, Select } from '../../ui';
import type { Board } from './board';
import { useFloor } from './use-floor';

interface SeatModalProps {
  table: Table | null;
  staff: Board['staff'];
  onClose: () => void;
  onSeated: (sessionId: string) => Promise<void>;
}

export function SeatModal(props: SeatModalProps) {
  const table = useLastValue(props.table);
  return table && <SeatForm {...props} table={table} open={props.table !== null} />;
}

function SeatForm(props: SeatModalProps & { table: Table; open: boolean }) {
  const { table, open, staff, onClose, onSeated } = props;
  const { words, one } = useFloor();
  const form = useDraft({ guests: Math.min(2, table.seats) }, { id: table.id, open });
  const { guests } = form.values;
  // Kept from one party to the next.
  const [serverId, setServerId] = useState(useApp((app) => app.user?.id ?? ''));

  const seat = useAction(() => api.tables.seat(table.id, guests, serverId || null), {
    failure: 'Could not seat this party.',
    async onDone(cover) {
      await onSeated(cover.id);
      // The cover's own count: another till may have seated this space first.
      toast.success(`${partyLabel(cover.guests, words)} in at ${table.code}.`);
    },
  });

  const capacity = capacityLabel(table.seats, words);
  const bookedFor = table.booking ? ` · booked for ${table.booking.name}` : '';
  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissible={!seat.busy}
      size="sm"
      icon="users"
      title={`${words.occupy} — ${table.code}`}
      subtitle={`${table.name} · ${table.zone} · ${capacity}${bookedFor}`}
      footer={
        <FormButtons action={seat} onCancel={onClose}>
          {words.occupy} and open the bill
        </FormButtons>
      }
    >
      <div className="flex flex-col gap-4">
        <fieldset>
          <legend className="mb-1.5 text-xs font-semibold text-muted">
            How many {words.party}
          </legend>
          <div className={cx('grid gap-2', table.seats > 16 ? 'grid-cols-6' : 'grid-cols-4')}>
            {Array.from({ length: Math.max(8, table.seats) }, (_, i) => i + 1).map((count) => (
              <button
                key={count}
                type="button"
                aria-pressed={count === guests}
                onClick={() => form.set({ guests: count })}
                className={cx(
                  'control press h-14 rounded-field border text-xl font-bold low:h-12',
                  count === guests && 'border-brand bg-brand text-on-brand',
                  count !== guests && 'border-line hover:bg-raised',
                  count !== guests && count > table.seats && 'border-dashed text-muted',
                )}
              >
                {count}
              </button>
            ))}
          </div>
        </fieldset>
        {guests > table.seats && (
          <Notice tone="warn">
            That is more than this {one} holds ({capacity}).
          </Notice>
        )}
        <Select
          label="Server"
          value={serverId}
          onChange={({ target }) => setServerId(target.value)}
          options={[
            { value: '', label: 'Unassigned' },
            ...staff.map(({ id, name }) => ({ value: id, label: name })),
          ]}
        />
      </div>
    </Modal>
  );
}
