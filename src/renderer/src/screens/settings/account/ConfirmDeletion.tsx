// The two steps of closing the account: acknowledging what it does, then the e-mailed code.
import type { ClosureStatus } from '@shared/routes/vendor';
import { digitsOf } from '@shared/values';
import { useRef } from 'react';
import { api } from '../../../lib/api';
import { date, toTimestamp } from '../../../lib/format';
import { toast, useAction, useDraft } from '../../../state';
import { Button, Checkbox, cx, Icon, Input, Modal } from '../../../ui';
import { ErrorLine } from './parts';

/**
 * A dialog takes the user through two steps kept in one draft. While `sentTo` is null it lists the
 * consequences and waits for the tick; once a code has been requested, `sentTo` holds the address
 * and the code field takes over. Sending, resending and confirming share a single action, so they
 * have one busy flag and one error line, and the dialog cannot be dismissed while a request runs.
 * A successful confirmation hands the new status to the owner, which is responsible for closing
 * the dialog.
 */
interface ConfirmDeletionProps {
  open: boolean;
  status: ClosureStatus;
  onClose: () => void;
  onScheduled: (status: ClosureStatus) => void;
}

/**
 * Typed text is reduced to digits and cut to this length, and Confirm stays disabled until exactly
 * this many are there: '123 456' becomes '123456' and enables it, '12345' does not.
 */
const CODE_LENGTH = 6;

export function ConfirmDeletion({ open, status, onClose, onScheduled }: ConfirmDeletionProps) {
  // `sentTo` is both the address shown and the marker for the step, so there is no separate step
  // number to keep in line with it.
  const form = useDraft(
    { isAcknowledged: false, sentTo: null as string | null, code: '' },
    { open },
  );
  const { isAcknowledged, sentTo, code } = form.values;
  // Lets a failed confirmation put the selection back in the code field.
  const codeField = useRef<HTMLInputElement>(null);
  // Null when the status carries no closing date. The subtitle is then left out and the first
  // consequence says 'the closing date' instead of a day.
  const closesOn = status.wouldCloseAt ? date(toTimestamp(status.wouldCloseAt)) : null;

  // Used for the first code and for sending it again. Setting `sentTo` is what moves the dialog to
  // the second step; a repeat leaves the digits already typed in place.
  async function sendCode() {
    // A rejected request leaves here before the draft changes, so a first attempt that fails stays
    // on the first step. A throttled one still goes on, because a code was sent a moment ago and
    // can be entered.
    const { sentTo, throttled } = await api.closure.request();
    form.set({ sentTo });
    toast.info(throttled ? 'A code was sent a moment ago.' : 'Code sent.', `Check ${sentTo}.`);
  }

  async function confirmCode() {
    // If this rejects, neither the toast nor `onScheduled` runs, so the owner hears only of a
    // closure that the server has confirmed.
    const scheduled = await api.closure.confirm(code);
    toast.warn(
      'Account deletion is scheduled.',
      `It closes on ${date(toTimestamp(scheduled.effectiveAt))}. You can keep it until then.`,
    );
    // Passes on the server's own answer, so the owner can show the booked closure without loading
    // the status again.
    onScheduled(scheduled);
  }

  // The action receives the step as its argument, so `run(sendCode)` and `run(confirmCode)` cannot
  // show two separate errors or busy states. The message appears in the dialog's own error line,
  // beside the field it concerns.
  const { run, busy, error, clearError } = useAction((step: () => Promise<void>) => step(), {
    failure: false,
  });

  // Not on Enter: the field accepts a burst of digits, so a stray scan would confirm.
  async function submitCode() {
    // `run` gives a falsy result when the step fails. Selecting the rejected code means that the
    // next digit typed replaces it; otherwise the field would still hold six digits and cut off
    // anything added at the end.
    if (!(await run(confirmCode))) codeField.current?.select();
  }

  // `DeleteAccount` keeps this component mounted while it is closed, so an old error would still
  // be there at the next opening if it were not cleared.
  function close() {
    clearError();
    onClose();
  }

  return (
    <Modal
      open={open}
      onClose={close}
      dismissible={!busy}
      size="sm"
      icon="trash"
      tone="danger"
      title="Delete POS account"
      subtitle={closesOn && `Would close on ${closesOn}`}
      footer={
        <>
          <Button disabled={busy} onClick={close}>
            Cancel
          </Button>
          {sentTo === null ? (
            <Button
              variant="danger"
              icon="mail"
              loading={busy}
              disabled={!isAcknowledged}
              onClick={() => run(sendCode)}
            >
              Email me a code
            </Button>
          ) : (
            <Button
              variant="danger"
              icon="trash"
              loading={busy}
              disabled={code.length !== CODE_LENGTH}
              onClick={submitCode}
            >
              Confirm deletion
            </Button>
          )}
        </>
      }
    >
      <div className="flex flex-col gap-3 text-sm leading-snug wrap-anywhere">
        {sentTo === null ? (
          <>
            <Consequences closesOn={closesOn} />
            <Checkbox
              checked={isAcknowledged}
              onChange={(isAcknowledged) => form.set({ isAcknowledged })}
              className={cx(
                'rounded-field border px-3.5 py-2.5',
                isAcknowledged ? 'border-danger/35 bg-danger-soft' : 'border-line',
              )}
            >
              I understand this deletes the account and cannot be undone after that date.
            </Checkbox>
            <p>
              A 6-digit code goes to <b>{status.email || 'your registered email'}</b>.
            </p>
          </>
        ) : (
          <>
            <p>
              Enter the code we emailed to <b>{sentTo}</b>. It expires in 15 minutes.
            </p>
            {/* No `maxLength`: it would cut a pasted "123 456" before the space is dropped. */}
            <Input
              ref={codeField}
              autoFocus
              label="Confirmation code"
              inputMode="numeric"
              autoComplete="one-time-code"
              placeholder="000000"
              className="[&_input]:h-14 [&_input]:text-center [&_input]:text-2xl [&_input]:font-bold [&_input]:tracking-[0.4em]"
              value={code}
              onChange={({ target }) =>
                form.set({ code: digitsOf(target.value).slice(0, CODE_LENGTH) })
              }
            />
          </>
        )}
        <ErrorLine message={error} />
        {sentTo !== null && (
          <Button
            size="sm"
            variant="plain"
            className="self-center"
            disabled={busy}
            onClick={() => run(sendCode)}
          >
            Send the code again
          </Button>
        )}
      </div>
    </Modal>
  );
}

function Consequences({ closesOn }: { closesOn: string | null }) {
  // Each sentence is also its list key, so no two may be the same. With `closesOn` null the first
  // one reads 'Nothing changes until the closing date.'
  const lines = [
    `Nothing changes until ${closesOn ?? 'the closing date'}. Keep trading as usual.`,
    'On that date every till on this account stops and cannot be signed in again.',
    'Your owner sign-in and the account details held by Pelluvo are removed.',
    'You can keep the account at any time before that date.',
  ];
  return (
    <>
      <ul className="grid gap-2">
        {lines.map((line) => (
          <li key={line} className="flex gap-2.5">
            <Icon name="info" size={16} className="mt-0.5 text-muted" />
            {line}
          </li>
        ))}
      </ul>
      <p className="text-xs text-muted">
        Receipts and stock on this computer are not erased. Take a backup under{' '}
        <b>Export database</b> if you want a copy.
      </p>
    </>
  );
}
