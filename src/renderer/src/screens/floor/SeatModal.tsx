// Seats a party: how many they are and who serves them.
import type { Table } from '@shared/routes/tables';
import { useState } from 'react';
import { bookedLabel, capacityLabel, PartySize, partyLabel } from '../../features/spaces';
import { api } from '../../lib/api';
import { toast, useAction, useApp, useDraft, useLastValue } from '../../state';
import { cx, FormButtons, Modal, Notice, Select } from '../../ui';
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
  const bookedFor = table.booking ? ` · ${bookedLabel(table.booking)}` : '';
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
        <FormButtons loading={seat.busy} onClick={() => seat.run()} onCancel={onClose}>
          {words.occupy} and open the bill
        </FormButtons>
      }
    >
      <div className="flex flex-col gap-4">
        <PartySize
          label={`How many ${words.party}`}
          value={guests}
          onChange={(guests) => form.set({ guests })}
          max={Math.max(8, table.seats)}
          capacity={table.seats}
          className={cx('*:h-14 low:*:h-12', table.seats > 16 ? 'grid-cols-6' : 'grid-cols-4')}
        />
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
