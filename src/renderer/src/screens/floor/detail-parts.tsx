// The boxes of the detail pane that only show facts: a room and a booking.
import type { Booking, Table } from '@shared/routes/tables';
import { featureSummary, statusLabel, stayLabel } from '../../features/spaces';
import { money } from '../../lib/format';
import { Badge, Button, Fact, Icon, Panel } from '../../ui';
import { useFloor } from './use-floor';

export function RoomPanel({ room, onEdit }: { room: Table; onEdit: () => void }) {
  const { canEdit } = useFloor();
  const features = featureSummary(room.features, 20);
  const price = (amount: number, unset = '—') => (amount > 0 ? money(amount) : unset);
  return (
    <Panel
      dense
      title="Room"
      aside={
        canEdit && (
          <Button size="sm" variant="plain" icon="pencil" className="-mr-2" onClick={onEdit}>
            Edit room
          </Button>
        )
      }
    >
      <dl className="flex flex-wrap justify-between gap-1.5">
        <Fact label="Night" value={price(room.rate, 'Not set')} />
        <Fact label="Extra guest" value={price(room.extraPersonRate)} />
        <Fact label="Late / hour" value={price(room.hourlyRate)} />
      </dl>
      {features.length > 0 && (
        <div className="flex flex-wrap gap-1.5">
          {features.map((feature) => (
            <Badge key={feature} tone="muted" className="bg-surface">
              {feature}
            </Badge>
          ))}
        </div>
      )}
    </Panel>
  );
}

export function BookingPanel({ booking }: { booking: Booking }) {
  const { words } = useFloor();
  return (
    <section className="rounded-card border border-info/25 bg-info-soft p-3.5 wrap-anywhere">
      <h3 className="caption flex items-center gap-1.5 text-info">
        <Icon name="calendar" size={14} />
        {statusLabel('reserved', words)} for
      </h3>
      <p className="mt-1.5 text-base font-bold">{booking.name}</p>
      {booking.phone && <p data-selectable>{booking.phone}</p>}
      <p>{stayLabel(booking)}</p>
      {booking.note && <p className="mt-1.5 italic">“{booking.note}”</p>}
    </section>
  );
}
