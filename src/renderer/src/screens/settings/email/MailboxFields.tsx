// The fields of the mailbox form.
import { isEmail, MAIL_PRESETS, MAX_SENDER_NAME_LENGTH, presetFor } from '@shared/mail';
import type { MailConfig } from '@shared/routes/mail';
import { digitsOf } from '@shared/values';
import { useState } from 'react';
import { api } from '../../../lib/api';
import { useAction, useApp } from '../../../state';
import {
  Button,
  cx,
  type FieldChange,
  Icon,
  Input,
  Notice,
  SecretInput,
  Select,
} from '../../../ui';
import type { MailboxState } from './use-mailbox';

const APP_PASSWORDS_URL = 'https://myaccount.google.com/apppasswords';
const SECURITY_OPTIONS = [
  { value: 'ssl', label: 'SSL/TLS (465)' },
  { value: 'starttls', label: 'STARTTLS (587)' },
];

type Form = MailboxState['form'];

const trimmedField = (form: Form, key: 'email' | 'host' | 'username' | 'replyTo') => ({
  value: form.values[key],
  onChange: ({ target }: FieldChange) => form.set({ [key]: target.value.trim() }),
});

const addressError = (text: string) =>
  text && !isEmail(text) ? 'That is not an email address.' : null;

export function MailboxFields({ config, mailbox }: { config: MailConfig; mailbox: MailboxState }) {
  const { form, chooseProvider } = mailbox;
  const { provider, email } = form.values;
  const storeName = useApp((app) => app.settings?.storeName);
  const [advanced, setAdvanced] = useState(provider === 'custom');
  return (
    <>
      <Select
        label="Email provider"
        options={MAIL_PRESETS.map(({ id, label }) => ({ value: id, label }))}
        value={provider}
        onChange={({ target }) => {
          chooseProvider(target.value);
          setAdvanced(target.value === 'custom');
        }}
      />
      <div className="grid gap-4 sm:grid-cols-2">
        <Input
          label="Your business email"
          type="email"
          icon="mail"
          placeholder="shop@example.com"
          error={addressError(email)}
          {...trimmedField(form, 'email')}
        />
        <Input
          label="Name customers see"
          placeholder={storeName}
          maxLength={MAX_SENDER_NAME_LENGTH}
          {...form.field('fromName')}
        />
      </div>
      <SecretInput
        label={provider === 'gmail' || provider === 'yahoo' ? 'App password' : 'Password'}
        placeholder={
          config.hasPassword ? '•••••••• saved — type to replace' : 'The password for this mailbox'
        }
        hint="Stored encrypted for this shop. Gmail and Yahoo require an App Password, not your usual account password."
        {...form.field('password')}
      />
      <PresetNote provider={provider} />
      {!config.encryptionReady && (
        <Notice tone="danger">
          This server cannot save mailbox passwords yet. Your provider needs to configure credential
          encryption.
        </Notice>
      )}
      <button
        type="button"
        aria-expanded={advanced}
        onClick={() => setAdvanced(!advanced)}
        className="control -my-2 flex h-11 w-fit items-center gap-1.5 rounded-field text-sm font-semibold text-muted hover:text-ink"
      >
        Server settings{provider !== 'custom' && ' (filled in for you)'}
        <Icon
          name="chevronDown"
          size={16}
          className={cx('transition-transform', advanced && 'rotate-180')}
        />
      </button>
      {advanced && <ServerFields form={form} />}
    </>
  );
}

function PresetNote({ provider }: { provider: string }) {
  const { label, note } = presetFor(provider);
  const open = useAction(() => api.sys.openExternal(APP_PASSWORDS_URL));
  const link = provider === 'gmail' && (
    <Button size="sm" iconRight="openOutside" onClick={() => open.run()}>
      Create a Google App Password
    </Button>
  );
  return (
    <Notice tone="muted" title={label} action={link}>
      {note}
    </Notice>
  );
}

function ServerFields({ form }: { form: Form }) {
  const { email, port, security, replyTo } = form.values;
  return (
    <div className="grid gap-4 rounded-field border border-line bg-raised p-4 sm:grid-cols-2">
      <Input
        label="Outgoing server (SMTP)"
        placeholder="smtp.example.com"
        {...trimmedField(form, 'host')}
      />
      <div className="grid grid-cols-[5rem_1fr] gap-4">
        <Input
          label="Port"
          inputMode="numeric"
          value={port}
          onChange={({ target }) => form.set({ port: digitsOf(target.value).slice(0, 5) })}
        />
        <Select
          label="Security"
          options={SECURITY_OPTIONS}
          value={security}
          onChange={({ target }) =>
            form.set({ security: target.value === 'ssl' ? 'ssl' : 'starttls' })
          }
        />
      </div>
      <Input
        label="Sign-in name"
        autoComplete="off"
        placeholder={email || 'Usually your email address'}
        hint="Leave blank to sign in with the email address."
        {...trimmedField(form, 'username')}
      />
      <Input
        label="Replies go to (optional)"
        type="email"
        placeholder="Same address"
        error={addressError(replyTo)}
        {...trimmedField(form, 'replyTo')}
      />
    </div>
  );
}
