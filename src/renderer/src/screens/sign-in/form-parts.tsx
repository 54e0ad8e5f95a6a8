// Small parts that every sign-in form has.
import { type ReactNode, useState } from 'react';
import { IconButton, Input, type InputProps } from '../../ui';

/** A line with a word in its middle. */
export function Divider({ children }: { children: ReactNode }) {
  return (
    <p className="flex items-center gap-3 text-2xs font-semibold tracking-wider text-muted before:h-px before:flex-1 before:bg-line after:h-px after:flex-1 after:bg-line">
      {children}
    </p>
  );
}

/** Its eye shows what was typed. */
export function PasswordField(props: InputProps) {
  const [shown, setShown] = useState(false);
  return (
    <Input
      {...props}
      icon="lock"
      type={shown ? 'text' : 'password'}
      suffix={
        <IconButton
          variant="plain"
          size="sm"
          className="-mr-2"
          icon={shown ? 'eyeOff' : 'eye'}
          label={shown ? 'Hide password' : 'Show password'}
          onClick={() => setShown(!shown)}
        />
      }
    />
  );
}

/** Keeps its room while there is no error, so that nothing jumps. */
export function ErrorLine({ children }: { children: ReactNode }) {
  return (
    <p
      role="alert"
      className="min-h-5 text-center text-sm leading-5 font-medium text-balance text-danger"
    >
      {children}
    </p>
  );
}

/**
 * The class of what comes into view only when something takes its time: a till answers in a blink,
 * and nothing should flash by.
 */
export const LATE = 'animate-[appear_0.3s_ease-out_0.25s_both]';
