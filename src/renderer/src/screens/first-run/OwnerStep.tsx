// Set-up step: choose the owner's PIN.
import { isPin, pinDigits } from '@shared/pin';
import { Button, cx, Form, Icon, Input } from '../../ui';
import { ErrorLine } from '../sign-in';
import { StepTitle } from './step-parts';
import type { OnboardingFlow } from './use-onboarding';

const PIN_FIELD = {
  type: 'password',
  inputMode: 'numeric',
  autoComplete: 'new-password',
  // Large dots, easy to count from a distance.
  className: '[&_input]:h-14 [&_input]:text-2xl [&_input]:tracking-[0.35em]',
} as const;

export function OwnerStep({ flow }: { flow: OnboardingFlow }) {
  const { owner, ownerPin, ownerPinAgain, openingError, registeringOwner } = flow.state;
  const mismatch = ownerPinAgain !== '' && ownerPinAgain !== ownerPin ? 'PINs do not match.' : null;
  // A confirmation that is right so far is only unfinished, so it isn't marked as an error.
  const isUnfinished = ownerPin.startsWith(ownerPinAgain);
  const ready = isPin(ownerPin) && ownerPinAgain === ownerPin;
  return (
    <div className="min-h-0 flex-1 overflow-y-auto px-6 pb-6">
      <Form
        noValidate
        className="mx-auto flex min-h-full max-w-md flex-col justify-center gap-3.5"
        onSubmit={() => {
          if (ready && !registeringOwner) void flow.registerOwner();
        }}
      >
        <span className="grid size-16 place-items-center self-center rounded-full bg-brand-soft text-brand-ink low:hidden">
          <Icon name="lock" size={28} />
        </span>
        <StepTitle>Register Owner</StepTitle>
        <p className="text-center text-muted">
          Set your owner PIN to open the register. <br />
          You can add your team later.
        </p>
        <Input
          label="Owner"
          icon="user"
          autoComplete="username"
          readOnly
          tabIndex={-1}
          value={owner?.name || owner?.email || 'Shop owner'}
        />
        {/* Side by side in short windows, so that the button is in view. */}
        <div className="grid gap-3.5 sm:low:grid-cols-2">
          <Input
            {...PIN_FIELD}
            label="Owner PIN"
            hint="Choose 4 to 8 digits."
            autoFocus
            value={ownerPin}
            onChange={({ target }) => flow.patch({ ownerPin: pinDigits(target.value) })}
          />
          <Input
            {...PIN_FIELD}
            // Reserve space for the error so the layout doesn't jump while typing.
            className={cx(PIN_FIELD.className, 'min-h-25')}
            label="Confirm PIN"
            hint={mismatch}
            error={isUnfinished ? null : mismatch}
            value={ownerPinAgain}
            onChange={({ target }) => flow.patch({ ownerPinAgain: pinDigits(target.value) })}
          />
        </div>
        <ErrorLine>{openingError}</ErrorLine>
        <div className="flex gap-3 max-sm:flex-col-reverse">
          {flow.onCancel && (
            <Button
              size="lg"
              icon="chevronLeft"
              className="px-5!"
              disabled={registeringOwner}
              onClick={flow.onCancel}
            >
              Back
            </Button>
          )}
          <Button
            type="submit"
            variant="primary"
            size="lg"
            className="flex-1 max-sm:flex-none"
            disabled={!ready}
            loading={registeringOwner}
          >
            Register Owner and open register
          </Button>
        </div>
      </Form>
    </div>
  );
}
