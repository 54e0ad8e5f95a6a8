// The panels shown while a sign-in is being completed by e-mail or in the browser.
import type { EmailWait, OtpStep } from '@shared/routes/account';
import type { ReactNode } from 'react';
import { Button, Form, GoogleMark, Icon, Input, Spinner } from '../../ui';
import { ErrorLine } from '../sign-in';
import { type AccountSignIn, CODE_LENGTH } from './account-sign-in';

interface PanelProps {
  mark: ReactNode;
  title: string;
  children: ReactNode;
}

function Panel({ mark, title, children }: PanelProps) {
  return (
    <div className="flex flex-col items-center gap-4 pt-4 text-center">
      <span className="grid size-16 place-items-center rounded-full bg-brand-soft text-brand-ink">
        {mark}
      </span>
      <h2 className="text-xl font-bold">{title}</h2>
      {children}
    </div>
  );
}

function Waiting({ children }: { children: ReactNode }) {
  return (
    <p className="flex items-center gap-2.5 text-sm text-muted">
      <Spinner />
      {children}
    </p>
  );
}

const Mail = <Icon name="mail" size={28} />;

interface SentProps<Sent> {
  sent: Sent;
  note: string;
  account: AccountSignIn;
}

export function LinkPanel({ sent, note, account }: SentProps<EmailWait>) {
  const { email, minutes, delivery } = sent;
  return (
    <Panel mark={Mail} title="Check your email">
      <p className="leading-relaxed wrap-anywhere text-muted">
        {delivery === 'console'
          ? `Email is not set up on this server, so the sign-in link for ${email} was printed in the server console (development only).`
          : `We sent a sign-in link to ${email}. Open it and press “Verify and sign in”. It expires in ${minutes} minutes.`}
      </p>
      <Waiting> This screen carries on by itself…</Waiting>
      <Notes error={account.error} note={note} />
      <div className="flex flex-wrap justify-center gap-2.5">
        <Button loading={account.isResending} onClick={account.sendAgain}>
          Send the link again
        </Button>
        <Button variant="plain" onClick={account.cancelLink}>
          Cancel
        </Button>
      </div>
    </Panel>
  );
}

export function CodePanel({ sent, note, account }: SentProps<OtpStep>) {
  const { code, setCode } = account;
  const { email, minutes, delivery } = sent;
  return (
    <Panel mark={Mail} title="Confirm your email">
      <p className="leading-relaxed wrap-anywhere text-muted">
        {delivery === 'console'
          ? `Email is not set up on this server, so the 6-digit code for ${email} was printed in the server console (development only).`
          : `We sent a 6-digit code to ${email}. It expires in ${minutes} minutes. You only need to do this once.`}
      </p>
      <Form
        noValidate
        className="flex w-full flex-col gap-3 text-left"
        onSubmit={() => {
          if (code.length === CODE_LENGTH) void account.confirmCode();
        }}
      >
        <Input
          label="Code"
          placeholder="123456"
          inputMode="numeric"
          autoComplete="one-time-code"
          autoFocus
          value={code}
          onChange={({ target }) => setCode(target.value)}
        />
        <Notes error={account.error} note={note} />
        <Button
          type="submit"
          variant="primary"
          size="lg"
          block
          loading={account.busy}
          disabled={code.length !== CODE_LENGTH}
        >
          Confirm and sign in
        </Button>
      </Form>
      <div className="flex flex-wrap justify-center gap-2.5">
        <Button loading={account.isResending} onClick={account.sendAgain}>
          Send a new code
        </Button>
        <Button variant="plain" onClick={account.cancelGoogle}>
          Cancel
        </Button>
      </div>
    </Panel>
  );
}

export function GooglePanel({ account }: { account: AccountSignIn }) {
  return (
    <Panel mark={<GoogleMark size={22} />} title="Finish signing in in your browser">
      <p className="leading-relaxed text-muted">
        Choose your account with Google. This screen carries on by itself once Google is done.
      </p>
      <Waiting> Waiting for Google…</Waiting>
      <Button variant="plain" onClick={account.cancelGoogle}>
        Cancel
      </Button>
    </Panel>
  );
}

function Notes({ error, note }: { error: string | null; note: string }) {
  return (
    <div className="w-full text-center">
      <ErrorLine>{error}</ErrorLine>
      {note && (
        <p role="status" className="text-sm text-muted">
          {note}
        </p>
      )}
    </div>
  );
}
