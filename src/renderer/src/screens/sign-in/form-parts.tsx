// Small components shared by the sign-in forms.
import { type ReactNode, useState } from 'react';
import { IconButton, Input, type InputProps } from '../../ui';

/** A horizontal rule with a centred label. */
export function Divider({ children }: { children: ReactNode }) {
  return (
    <p className="flex items-center gap-3 text-2xs font-semibold tracking-wider text-muted before:h-px before:flex-1 before:bg-line after:h-px after:flex-1 after:bg-line">
      {children}
    </p>
  );
}

/** A password input with a show/hide button. */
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

/** Keeps its height when empty, so that an error doesn't shift the layout. */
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

/** Class for loading states: they appear after 250 ms, so that a fast response causes no flash. */
export const DELAYED_FADE_IN = 'animate-[appear_0.3s_ease-out_0.25s_both]';
