// Signs an owner up or in: by password, by a link in their mail, or with Google.

import type { EmailWait, GoogleOutcome, OtpStep, OwnerAccount } from '@shared/routes/account';
import { useCallback, useEffect, useRef, useState } from 'react';
import { api } from '../../lib/api';
import { isPin, LONGEST_PIN } from '../../lib/pin';
import { useWait } from './wait';

export type AccountMode = 'signup' | 'signin';

export interface SignedInOwner {
  owner: OwnerAccount;
  /** The account is new. */
  created: boolean;
  /** The owner PIN that was typed to sign in. */
  pin?: string;
}

/** The way in that is under way, in place of the form. */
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
const RESUMED_WAIT = 15 * 60_000;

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
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [server, setServer] = useState('');
  const [reach, setReach] = useState<Reachability>('unknown');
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
  const handOver = async (outcome: SignedInOwner) => latest.current(outcome);

  /** One thing at a time; its failure shows in the error line. Stays busy until the next screen is there. */
  const working = useRef(false);
  async function run(work: () => Promise<unknown>): Promise<void> {
    if (working.current) return;
    working.current = true;
    setBusy(true);
    setError(null);
    try {
      await work();
    } catch (failure) {
      setError((failure as Error).message);
    }
    working.current = false;
    setBusy(false);
  }

  const backToForm = (message: string | null = null) => {
    setStep(FORM);
    setError(message);
  };

  function waitForGoogle(endsAt: number): void {
    setStep({ kind: 'google' });
    google.start({
      endsAt,
      poll: api.account.googlePoll,
      onAnswer: (answer) => {
        if ('otp' in answer) {
          setCode('');
          return setStep({ kind: 'code', sent: answer.otp, note: '' });
        }
        backToForm();
        void run(() => handOver({ owner: answer.owner, created: answer.created }));
      },
      onExpired: () => backToForm('The Google sign-in window closed. Try again.'),
      onFailure: backToForm,
    });
  }

  const resumeGoogle = useRef(waitForGoogle);
  const probe = useCallback(async () => {
    setReach('unknown');
    const status = await api.account.status();
    setServer(status.server);
    if (status.googlePending && !google.isLive()) resumeGoogle.current(Date.now() + RESUMED_WAIT);
    try {
      const { google: isOn } = await api.account.catalogue();
      setGoogleOn(isOn === true);
      setReach('reachable');
    } catch {
      setReach('unreachable');
    }
  }, [google.isLive]);
  useEffect(() => {
    // Without even the main process there is nothing to tell beyond "Connecting".
    probe().catch(ignore);
  }, [probe]);

  async function startLink(email: string, pin: string): Promise<void> {
    const sent = await api.account.emailStart(email, pin);
    setFields((now) => ({ ...now, password: '' }));
    setStep({ kind: 'link', sent, note: '' });
    link.start({
      endsAt: sent.expiresAt,
      poll: api.account.emailPoll,
      onAnswer: ({ owner }) => {
        backToForm();
        void run(() => handOver({ owner, created: false, pin }));
      },
      onExpired: () => backToForm('The sign-in link expired. Enter your email and PIN again.'),
      onFailure: backToForm,
    });
  }

  async function logIn(email: string, password: string): Promise<void> {
    const { owner } = await api.account.login(email, password);
    await handOver({ owner, created: false });
  }

  async function signIn(email: string, password: string): Promise<void> {
    if (!isPin(password)) return logIn(email, password);
    try {
      await startLink(email, password);
    } catch (refusal) {
      // Eight digits may also be a password. If they are none either, the PIN's own refusal counts.
      if (password.length < LONGEST_PIN) throw refusal;
      const { owner } = await api.account.login(email, password).catch(() => {
        throw refusal;
      });
      await handOver({ owner, created: false });
    }
  }

  return {
    fields,
    setField: (name: keyof Credentials, value: string) =>
      setFields((now) => ({ ...now, [name]: value })),
    code,
    setCode: (typed: string) => setCode(typed.replace(/\D/g, '').slice(0, CODE_LENGTH)),
    step,
    busy,
    error,
    server,
    reach,
    googleOn,
    clearError: () => setError(null),
    probe: () => void probe().catch(ignore),

    send: (mode: AccountMode) =>
      run(async () => {
        const { name, email, password } = fields;
        if (mode === 'signin') return signIn(email.trim(), password);
        const account = { name: name.trim(), email: email.trim(), password };
        await handOver(await api.account.signup(account));
      }),

    startGoogle: () => run(async () => waitForGoogle((await api.account.googleStart()).expiresAt)),
    confirmCode: () =>
      run(async () => {
        const answer = await api.account.googleConfirm(code);
        if (answer.pending || !('owner' in answer)) return;
        setStep(FORM);
        await handOver({ owner: answer.owner, created: answer.created });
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

    async sendAgain(): Promise<void> {
      setError(null);
      try {
        if (step.kind === 'link') {
          const { email, delivery } = await api.account.emailResend();
          const note =
            delivery === 'console'
              ? 'A new link was printed in the server console.'
              : `A new link is on its way to ${email ?? step.sent.email}.`;
          setStep({ ...step, note });
        } else if (step.kind === 'code') {
          const { email } = await api.account.googleResend();
          setCode('');
          setStep({ ...step, note: `A new code is on its way to ${email ?? step.sent.email}.` });
        }
      } catch (failure) {
        setError((failure as Error).message);
      }
    },
  };
}

export type AccountSignIn = ReturnType<typeof useAccountSignIn>;
