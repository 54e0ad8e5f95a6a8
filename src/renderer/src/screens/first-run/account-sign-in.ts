// State and actions of the account form: password, e-mailed link and Google sign-in.
import { isPin, MAX_PIN_LENGTH } from '@shared/pin';
import type { EmailWait, GoogleOutcome, OtpStep, OwnerAccount } from '@shared/routes/account';
import { digitsOf, messageOf } from '@shared/values';
import { useCallback, useEffect, useRef, useState } from 'react';
import { api } from '../../lib/api';
import { useAction } from '../../state';
import { useWait } from './use-wait';

export type AccountMode = 'signup' | 'signin';

export interface SignedInOwner {
  owner: OwnerAccount;
  /** The account is new. */
  created: boolean;
  /** The owner PIN that was typed to sign in. */
  pin?: string;
}

/** The panel being shown: the form, or a sign-in in progress. */
export type AccountStep =
  | { kind: 'form' }
  | { kind: 'link'; sent: EmailWait; note: string }
  | { kind: 'code'; sent: OtpStep; note: string }
  | { kind: 'google' };

export type Reachability = 'unknown' | 'reachable' | 'unreachable';

export interface Credentials {
  name: string;
  email: string;
  password: string;
}

export const CODE_LENGTH = 6;
const FORM: AccountStep = { kind: 'form' };
const RESUMED_WAIT_MS = 15 * 60_000;

export function canSend(mode: AccountMode, { name, email, password }: Credentials): boolean {
  if (!email.includes('@')) return false;
  if (mode === 'signin') return password.length > 0;
  return password.length >= 8 && name.trim().length >= 2;
}

const ignore = () => {};

export function useAccountSignIn(onSignedIn: (outcome: SignedInOwner) => unknown) {
  const [fields, setFields] = useState<Credentials>({ name: '', email: '', password: '' });
  const [code, setCode] = useState('');
  const [step, setStep] = useState<AccountStep>(FORM);
  const [error, setError] = useState<string | null>(null);
  const [server, setServer] = useState('');
  const [reachability, setReachability] = useState<Reachability>('unknown');
  const [googleOn, setGoogleOn] = useState(true);
  const link = useWait<{ pending: false; owner: OwnerAccount }>(() =>
    api.account.emailCancel().catch(ignore),
  );
  const google = useWait<Exclude<GoogleOutcome, { pending: true }>>(() =>
    api.account.googleCancel().catch(ignore),
  );

  const latest = useRef(onSignedIn);
  useEffect(() => {
    latest.current = onSignedIn;
  });
  const notifySignedIn = async (outcome: SignedInOwner) => latest.current(outcome);

  // Actions share the error line with the waits, so their failures go to `setError`.
  const { run, busy } = useAction(async (work: () => Promise<unknown>) => {
    setError(null);
    await work().catch((failure) => setError(messageOf(failure)));
  });

  const backToForm = (message: string | null = null) => {
    setStep(FORM);
    setError(message);
  };

  function waitForGoogle(endsAt: number): void {
    setStep({ kind: 'google' });
    google.start({
      endsAt,
      poll: api.account.googlePoll,
      onResult: (result) => {
        if ('otp' in result) {
          setCode('');
          return setStep({ kind: 'code', sent: result.otp, note: '' });
        }
        backToForm();
        void run(() => notifySignedIn({ owner: result.owner, created: result.created }));
      },
      onExpired: () => backToForm('The Google sign-in window closed. Try again.'),
      onFailure: backToForm,
    });
  }

  const resumeGoogle = useRef(waitForGoogle);
  const probe = useCallback(async () => {
    setReachability('unknown');
    const status = await api.account.status();
    setServer(status.server);
    if (status.googlePending && !google.isLive())
      resumeGoogle.current(Date.now() + RESUMED_WAIT_MS);
    try {
      const { google: isOn } = await api.account.catalogue();
      setGoogleOn(isOn === true);
      setReachability('reachable');
    } catch {
      setReachability('unreachable');
    }
  }, [google.isLive]);
  useEffect(() => {
    // If even the status request fails, the footer stays on "Connecting".
    probe().catch(ignore);
  }, [probe]);

  async function startLink(email: string, pin: string): Promise<void> {
    const sent = await api.account.emailStart(email, pin);
    setFields((current) => ({ ...current, password: '' }));
    setStep({ kind: 'link', sent, note: '' });
    link.start({
      endsAt: sent.expiresAt,
      poll: api.account.emailPoll,
      onResult: ({ owner }) => {
        backToForm();
        void run(() => notifySignedIn({ owner, created: false, pin }));
      },
      onExpired: () => backToForm('The sign-in link expired. Enter your email and PIN again.'),
      onFailure: backToForm,
    });
  }

  async function logIn(email: string, password: string): Promise<void> {
    const { owner } = await api.account.login(email, password);
    await notifySignedIn({ owner, created: false });
  }

  async function signIn(email: string, password: string): Promise<void> {
    if (!isPin(password)) return logIn(email, password);
    try {
      await startLink(email, password);
    } catch (pinError) {
      // Eight digits may also be a password. If that fails too, show the PIN's error.
      if (password.length < MAX_PIN_LENGTH) throw pinError;
      const { owner } = await api.account.login(email, password).catch(() => {
        throw pinError;
      });
      await notifySignedIn({ owner, created: false });
    }
  }

  /** Ignored if the panel was cancelled or completed while the request was running. */
  const showNote = (note: string) =>
    setStep((current) => (current === step && 'note' in current ? { ...current, note } : current));

  // Not `run`: a sign-in that completes during a resend would be skipped as a double tap.
  const resend = useAction(async () => {
    setError(null);
    try {
      if (step.kind === 'link') {
        const { email, delivery } = await api.account.emailResend();
        showNote(
          delivery === 'console'
            ? 'A new link was printed in the server console.'
            : `A new link is on its way to ${email ?? step.sent.email}.`,
        );
      } else if (step.kind === 'code') {
        const { email } = await api.account.googleResend();
        setCode('');
        showNote(`A new code is on its way to ${email ?? step.sent.email}.`);
      }
    } catch (failure) {
      setError(messageOf(failure));
    }
  });

  return {
    fields,
    setField: (name: keyof Credentials, value: string) =>
      setFields((current) => ({ ...current, [name]: value })),
    code,
    setCode: (typed: string) => setCode(digitsOf(typed).slice(0, CODE_LENGTH)),
    step,
    busy,
    error,
    server,
    reachability,
    googleOn,
    clearError: () => setError(null),
    probe: () => void probe().catch(ignore),

    send: (mode: AccountMode) =>
      run(async () => {
        const { name, email, password } = fields;
        if (mode === 'signin') return signIn(email.trim(), password);
        const account = { name: name.trim(), email: email.trim(), password };
        await notifySignedIn(await api.account.signup(account));
      }),

    startGoogle: () => run(async () => waitForGoogle((await api.account.googleStart()).expiresAt)),
    confirmCode: () =>
      run(async () => {
        const result = await api.account.googleConfirm(code);
        if (result.pending || !('owner' in result)) return;
        setStep(FORM);
        await notifySignedIn({ owner: result.owner, created: result.created });
      }),
    cancelGoogle() {
      google.stop();
      backToForm();
      api.account.googleCancel().catch(ignore);
    },
    cancelLink() {
      link.stop();
      backToForm();
      api.account.emailCancel().catch(ignore);
    },
    sendAgain: () => resend.run(),
    isResending: resend.busy,
  };
}

export type AccountSignIn = ReturnType<typeof useAccountSignIn>;
