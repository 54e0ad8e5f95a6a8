// Holds a space for a guest, or changes its booking.
import { dayStart, dayString, daysUntil, guestTime } from '@shared/days';
import type { Table } from '@shared/routes/tables';
import { plural } from '@shared/words';
import { capacityLabel, statusLabel } from '../../features/spaces';
import { api } from '../../lib/api';
import { toast, useAction, useDraft, useLastValue } from '../../state';
import { Badge, Form, FormButtons, Input, Modal } from '../../ui';
import { useFloor } from './use-floor';

interface BookModalProps {
  table: Table | null;
  onClose: () => void;
  onBooked: () => Promise<void>;
}

export function BookModal(props: BookModalProps) {
  const table = useLastValue(props.table);
  return table && <BookForm {...props} table={table} open={props.table !== null} />;
}

function BookForm(props: BookModalProps & { table: Table; open: boolean }) {
  const { table, open, onClose, onBooked } = props;
  const { words } = useFloor();
  const { booking } = table;
  const form = useDraft(
    {
      name: booking?.name ?? '',
      phone: booking?.phone ?? '',
      from: dayString(booking?.from || guestTime()),
      until: booking?.until ? dayString(booking.until) : '',
      note: booking?.note ?? '',
    },
    { id: table.id, open },
  );
  const { name, phone, from, until, note } = form.values;
  const nights = from && until ? daysUntil(until, dayStart(from)) : null;
  const leavesBeforeArrival = nights !== null && nights < 0;

  const save = useAction(
    () =>
      api.tables.book({
        tableId: table.id,
        name,
        phone: phone || null,
        from: from ? dayStart(from) : null,
        until: until ? dayStart(until) : null,
        note: note || null,
      }),
    {
      failure: 'Could not save the booking.',
      async onDone() {
        // The board would still offer the space as free.
        await onBooked();
        const reserved = statusLabel('reserved', words).toLowerCase();
        toast.success(`${table.code} ${reserved} for ${name.trim()}.`);
        onClose();
      },
    },
  );

  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissible={!save.busy}
      size="sm"
      icon="calendar"
      title={`${words.hold ?? 'Reserve'} — ${table.code}`}
      subtitle={`${table.name} · ${table.zone} · ${capacityLabel(table.seats, words)}`}
      footer={
        <FormButtons
          loading={save.busy}
          form="booking"
          icon="check"
          disabled={name.trim().length < 2 || leavesBeforeArrival}
          onCancel={onClose}
        >
          Save booking
        </FormButtons>
      }
    >
      <Form
        id="booking"
        noValidate
        className="flex flex-col gap-4"
        onSubmit={() => void save.run()}
      >
        <Input
          label="Guest name"
          icon="user"
          data-scan="refuse"
          data-autofocus
          {...form.field('name')}
        />
        <Input
          label="Phone"
          icon="phone"
          type="tel"
          data-scan="refuse"
          value={phone}
          onChange={({ target }) =>
            form.set({ phone: target.value.replace(/[^\d+\s-]/g, '').slice(0, 20) })
          }
        />
        <div className="grid grid-cols-2 gap-x-3 gap-y-2">
          <Input label="Arriving" type="date" {...form.field('from')} />
          <Input
            label="Leaving"
            type="date"
            min={from || undefined}
            error={leavesBeforeArrival ? 'Before the arrival date.' : null}
            {...form.field('until')}
          />
          {nights !== null && !leavesBeforeArrival && (
            <Badge tone="info">{nights === 0 ? 'Same-day stay' : plural(nights, 'night')}</Badge>
          )}
        </div>
        <Input
          label="Note (optional)"
          placeholder="e.g. late arrival, extra bed"
          data-scan="refuse"
          maxLength={200}
          {...form.field('note')}
        />
      </Form>
    </Modal>
  );
}
