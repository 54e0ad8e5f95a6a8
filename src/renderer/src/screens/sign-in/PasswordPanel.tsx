// Signing in with an e-mail address and a password.
import { useState } from 'react';
import { Button, IconButton, Input } from '../../ui';
import { ErrorLine } from './form-parts';
import { IdentityButton } from './IdentityButton';
import type { StaffSignIn } from './staff-sign-in';

export function PasswordPanel({ signIn }: { signIn: StaffSignIn }) {
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const [shown, setShown] = useState(false);
  const ready = email !== '' && password !== '';
  return (
    <form
      noValidate
      className="flex flex-col gap-3"
      onSubmit={async (event) => {
        event.preventDefault();
        if (ready && !(await signIn.submitPassword(email, password))) setPassword('');
      }}
    >
      <IdentityButton signIn={signIn} />
      <Input
        name="email"
        type="email"
        icon="mail"
        placeholder="Email"
        aria-label="Email"
        autoComplete="off"
        autoFocus
        value={email}
        onChange={({ target }) => setEmail(target.value)}
      />
      <Input
        name="password"
        type={shown ? 'text' : 'password'}
        icon="lock"
        placeholder="Password"
        aria-label="Password"
        autoComplete="off"
        value={password}
        onChange={({ target }) => setPassword(target.value)}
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
      <ErrorLine>{signIn.error}</ErrorLine>
      <Button
        type="submit"
        variant="primary"
        size="lg"
        block
        loading={signIn.busy}
        disabled={!ready}
      >
        Sign in
      </Button>
    </form>
  );
}
