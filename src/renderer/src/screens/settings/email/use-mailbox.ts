// State and actions of the e-mail settings: the form, saving, the test mail and the invoice queue.
import { isEmail, presetFor, sameMailbox } from '@shared/mail';
import type { MailConfig } from '@shared/routes/mail';
import { useState } from 'react';
import { api } from '../../../lib/api';
import { confirm, type Load, toast, useAction, useApp, useDraft, useLoad } from '../../../state';

export type Task = 'save' | 'test' | 'retry';

interface Outcome {
  ok: boolean;
  message: string;
}

export function useMailbox(
  config: MailConfig,
  stored: Pick<Load<MailConfig>, 'setData' | 'refresh'>,
) {
  const storeName = useApp((app) => app.settings?.storeName ?? '');
  const delivery = useLoad(() => api.mail.deliveryStatus(), []);
  const [outcome, setOutcome] = useState<Outcome | null>(null);

  const { hasPassword, configured, encryptionReady, verifiedAt, ...mailbox } = config;
  const form = useDraft({
    ...mailbox,
    fromName: mailbox.fromName || storeName,
    port: String(mailbox.port),
    password: '',
  });
  const { values } = form;
  const account = {
    ...values,
    email: values.email.toLowerCase(),
    host: values.host.toLowerCase(),
    port: Number(values.port),
  };
  const needsPassword = !values.password && !(hasPassword && sameMailbox(config, account));
  const isReady =
    isEmail(account.email) &&
    account.host !== '' &&
    account.port > 0 &&
    !needsPassword &&
    encryptionReady;

  async function save(): Promise<void> {
    stored.setData(await api.mail.save({ ...account, password: values.password || undefined }));
    form.markSaved(values);
  }

  const tasks: Record<Task, () => Promise<void>> = {
    async save() {
      await save();
      toast.success('Email settings saved.');
    },
    async test() {
      await save();
      const { to } = await api.mail.test();
      await stored.refresh();
      setOutcome({ ok: true, message: `A test email is on its way to ${to}. Check that inbox.` });
      toast.success('Email is working.', `Invoices will be sent from ${to}.`);
    },
    async retry() {
      const { sent, failed } = await api.mail.retryInvoices();
      await delivery.refresh();
      setOutcome({
        ok: failed === 0,
        message: `${sent} invoices sent; ${failed} failed. Check the mailbox settings if delivery failed.`,
      });
    },
  };
  // One action for all three, so that no two run at once. They share the outcome panel.
  const action = useAction(
    (task: Task) => {
      setOutcome(null);
      return tasks[task]();
    },
    { failure: false },
  );

  function clearStored() {
    // The fields keep what they show, so the mailbox can be set up again with only its password.
    form.set(values);
    return api.mail.clear();
  }
  const clear = useAction(clearStored, {
    onDone: (defaults) => {
      form.markSaved({ password: values.password });
      stored.setData(defaults);
      setOutcome(null);
      action.clearError();
      toast.success('Email removed from this till.');
    },
  });

  return {
    form,
    isReady,
    delivery: delivery.data,
    outcome: action.error === null ? outcome : { ok: false, message: action.error },
    run: action.run,
    running: action.running?.[0] ?? null,

    chooseProvider(provider: string) {
      const { host, port, security } = presetFor(provider);
      form.set(
        provider === 'custom' ? { provider } : { provider, host, port: String(port), security },
      );
    },

    async remove() {
      const isConfirmed = await confirm({
        title: 'Stop sending email?',
        message: 'The saved email settings and the password are removed from this computer.',
        confirmLabel: 'Remove',
        tone: 'danger',
      });
      if (isConfirmed) await clear.run();
    },
  };
}

export type MailboxState = ReturnType<typeof useMailbox>;
