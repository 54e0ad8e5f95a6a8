// The text links under the staff sign-in form.
import type { ComponentProps, ReactNode } from 'react';
import type { StaffSignIn } from './staff-sign-in';

/** Links stand side by side: stacked, full-size touch targets would not fit a 700 px window. */
export function LinkRow({ children }: { children: ReactNode }) {
  return <div className="grid auto-cols-auto grid-flow-col gap-1">{children}</div>;
}

/** Its own box is the touch target. The `reach` class would make neighbouring links overlap. */
export function LinkButton(props: Omit<ComponentProps<'button'>, 'type' | 'className'>) {
  return (
    <button
      {...props}
      type="button"
      className="control flex min-h-11 items-center justify-center gap-1.5 rounded-field px-1 text-xs leading-4 font-semibold text-balance text-muted hover:bg-raised hover:text-ink"
    />
  );
}

/** Switches between the PIN pad and the password form. */
export function ModeSwitch({ signIn: { mode, busy, switchMode } }: { signIn: StaffSignIn }) {
  const isPin = mode === 'pin';
  return (
    <LinkButton disabled={busy} onClick={() => switchMode(isPin ? 'password' : 'pin')}>
      <span className="font-normal whitespace-nowrap">
        {isPin ? 'Locked out of the pad?' : 'Back to the quick sign-in?'}{' '}
        <span className="block font-semibold text-brand-ink">
          {isPin ? 'Use email and password' : 'Use the PIN pad'}
        </span>
      </span>
    </LinkButton>
  );
}
