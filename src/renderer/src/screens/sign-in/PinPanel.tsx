// The PIN pad. Four digits go off by themselves; a longer PIN is entered with the button.
import { motion } from 'motion/react';
import { useState } from 'react';
import { Button, cx, NumberPad } from '../../ui';
import { ErrorLine } from './form-parts';
import { IdentityButton } from './IdentityButton';
import { hasLongPin } from './long-pins';
import { LONGEST_PIN, SHORTEST_PIN } from './pin';
import type { StaffSignIn } from './staff-sign-in';

interface DotsProps {
  length: number;
  filled: number;
  error: boolean;
}

function Dots({ length, filled, error }: DotsProps) {
  return (
    <motion.div
      role="img"
      aria-label={`${filled} digits entered`}
      animate={error ? { x: [0, -9, 8, -6, 4, 0] } : { x: 0 }}
      transition={{ duration: 0.42 }}
      className="flex h-4 items-center justify-center gap-4"
    >
      {Array.from({ length }, (_, i) => (
        <span
          key={i}
          className={cx(
            'size-3.5 rounded-full transition-[scale,background-color] duration-200 ease-snappy',
            i < filled ? 'scale-100' : 'scale-[0.78]',
            error ? 'bg-danger' : i < filled ? 'bg-paper' : 'bg-line',
          )}
        />
      ))}
    </motion.div>
  );
}

export function PinPanel({ signIn }: { signIn: StaffSignIn }) {
  const { user, pin, error, busy, type, submitPin } = signIn;
  const [isLong, setIsLong] = useState(() => hasLongPin(user?.id));
  return (
    <div className="flex flex-col gap-3">
      <IdentityButton signIn={signIn} />
      <Dots length={isLong ? LONGEST_PIN : SHORTEST_PIN} filled={pin.length} error={!!error} />
      <ErrorLine>{error}</ErrorLine>
      <NumberPad
        key={String(isLong)}
        // On a low screen the whole way in still fits without scrolling.
        className="[@media(height<800px)]:gap-2 [@media(height<800px)]:*:h-11.5"
        variant={isLong ? 'integer' : 'pin'}
        maxLength={isLong ? LONGEST_PIN : SHORTEST_PIN}
        value={pin}
        disabled={busy}
        onChange={type}
        onSubmit={submitPin}
      />
      <Button
        variant="primary"
        size="lg"
        block
        className="[@media(height<800px)]:h-12"
        loading={busy}
        disabled={pin.length < SHORTEST_PIN}
        onClick={() => submitPin(pin)}
      >
        Unlock terminal
      </Button>
      <button
        type="button"
        className="control reach self-center rounded-md text-xs font-semibold text-muted hover:text-ink"
        onClick={({ currentTarget }) => {
          currentTarget.blur();
          type('');
          setIsLong(!isLong);
        }}
      >
        {isLong ? 'My PIN has 4 digits' : 'My PIN is longer'}
      </button>
    </div>
  );
}
