// The PIN pad. Four digits are submitted automatically unless the user's PIN is longer, which needs the
// button or Enter.
import { MAX_PIN_LENGTH, MIN_PIN_LENGTH } from '@shared/pin';
import { useEffect, useEffectEvent, useState } from 'react';
import { Button, lazyView, NumberPad, PinDots } from '../../ui';
import type { ForgotPinProps } from './ForgotPin';
import { ErrorLine } from './form-parts';
import { IdentityButton } from './IdentityButton';
import { LinkButton, LinkRow, ModeSwitch } from './links';
import { pinLengthOf } from './pin-lengths';
import type { StaffSignIn } from './staff-sign-in';

const ForgotPin = lazyView<'ForgotPin', ForgotPinProps>(() => import('./ForgotPin'), 'ForgotPin');

/** How long the pad waits for a fifth digit while it doesn't know the PIN's length. */
const PAUSE_MS = 700;
const PAUSE_AFTER_REFUSAL_MS = 1500;

export function PinPanel({ signIn }: { signIn: StaffSignIn }) {
  const { user, pin, error, busy, changePin, submitPin } = signIn;
  /** Undefined while unknown, and after a refusal: the PIN may have been changed on another till. */
  const [length, setLength] = useState(() => pinLengthOf(user?.id));
  const [pauseMs, setPauseMs] = useState(PAUSE_MS);
  const isShort = length === MIN_PIN_LENGTH;
  const isLong = length !== undefined && !isShort;
  /** null until the dialog is first opened, which loads its code. */
  const [isResetting, setIsResetting] = useState<boolean | null>(null);

  async function submit(typed: string): Promise<void> {
    await submitPin(typed);
    // An accepted PIN has closed this panel.
    if (isShort) setLength(undefined);
    setPauseMs(PAUSE_AFTER_REFUSAL_MS);
  }
  const submitEarly = useEffectEvent(() => void submit(pin));
  const mayBeComplete = length === undefined && pin.length === MIN_PIN_LENGTH;
  useEffect(() => {
    if (!mayBeComplete) return;
    const timer = setTimeout(submitEarly, pauseMs);
    return () => clearTimeout(timer);
  }, [mayBeComplete, pauseMs]);

  return (
    <div className="flex flex-col gap-3 low:gap-2">
      <IdentityButton signIn={signIn} />
      <PinDots
        length={isLong || pin.length > MIN_PIN_LENGTH ? MAX_PIN_LENGTH : MIN_PIN_LENGTH}
        filled={pin.length}
        error={!!error}
        fill="bg-paper"
      />
      {/* Reserves two lines, so that an error doesn't shift the pad during typing. */}
      <div className="-my-1.5 grid h-8 items-center *:leading-4">
        <ErrorLine>{error}</ErrorLine>
      </div>
      <NumberPad
        key={String(isShort)}
        // Smaller keys in short windows, so that the form fits without scrolling.
        className="low:gap-2 low:*:h-11.5"
        variant={isShort ? 'pin' : 'integer'}
        maxLength={isShort ? MIN_PIN_LENGTH : MAX_PIN_LENGTH}
        secret={!isShort}
        value={pin}
        disabled={busy}
        onChange={changePin}
        onSubmit={submit}
      />
      <Button
        variant="primary"
        size="lg"
        block
        className="low:h-12"
        loading={busy}
        disabled={pin.length < MIN_PIN_LENGTH}
        onClick={() => submit(pin)}
      >
        Unlock terminal
      </Button>
      <LinkRow>
        <LinkButton
          onClick={({ currentTarget }) => {
            currentTarget.blur();
            changePin('');
            setLength(isLong ? MIN_PIN_LENGTH : MAX_PIN_LENGTH);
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
