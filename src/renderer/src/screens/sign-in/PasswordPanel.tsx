// The e-mail and password form of the staff sign-in.
import { useState } from 'react';
import { Button, Form, Input } from '../../ui';
import { ErrorLine, PasswordField } from './form-parts';
import { IdentityButton } from './IdentityButton';
import { ModeSwitch } from './links';
import type { StaffSignIn } from './staff-sign-in';

/**
 * Keeps the typed e-mail and password in its own state and passes them to signIn.submitPassword,
 * which answers whether the sign-in succeeded. Progress and the error text come back through
 * signIn, so this form holds no copy of either. Since the state is local, both fields start empty
 * whenever the panel is mounted again.
 */
export function PasswordPanel({ signIn }: { signIn: StaffSignIn }) {
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  // Tests just for emptiness. The browser's own e-mail check is switched off by noValidate.
  const isComplete = email !== '' && password !== '';
  return (
    <Form
      noValidate
      className="flex flex-col gap-3"
      onSubmit={async () => {
        // The left side is tested first, so an incomplete form makes no call. After a refusal the
        // password is emptied and the e-mail stays, ready for another try.
        if (isComplete && !(await signIn.submitPassword(email, password))) setPassword('');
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
      <PasswordField
        name="password"
        placeholder="Password"
        aria-label="Password"
        autoComplete="off"
        value={password}
        onChange={({ target }) => setPassword(target.value)}
      />
      <ErrorLine>{signIn.error}</ErrorLine>
      <Button
        type="submit"
        variant="primary"
        size="lg"
        block
        loading={signIn.busy}
        disabled={!isComplete}
      >
        Sign in
      </Button>
      <ModeSwitch signIn={signIn} />
    </Form>
  );
}
