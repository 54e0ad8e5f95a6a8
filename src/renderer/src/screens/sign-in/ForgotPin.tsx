// "Forgot PIN?": checks the mailed code, sets the new PIN and signs the user in.
import { isPin, pinDigits } from '@shared/pin';
import type { User } from '@shared/routes/staff';
import { digitsOf } from '@shared/values';
import { api } from '../../lib/api';
import { useAction, useApp, useDraft } from '../../state';
import { Button, Form, Input, type InputProps, Modal } from '../../ui';
import { rememberPinLength } from './pin-lengths';

/**
 * Resets a forgotten PIN in three stages whose state lives in one draft: request a code, exchange
 * the code for a grant, then spend the grant on a new PIN. The stage picks the label, readiness
 * test and call from a table, and one action runs whichever call is current. A stage advances
 * after its call has succeeded, so a failure leaves the user where they were with their input
 * kept. The last stage stores the new session and closes the dialog.
 */
const CODE_LENGTH = 6;

type Stage = 'request' | 'verify' | 'pin';

/**
 * The caller keeps this mounted and toggles open, so state held outside the draft outlives a
 * closed dialog.
 */
export interface ForgotPinProps {
  open: boolean;
  user: Pick<User, 'id' | 'name'>;
  onClose: () => void;
}

export function ForgotPin({ open, user, onClose }: ForgotPinProps) {
  const form = useDraft(
    { stage: 'request' as Stage, code: '', grant: '', pin: '', again: '' },
    { open },
  );
  const { stage, code, grant, pin, again } = form.values;

  // Rebuilt on each render, so every submit closes over the code, grant and PIN that the form
  // currently shows.
  const stages: Record<Stage, { label: string; isReady: boolean; submit: () => Promise<void> }> = {
    request: {
      label: 'Send email code',
      isReady: true,
      async submit() {
        await api.auth.pinResetRequest(user.id);
        form.set({ stage: 'verify' });
      },
    },
    verify: {
      label: 'Verify email',
      isReady: code.length === CODE_LENGTH,
      async submit() {
        // Spreading the reply is what fills in grant, which nothing else sets. The stage comes
        // last, so the reply can't override it.
        form.set({ ...(await api.auth.pinResetVerify(user.id, code)), stage: 'pin' });
      },
    },
    pin: {
      label: 'Set PIN and sign in',
      isReady: isPin(pin) && pin === again,
      async submit() {
        // A refusal arrives as a result rather than a rejection. Throwing turns it into the
        // action's error and skips the steps below, so a PIN that was not accepted never has its
        // length remembered or opens a session.
        const result = await api.auth.pinResetComplete(user.id, grant, pin);
        if (!result.ok) throw new Error(result.error || 'PIN reset failed.');
        rememberPinLength(user.id, pin.length);
        // Goes to the store directly, because a hook can't be called from a callback.
        useApp.getState().setSession(result.session);
        onClose();
      },
    },
  };
  const { label, isReady, submit } = stages[stage];
  // One action serves all three stages, so busy and error carry over from one stage to the next
  // unless they are cleared.
  const { run, busy, error, clearError } = useAction(submit, { failure: false });

  // The error belongs to the action and not to the draft, so it has to be cleared here or it could
  // reappear when the dialog is opened again.
  function close() {
    clearError();
    onClose();
  }

  // Returns to the request stage. The error is cleared separately, because resetting the draft
  // doesn't touch it.
  function startAgain() {
    clearError();
    form.reset();
  }

  // The confirmation field complains about a wrong beginning, not an unfinished entry. With the
  // PIN 1234, typing 12 shows nothing and 13 shows the mismatch, while the button waits until both
  // are equal.
  return (
    <Modal
      open={open}
      onClose={close}
      dismissible={!busy}
      icon="mail"
      title="Forgot PIN"
      subtitle={user.name}
      footer={
        <>
          {stage === 'verify' && (
            <Button className="mr-auto" disabled={busy} onClick={startAgain}>
              Request another code
            </Button>
          )}
          <Button
            // Mounted afresh for each stage, so that it takes the focus on a return to the first.
            key={stage}
            autoFocus={stage === 'request'}
            data-autofocus={stage === 'request' || undefined}
            type="submit"
            form="forgot-pin"
            variant="primary"
            disabled={!isReady}
            loading={busy}
          >
            {label}
          </Button>
        </>
      }
    >
      <Form
        id="forgot-pin"
        className="flex flex-col gap-4"
        onSubmit={() => {
          // Repeats the button's readiness test, so that a submit event alone can't start the call
          // with an incomplete code or PIN.
          if (isReady) void run();
        }}
      >
        {stage === 'request' && (
          <p className="leading-relaxed text-muted">
            Send a verification code to the shop owner’s registered email. Ask the owner to approve
            this PIN reset.
          </p>
        )}
        {stage === 'verify' && (
          <Input
            autoFocus
            label="Email verification code"
            inputMode="numeric"
            autoComplete="one-time-code"
            hint="Ask the shop owner to check their inbox and spam folder. Code expires in 10 minutes."
            value={code}
            onChange={({ target }) =>
              form.set({ code: digitsOf(target.value).slice(0, CODE_LENGTH) })
            }
          />
        )}
        {stage === 'pin' && (
          <div className="grid gap-4 sm:grid-cols-2">
            {/* Chromium logs a warning for a new password without a user name. */}
            <input hidden readOnly autoComplete="username" value={user.name} />
            <PinField
              autoFocus
              label="New PIN"
              hint="4 to 8 digits"
              value={pin}
              onDigits={(pin) => form.set({ pin })}
            />
            <PinField
              label="Confirm new PIN"
              error={pin.startsWith(again) ? null : 'PINs do not match.'}
              value={again}
              onDigits={(again) => form.set({ again })}
            />
          </div>
        )}
        {error && (
          <p role="alert" className="text-sm font-medium text-warn">
            {error}
          </p>
        )}
      </Form>
    </Modal>
  );
}

/**
 * The change handler comes after the spread, so it wins over one passed in by the caller. The
 * parent receives the output of pinDigits and not the raw text.
 */
function PinField({ onDigits, ...rest }: InputProps & { onDigits: (digits: string) => void }) {
  return (
    <Input
      {...rest}
      type="password"
      inputMode="numeric"
      autoComplete="new-password"
      onChange={({ target }) => onDigits(pinDigits(target.value))}
    />
  );
}
