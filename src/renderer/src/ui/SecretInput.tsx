// A field for a password or key that is stored, not signed in with.
import { Form } from './Form';
import { Input, type InputProps } from './fields';

/** Has a form of its own, without which Chromium logs a warning. Don't put it in another form. */
export function SecretInput(props: InputProps) {
  return (
    <Form className="contents">
      <Input type="password" icon="lock" autoComplete="off" {...props} />
    </Form>
  );
}
