// The PIN pad. A four-digit PIN is submitted automatically; a longer one needs the button or Enter.
import { MAX_PIN_LENGTH, MIN_PIN_LENGTH } from '@shared/pin';
import { useState } from 'react';
import { Button, lazyView, NumberPad, PinDots } from '../../ui';
import type { ForgotPinProps } from './ForgotPin';
import { ErrorLine } from './form-parts';
import { IdentityButton } from './IdentityButton';
import { LinkButton, LinkRow, ModeSwitch } from './links';
import { hasLongPin } from './long-pins';
import type { StaffSignIn } from './staff-sign-in';

const ForgotPin = lazyView<'ForgotPin', ForgotPinProps>(() => import('./ForgotPin'), 'ForgotPin');

export function PinPanel({ signIn }: { signIn: StaffSignIn }) {
  const { user, pin, error, busy, changePin, submitPin } = signIn;
  const [isLong, setIsLong] = useState(() => hasLongPin(user?.id));
  /** null until the dialog is first opened, which loads its code. */
  const [isResetting, setIsResetting] = useState<boolean | null>(null);
  return (
    <div className="flex flex-col gap-3 low:gap-2">
      <IdentityButton signIn={signIn} />
      <PinDots
        length={isLong ? MAX_PIN_LENGTH : MIN_PIN_LENGTH}
        filled={pin.length}
        error={!!error}
        fill="bg-paper"
      />
      {/* Reserves two lines, so that an error doesn't shift the pad during typing. */}
      <div className="-my-1.5 grid h-8 items-center *:leading-4">
        <ErrorLine>{error}</ErrorLine>
      </div>
      <NumberPad
        key={String(isLong)}
        // Smaller keys in short windows, so that the form fits without scrolling.
        className="[@media(height<800px)]:gap-2 [@media(height<800px)]:*:h-11.5"
        variant={isLong ? 'integer' : 'pin'}
        maxLength={isLong ? MAX_PIN_LENGTH : MIN_PIN_LENGTH}
        secret={isLong}
        value={pin}
        disabled={busy}
        onChange={changePin}
        onSubmit={submitPin}
      />
      <Button
        variant="primary"
        size="lg"
        block
        className="[@media(height<800px)]:h-12"
        loading={busy}
        disabled={pin.length < MIN_PIN_LENGTH}
        onClick={() => submitPin(pin)}
      >
        Unlock terminal
      </Button>
      <LinkRow>
        <LinkButton
          onClick={({ currentTarget }) => {
            currentTarget.blur();
            changePin('');
            setIsLong(!isLong);
          }}
        >
          {isLong ? 'My PIN has 4 digits' : 'My PIN is longer'}
        </LinkButton>
        {user && (
          <LinkButton
            onClick={({ currentTarget }) => {
              currentTarget.blur();
              changePin('');
              setIsResetting(true);
            }}
          >
            Forgot PIN?
          </LinkButton>
        )}
        <ModeSwitch signIn={signIn} />
      </LinkRow>
      {user && isResetting !== null && (
        <ForgotPin open={isResetting} user={user} onClose={() => setIsResetting(false)} />
      )}
    </div>
  );
}
