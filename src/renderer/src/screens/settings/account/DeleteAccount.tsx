// Books the closure of the shop's online account, and takes the booking back.
import type { ClosureStatus } from '@shared/routes/vendor';
import { useState } from 'react';
import { api } from '../../../lib/api';
import { date, toTimestamp } from '../../../lib/format';
import { toast, useAction, useLoad } from '../../../state';
import { Button, Notice, SettingsCard, Spinner } from '../../../ui';
import { ConfirmDeletion } from './ConfirmDeletion';
import { RETRY } from './parts';

/**
 * Loads the closure status and lets it decide what the card offers: a delete button, a notice with
 * a way to keep the account, or the reasons why it cannot be deleted yet. Booking in the dialog
 * and cancelling in the notice both return a new status, which is written into the same loaded
 * value, so button, notice and dialog change together. Closing the dialog without a result
 * refreshes the status.
 */
export function DeleteAccount() {
  const load = useLoad(api.closure.status, [], RETRY);
  const { error, loading, reload } = load;
  // Ignores old data during a load or after an error, so the delete button and the dialog depend
  // on a status that was read successfully.
  const status = error || loading ? undefined : load.data;
  const [isAsking, setAsking] = useState(false);
  return (
    <SettingsCard
      wide
      tone="danger"
      icon="trash"
      title="Delete POS account"
      description="Closes this shop's online account for good: every till on it stops and the owner's sign-in is removed. You confirm with a code sent to the registered email address, and the account stays active until the closing date."
      aside={
        status?.available &&
        !status.scheduled && (
          <Button
            variant="danger"
            icon="trash"
            disabled={Boolean(status.blockers?.length)}
            onClick={() => setAsking(true)}
          >
            Delete POS account
          </Button>
        )
      }
    >
      {loading && <Spinner className="text-muted" />}
      {!loading && error && (
        <Notice
          tone="warn"
          title={error}
          action={
            <Button size="sm" icon="refresh" onClick={reload}>
              Try again
            </Button>
          }
        />
      )}
      {status && <Closure status={status} onChange={load.setData} />}
      {status && (
        <ConfirmDeletion
          open={isAsking}
          status={status}
          onClose={() => {
            setAsking(false);
            // A confirmation whose response was lost has still scheduled the closure.
            void load.refresh();
          }}
          onScheduled={(scheduled) => {
            // The new status has `scheduled` set, which takes the delete button away and brings up
            // the notice with 'Keep my account'.
            load.setData(scheduled);
            setAsking(false);
          }}
        />
      )}
    </SettingsCard>
  );
}

interface ClosureProps {
  status: ClosureStatus;
  onChange: (status: ClosureStatus) => void;
}

/**
 * The cases are tested in order: no online account, closure booked, then blockers. If none
 * applies, the body of the card stays empty and only the delete button is offered.
 */
function Closure({ status, onChange }: ClosureProps) {
  // The list may be absent from the status, which is treated the same as having no blockers.
  const blockers = status.blockers ?? [];
  const keep = useAction(() => api.closure.cancel(), {
    failure: 'Could not keep the account.',
    // Runs only after the server has cancelled the booking. `onChange` replaces the status, so the
    // deletion notice goes away without a reload.
    onDone(kept) {
      onChange(kept);
      toast.success('Your account will not be deleted.', 'Everything carries on as normal.');
    },
  });

  if (!status.available) {
    return (
      <p className="text-sm text-muted">
        This till is not connected to an online account, so there is no account to delete from here.
      </p>
    );
  }
  // Tested before the blockers, so a booked closure can be taken back even if the status also
  // lists reasons against deletion.
  if (status.scheduled) {
    return (
      <Notice
        tone="danger"
        title={`Your account will be deleted on ${date(toTimestamp(status.effectiveAt))}`}
        action={
          <Button variant="primary" icon="check" loading={keep.busy} onClick={() => keep.run()}>
            Keep my account
          </Button>
        }
      >
        Until then everything works as normal. After that date the tills stop and cannot be signed
        in again.
      </Notice>
    );
  }
  // With no blockers this gives false, which React renders as nothing. Each reason is its own key,
  // so the texts must differ from one another.
  return (
    blockers.length > 0 && (
      <Notice tone="warn" title="The account cannot be deleted yet">
        {blockers.map((blocker) => (
          <p key={blocker}>{blocker}</p>
        ))}
      </Notice>
    )
  );
}
