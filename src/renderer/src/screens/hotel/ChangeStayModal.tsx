// Changes a running stay: its check-out, guests, prices and the main guest's details.

import { dayString } from '@shared/days';
import type { StayPatch } from '@shared/routes/stay';
import type { Stay, TableSession } from '@shared/routes/tables';
import { MAX_STAY_GUESTS, nightsBetween } from '@shared/stay';
import { plural } from '@shared/words';
import { hasMistypedPrice, parsePricing, pricingOf, Stepper, when } from '../../features/spaces';
import { useDraft } from '../../state';
import { FormButtons, Modal, Notice } from '../../ui';
import { CheckOutFields, GuestFields, PriceFields, THREE_COLUMNS } from './fields';
import {
  combine,
  DEFAULT_CHECK_OUT_TIME,
  guestTextsOf,
  type StayValues,
  splitTime,
  toTerms,
} from './stay-form';

const PRICE_LABELS = {
  rate: 'Per night',
  extraPersonRate: 'Extra person, per night',
  hourlyRate: 'Late, per hour',
};

interface ChangeStayModalProps {
  open: boolean;
  roomCode: string;
  session: TableSession;
  stay: Stay;
  /** Nights on settled bills. */
  billedNights: number;
  busy: boolean;
  onClose: () => void;
  onSave: (patch: StayPatch) => void;
}

export function ChangeStayModal(props: ChangeStayModalProps) {
  const { open, roomCode, session, stay, billedNights, busy, onClose, onSave } = props;
  const form = useDraft<StayValues>(
    {
      ...(stay.checkOutAt ? splitTime(stay.checkOutAt) : { day: '', time: DEFAULT_CHECK_OUT_TIME }),
      guests: session.guests,
      ...pricingOf(stay),
      ...guestTextsOf(stay),
    },
    { id: session.id, open },
  );
  const { values, edits } = form;
  // The fields drop the seconds, so an untouched check-out is not read back from them.
  const checkOutAt = 'day' in edits || 'time' in edits ? combine(values) : stay.checkOutAt;
  const isTooEarly = checkOutAt !== null && checkOutAt <= session.openedAt;
  const isCleared = checkOutAt === null && stay.checkOutAt !== null;

  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissible={!busy}
      icon="calendar"
      title={`Change the stay — ${roomCode}`}
      subtitle={`Checked in ${when(session.openedAt)}`}
      footer={
        <FormButtons
          loading={busy}
          onClick={() => onSave({ ...toTerms(values), checkOutAt })}
          icon="check"
          disabled={isTooEarly || isCleared || hasMistypedPrice(values)}
          onCancel={onClose}
        >
          Save and update the bill
        </FormButtons>
      }
    >
      <div className="flex flex-col gap-4">
        <div>
          <div className={THREE_COLUMNS}>
            <CheckOutFields
              {...form}
              minDay={dayString(session.openedAt)}
              error={isTooEarly ? 'That is before the check-in.' : null}
            />
            <Stepper
              label="Guests"
              min={1}
              max={MAX_STAY_GUESTS}
              value={values.guests}
              onChange={(guests) => form.set({ guests })}
            />
          </div>
          {checkOutAt !== null && (
            <p className="mt-2 text-xs font-semibold text-brand-ink">
              {plural(nightsBetween(session.openedAt, checkOutAt), 'night')} in total
            </p>
          )}
        </div>
        <PriceFields {...form} labels={PRICE_LABELS} />
        {billedNights > 0 && parsePricing(values).rate !== stay.rate && (
          <Notice tone="warn">
            Nights already settled keep their price. Add the difference to the bill by hand.
          </Notice>
        )}
        <GuestFields {...form} storedIdType={stay.idType} />
      </div>
    </Modal>
  );
}
