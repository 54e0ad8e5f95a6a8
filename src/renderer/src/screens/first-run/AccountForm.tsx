// The sign-up and sign-in form for the owner's online account.
import { isPin } from '@shared/pin';
import { useState } from 'react';
import { Button, cx, type FieldChange, Form, GoogleMark, Input, Segmented } from '../../ui';
import { Divider, ErrorLine, PasswordField } from '../sign-in';
import {
  type AccountMode,
  type AccountSignIn,
  canSend,
  type SignedInOwner,
  useAccountSignIn,
} from './account-sign-in';
import { CodePanel, GooglePanel, LinkPanel } from './account-waits';

/**
 * The keys are the account modes, so the current mode picks its texts directly. The `autoComplete`
 * values matter to password managers: "new-password" lets them suggest one, "current-password"
 * lets them fill in a saved one.
 */
const TEXTS = {
  signup: {
    title: 'Create your account',
    detail: 'One account for your business and every till it runs.',
    action: 'Create account',
    password: 'Choose a password (8+ characters)',
    autoComplete: 'new-password',
  },
  signin: {
    title: 'Welcome back',
    // A new till also starts on this side, so point first-time owners to sign-up.
    detail: 'Sign in with your business’s owner account, or choose “New here” to create one.',
    action: 'Sign in',
    password: 'Password or owner PIN',
    autoComplete: 'current-password',
  },
};

export interface AccountFormProps {
  /** The form stays busy until the returned promise settles. */
  onSignedIn: (outcome: SignedInOwner) => unknown;
  /**
   * Read only for the first render; changing it later does not switch the form.
   */
  initialMode?: AccountMode;
}

/**
 * Holds the mode and the sign-in state, and shows one of four views by the kind of step: the
 * credentials form, or the panel that waits for a link, a code or Google. The state lives here and
 * not in those views, so typed fields survive when a view is replaced. The kind of step is also
 * the wrapper's key, which remounts it on a change and so plays the fade again.
 */
export function AccountForm({ onSignedIn, initialMode = 'signup' }: AccountFormProps) {
  const [mode, setMode] = useState(initialMode);
  const account = useAccountSignIn(onSignedIn);
  const { step } = account;
  const { title, detail } = TEXTS[mode];

  return (
    <div className="m-auto flex w-full max-w-[380px] flex-col gap-5 py-8 flat:gap-3.5 flat:py-4">
      <header>
        <h1 className="text-3xl font-bold tracking-tight">{title}</h1>
        <p className="mt-1.5 text-balance text-muted">{detail}</p>
      </header>
      <Segmented
        block
        aria-label="Your account"
        value={mode}
        onChange={(next) => {
          setMode(next);
          account.clearError();
        }}
        options={[
          { value: 'signup', label: 'New here' },
          { value: 'signin', label: 'I have an account' },
        ]}
      />
      <div className="fade-in" key={step.kind}>
        {step.kind === 'link' && <LinkPanel {...step} account={account} />}
        {step.kind === 'code' && <CodePanel {...step} account={account} />}
        {step.kind === 'google' && <GooglePanel account={account} />}
        {step.kind === 'form' && <CredentialsForm mode={mode} account={account} />}
      </div>
      <ServerLine account={account} />
    </div>
  );
}

/**
 * Serves both modes with the same fields; only sign-up shows the name. The email input has the
 * mode as its key, so switching remounts it and its `autoFocus` takes effect again: the cursor
 * starts in the name for sign-up and in the email for sign-in. A password that looks like a PIN
 * brings up a hint, in sign-in mode alone.
 */
function CredentialsForm({ mode, account }: { mode: AccountMode; account: AccountSignIn }) {
  const texts = TEXTS[mode];
  const { fields, reachability, busy, googleOn } = account;
  // Only a failed connection blocks the form. While the state is still "unknown" the user can
  // already send.
  const isUnreachable = reachability === 'unreachable';
  // What counts as filled in depends on the mode, so switching can enable or disable the button
  // without any typing.
  const ready = canSend(mode, fields) && !isUnreachable;

  // Builds the props the inputs have in common. The placeholder doubles as the accessible name,
  // because the fields have no visible label.
  const field = (name: keyof typeof fields, placeholder: string) => ({
    name,
    placeholder,
    'aria-label': placeholder,
    value: fields[name],
    onChange: ({ target }: FieldChange) => account.setField(name, target.value),
  });

  return (
    <Form
      noValidate
      className="flex flex-col gap-3 flat:gap-2.5"
      onSubmit={() => {
        // The same test that disables the button, repeated here so that no other way of submitting
        // gets past it. The promise is dropped on purpose: progress and failure show through the
        // account's `busy` and `error`.
        if (ready) void account.send(mode);
      }}
    >
      <Button
        block
        className="h-12"
        disabled={!googleOn || isUnreachable || busy}
        onClick={account.startGoogle}
      >
        <GoogleMark />
        Continue with Google
      </Button>
      {!googleOn && reachability === 'reachable' && (
        <p className="text-center text-xs text-muted">
          Google sign-in is not switched on for this server yet.
        </p>
      )}
      <Divider>OR WITH EMAIL</Divider>
      {mode === 'signup' && (
        <Input {...field('name', 'Your full name')} icon="user" autoComplete="name" autoFocus />
      )}
      <Input
        key={mode}
        {...field('email', 'Email address')}
        icon="mail"
        type="email"
        autoComplete="username"
        autoFocus={mode === 'signin'}
      />
      <PasswordField
        {...field('password', texts.password)}
        autoComplete={texts.autoComplete}
        hint={
          mode === 'signin' &&
          isPin(fields.password) && (
            <span className="block text-balance">
              Signing in with your owner PIN: we will email you a link to approve it.
            </span>
          )
        }
      />
      <ErrorLine>{account.error}</ErrorLine>
      <Button
        type="submit"
        variant="primary"
        size="lg"
        block
        iconRight="arrowRight"
        loading={busy}
        disabled={!ready}
      >
        {texts.action}
      </Button>
    </Form>
  );
}

/**
 * Shortens a server address to its host, with the port if it has an unusual one. The check comes
 * first because `new URL` throws on text it cannot parse; such text is shown as it is, and an
 * empty address reads "no server".
 */
function hostOf(address: string): string {
  if (!address) return 'no server';
  return URL.canParse(address) ? new URL(address).host : address;
}

/**
 * Shows exactly one of three states under every step of the form. Only the unreachable state
 * offers a button, which runs the probe again. The minimum height reserves room for that button,
 * so the layout above stays steadier when it appears.
 */
function ServerLine({ account: { reachability, server, probe } }: { account: AccountSignIn }) {
  return (
    <p
      className={cx(
        'flex min-h-8 flex-wrap items-center justify-center gap-x-1 text-center text-xs',
        reachability === 'unreachable' ? 'text-danger' : 'text-muted',
      )}
    >
      {reachability === 'unknown' && 'Connecting to Pelluvo...'}
      {reachability === 'reachable' && `Connected to ${hostOf(server)}`}
      {reachability === 'unreachable' && (
        <>
          Cannot reach {hostOf(server)}.{' '}
          <Button size="sm" variant="plain" className="text-ink" onClick={probe}>
            Try again
          </Button>
        </>
      )}
    </p>
  );
}
