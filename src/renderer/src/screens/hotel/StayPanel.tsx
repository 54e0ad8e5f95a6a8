// The running stay of a room, in the floor plan's detail pane: its terms, charges and documents.
import type { StayDetail, StayPatch } from '@shared/routes/stay';
import type { Stay, TableSession } from '@shared/routes/tables';
import { useState } from 'react';
import { changeStayBill } from '../../features/cart/open-bill';
import { api, quiet } from '../../lib/api';
import { money } from '../../lib/format';
import { type Action, toast, useAction, useLoad } from '../../state';
import { AmountRow, Button, Loaded, Panel, SkeletonRows } from '../../ui';
import { ChangeStayModal } from './ChangeStayModal';
import { SavedDocuments } from './GuestDocuments';
import { StayCard } from './StayCard';

/**
 * The amounts can change with time alone, for instance when the check-out passes, so the detail is
 * read again every minute even if nothing else changes.
 */
const POLL_MS = 60_000;

/**
 * The board owns `session` and `stay`, and the panel loads the charges and documents itself. A
 * change is sent through `update`, its new charges are put into the loaded detail, and `onChanged`
 * then has the board read again. The new `stay` is among the values the detail load depends on, so
 * the remaining figures follow from there.
 */
export interface StayPanelProps {
  roomCode: string;
  session: TableSession;
  stay: Stay;
  /** Allows removing stored documents. */
  canEdit: boolean;
  /** Reads the board again, which brings the new `session` and `stay`. */
  onChanged: () => Promise<void>;
  checkOut: Action<[]>;
}

/**
 * The upper part lists what the room costs, the lower part how the whole bill stands. Lines for
 * zero amounts are left out, apart from the room total, which is always shown.
 */
function Charges({ detail }: { detail: StayDetail }) {
  const { charges, billed, settled, owed, unbilled, refunded } = detail;
  // What is on the bill plus what is not on it yet, less what was given back: billed 5000,
  // unbilled 2000 and refunded 1000 make 6000. The `total` inside the list of lines below is a
  // different one, the amount of a single line.
  const total = billed + unbilled - refunded;
  return (
    <Panel dense title="Room charges so far">
      {charges.lines.length === 0 && (
        <p className="text-xs text-muted">No price is set for this stay. Set one under Change.</p>
      )}
      <dl className="flex flex-col gap-1.5 text-xs">
        {charges.lines.map(({ key, name, total }) => (
          <AmountRow key={key} label={name} value={money(total)} />
        ))}
        <AmountRow kind="total" label="Room total" value={money(charges.total)} />
        {total !== 0 && <AmountRow label="Whole bill, with room service" value={money(total)} />}
        {settled > 0 && <AmountRow label="Settled already" value={money(settled)} />}
        {owed > 0 && <AmountRow label="On pay later" value={money(owed)} />}
      </dl>
    </Panel>
  );
}

export function StayPanel(props: StayPanelProps) {
  const { roomCode, session, stay, canEdit, onChanged, checkOut } = props;
  // Whether the change form is open. The card's Change button opens it; cancelling or a successful
  // save closes it.
  const [isChanging, setChanging] = useState(false);
  // The bill counts too: the board adds late hours to it, and another till can settle it.
  const detail = useLoad(
    () => quiet('stay:detail', { sessionId: session.id }),
    [session.id, session.guests, session.total, session.unsettledOrderId, stay],
    { pollMs: POLL_MS },
  );

  // Shared by the card's buttons, its switch and the change form, so a save from one of them shows
  // as busy in the others. The message plays no part in the request; it is an argument so that
  // `onDone` receives the wording that belongs to this very run.
  const update = useAction(
    (patch: StayPatch, _message: string) =>
      changeStayBill(session.id, () => api.stay.update(session.id, patch)),
    {
      failure: 'Could not change the stay.',
      async onDone({ charges }, _patch, message) {
        // Shows the new charges without waiting for the board. Only this part is replaced, so the
        // documents and the bill's figures keep their loaded values until the next load.
        detail.setData((current) => ({ ...current, charges }));
        // Stays busy until then, because the next "+1 hour" counts from the board's record.
        await onChanged();
        // Comes after the board was read, so the message appears when the card already shows the
        // new terms.
        toast.success(message);
      },
    },
  );

  // The form closes only after a successful save. After a failure it stays open with what was
  // typed, and can be sent again.
  async function save(patch: StayPatch) {
    if (await update.run(patch, 'Stay updated.')) setChanging(false);
  }

  return (
    <>
      <StayCard
        session={session}
        stay={stay}
        detail={detail.data}
        update={update}
        onChange={() => setChanging(true)}
      />
      <Loaded load={detail} placeholder={<SkeletonRows count={2} rowClassName="h-32" />}>
        {(loaded) => (
          <>
            <Charges detail={loaded} />
            <Panel dense title={`Documents (${loaded.documents.length})`}>
              <SavedDocuments
                sessionId={session.id}
                guestNames={stay.guestName ? [stay.guestName] : []}
                saved={loaded.documents}
                canRemove={canEdit}
                onSaved={(change) => {
                  // The change is applied to the newest documents, as the picker's list expects,
                  // and leaves the charges untouched.
                  detail.setData((current) => ({
                    ...current,
                    documents: change(current.documents),
                  }));
                  // Not awaited: the list above is already up to date, and the picker need not
                  // wait for the board.
                  void onChanged();
                }}
              />
            </Panel>
          </>
        )}
      </Loaded>
      {/* Sticky, so that checking out never needs scrolling past the documents. */}
      <div className="sticky -bottom-4 -my-2.5 bg-surface py-2.5 low:-bottom-3">
        <Button
          block
          variant="primary"
          icon="receipt"
          className="h-12!"
          loading={checkOut.busy}
          onClick={checkOut.run}
        >
          Check out and settle the bill
        </Button>
      </div>
      <ChangeStayModal
        open={isChanging}
        roomCode={roomCode}
        session={session}
        stay={stay}
        billedNights={detail.data?.billedNights ?? 0}
        busy={update.busy}
        onClose={() => setChanging(false)}
        onSave={save}
      />
    </>
  );
}
