// Checks guests into a free room: the stay, its price, the main guest and the documents.

import { ownBooking } from '@shared/booking';
import { dayString, guestTime, isoDay, todayIso } from '@shared/days';
import type { User } from '@shared/routes/staff';
import type { GuestDocumentInput } from '@shared/routes/stay';
import type { Table } from '@shared/routes/tables';
import { plural } from '@shared/words';
import { useState } from 'react';
import {
  bookedLabel,
  featureSummary,
  hasMistypedPrice,
  pricingOf,
  when,
} from '../../features/spaces';
import { api } from '../../lib/api';
import { money } from '../../lib/format';
import {
  AdditionsOf,
  toast,
  toastFailure,
  useAction,
  useApp,
  useDraft,
  useLastValue,
  useSaveAll,
} from '../../state';
import { Badge, FormButtons, Input, Modal, Panel, Select, useOverlayPresence } from '../../ui';
import { EstimateBox, estimateStay, GuestCount } from './check-in-parts';
import { inBatches, type PendingDocument } from './document-files';
import { CheckOutFields, GuestFields, PriceFields } from './fields';
import { PendingDocuments } from './GuestDocuments';
import {
  combine,
  DEFAULT_CHECK_OUT_TIME,
  guestTextsOf,
  type StayValues,
  toTerms,
} from './stay-form';

export interface CheckInModalProps {
  /** The modal is open while this is set. */
  table: Table | null;
  staff: Pick<User, 'id' | 'name'>[];
  onClose: () => void;
  onCheckedIn: (sessionId: string) => Promise<void>;
}

const PRICE_LABELS = {
  rate: 'Per night',
  extraPersonRate: 'Each extra person, per night',
  hourlyRate: 'Late check-out, per hour',
};

/** The form is unmounted once it has closed, so one guest's papers never reach the next check-in. */
export function CheckInModal(props: CheckInModalProps) {
  const open = props.table !== null;
  const room = useLastValue(props.table);
  const { mounted } = useOverlayPresence(open);
  return mounted && room && <CheckInForm key={room.id} {...props} room={room} open={open} />;
}

function initialValues(room: Table): StayValues {
  const { name, phone, until } = ownBooking(room.booking, Date.now()) ?? {};
  return {
    guests: Math.min(2, room.seats),
    day: until && until > Date.now() ? dayString(until) : isoDay(1, guestTime()),
    time: DEFAULT_CHECK_OUT_TIME,
    ...pricingOf(room),
    ...guestTextsOf({ guestName: name, guestPhone: phone }),
  };
}

const describeRoom = ({ zone, seats, rate, booking }: Table) =>
  [zone, `sleeps ${seats}`, rate > 0 && `${money(rate)} a night`, booking && bookedLabel(booking)]
    .filter(Boolean)
    .join(' · ');

/** Stores what didn't fit into the check-in request. The guests stay checked in if this fails. */
async function addRemaining(sessionId: string, batches: GuestDocumentInput[][]): Promise<void> {
  for (const batch of batches) {
    await api.stay.addDocuments(sessionId, batch).catch((error) => {
      toastFailure(error, `Could not save ${batch.length} of the documents.`);
    });
  }
}

function CheckInForm(props: CheckInModalProps & { room: Table; open: boolean }) {
  const { room, open, staff, onClose, onCheckedIn } = props;
  const form = useDraft(initialValues(room));
  const [serverId, setServerId] = useState(useApp((app) => app.user?.id ?? ''));
  const isTaxAdded = useApp(({ settings }) => settings?.taxInclusive === 0 && settings.taxRate > 0);
  const [documents, setDocuments] = useState<PendingDocument[]>([]);
  const { values } = form;
  const checkOutAt = combine(values);
  const isPast = checkOutAt !== null && checkOutAt <= Date.now();
  const estimate = checkOutAt === null ? null : estimateStay(values, room.seats, checkOutAt);
  const features = featureSummary(room.features, 6);

  const checkIn = useAction(
    async () => {
      const [first, ...remaining] = inBatches(documents.map(({ key, ...input }) => input));
      const { session } = await api.stay.checkIn({
        ...toTerms(values),
        tableId: room.id,
        serverId: serverId || null,
        checkOutAt,
        documents: first,
      });
      await addRemaining(session.id, remaining);
      return session;
    },
    {
      failure: 'Could not check the guests in.',
      async onDone({ id, guests }) {
        toast.success(
          `${plural(guests, 'guest')} checked in to ${room.code}.`,
          checkOutAt === null ? undefined : `Check-out ${when(checkOutAt)}.`,
        );
        await onCheckedIn(id);
      },
    },
  );
  const { additions, saveAll } = useSaveAll(() => open && checkIn.run());

  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissible={!checkIn.busy}
      size="xl"
      icon="bed"
      title={`Check in — ${room.name || room.code}`}
      subtitle={describeRoom(room)}
      footer={
        <>
          {estimate && (
            <p className="mr-auto text-muted">
              Estimated <b className="text-lg text-ink">{money(estimate.total)}</b> for{' '}
              {estimate.nights}
              {isTaxAdded && ', before tax'}
            </p>
          )}
          <FormButtons
            loading={checkIn.busy}
            onClick={saveAll}
            icon="check"
            disabled={isPast || hasMistypedPrice(values)}
            onCancel={onClose}
          >
            Check in and open the bill
          </FormButtons>
        </>
      }
    >
      {features.length > 0 && (
        <div className="mb-3 flex flex-wrap gap-1.5">
          {features.map((feature) => (
            <Badge key={feature} tone="muted">
              {feature}
            </Badge>
          ))}
        </div>
      )}
      {/* Locked while the request runs: a document added then would be left out. */}
      <div
        inert={checkIn.busy}
        // Filled by column, so that the guest's name is in view in a low window.
        className="grid grid-cols-1 gap-3 lg:grid-flow-col lg:grid-cols-2 lg:grid-rows-[auto_auto]"
      >
        <Panel icon="calendar" title="Guests and stay">
          <GuestCount {...form} capacity={room.seats} />
          <div className="grid grid-cols-2 gap-3 narrow:grid-cols-1">
            <Select
              label="Checked in by"
              value={serverId}
              onChange={({ target }) => setServerId(target.value)}
              options={[
                { value: '', label: 'Unassigned' },
                ...staff.map(({ id, name }) => ({ value: id, label: name })),
              ]}
            />
            <Input label="Checking in" disabled value={when(Date.now())} />
            <CheckOutFields
              {...form}
              minDay={todayIso()}
              error={isPast ? 'That is already past.' : null}
            />
          </div>
        </Panel>
        <Panel
          icon="tag"
          title="Price for this stay"
          note="Filled in from the room. Change it for a special rate — the room keeps its own price."
        >
          <PriceFields {...form} labels={PRICE_LABELS} />
          {estimate && <EstimateBox estimate={estimate} />}
        </Panel>
        <Panel icon="idcard" title="Guest details">
          <GuestFields {...form} />
        </Panel>
        <Panel
          icon="camera"
          title="ID proofs and guest photos"
          note="Kept with the stay. Webcam, files from this computer, or drag them in."
        >
          <AdditionsOf value={additions}>
            <PendingDocuments
              guestNames={values.guestName ? [values.guestName] : []}
              pending={documents}
              onPendingChange={setDocuments}
            />
          </AdditionsOf>
        </Panel>
      </div>
    </Modal>
  );
}
