// The shop's own mailbox: its settings, its password and the test mail.
import { isEmail, MAX_SENDER_NAME_LENGTH, presetFor, sameMailbox } from '@shared/mail';
import type { Mailbox, MailConfig, MailConfigInput, MailResult } from '@shared/routes/mail';
import { isRecord, textOf, trimmed } from '@shared/values';
import { sql } from '../../database/sql';
import { ownerEmail } from '../accounts/users';
import { audit } from '../core/audit';
import { pinBusiness } from '../core/pin-business';
import { getSetting, readStored, writeStored } from '../core/settings';
import { deleteSecret, encryptionAvailable, getSecret, hasSecret, setSecret } from '../core/vault';
import { serverRequest } from '../vendor/requests';
import { testMail } from './content';
import { assertServer, type SmtpOptions, sendMail } from './smtp';

const CONFIG_KEY = 'mail.config';
const PASSWORD_KEY = 'mail.password';

type StoredMailbox = Partial<Mailbox & Pick<MailConfig, 'verifiedAt'>>;

/** Counts saves and removals, so that a test mail can tell whether it tested the current mailbox. */
let changeCount = 0;

export const normalizeAddress = (value: unknown): string => trimmed(value).toLowerCase();

function readMailbox(): StoredMailbox | null {
  const stored = readStored(CONFIG_KEY);
  return isRecord(stored) ? stored : null;
}

export function getMailConfig(): MailConfig {
  const stored = readMailbox() ?? { email: ownerEmail() ?? '' };
  const provider = stored.provider ?? 'gmail';
  const preset = presetFor(provider);
  const { email = '', host = preset.host, port = preset.port } = stored;
  const hasPassword = hasSecret(PASSWORD_KEY);
  return {
    provider,
    fromName: stored.fromName ?? getSetting('storeName'),
    email,
    host,
    port,
    security: stored.security ?? preset.security,
    username: stored.username ?? '',
    replyTo: stored.replyTo ?? '',
    copyToShop: stored.copyToShop ?? false,
    autoSendInvoices: stored.autoSendInvoices ?? true,
    hasPassword,
    configured: isEmail(email) && Boolean(host && port) && hasPassword,
    encryptionReady: encryptionAvailable(),
    verifiedAt: stored.verifiedAt ?? null,
  };
}

function validatedMailbox(input: MailConfigInput): Mailbox {
  const { provider, security } = input;
  const email = normalizeAddress(input.email);
  if (!isEmail(email)) throw new Error('Enter the shop’s email address, e.g. shop@example.com.');
  const replyTo = normalizeAddress(input.replyTo);
  if (replyTo && !isEmail(replyTo))
    throw new Error('The reply-to address is not an email address.');
  const host = trimmed(input.host).toLowerCase();
  const port = Math.floor(Number(input.port));
  assertServer(host, port);
  if (security !== 'ssl' && security !== 'starttls') throw new Error('Choose SSL/TLS or STARTTLS.');
  if (presetFor(provider).id !== provider) throw new Error('Choose an email provider.');
  return {
    provider,
    fromName: trimmed(input.fromName).slice(0, MAX_SENDER_NAME_LENGTH) || getSetting('storeName'),
    email,
    host,
    port,
    security,
    username: trimmed(input.username),
    replyTo,
    copyToShop: Boolean(input.copyToShop),
    autoSendInvoices: Boolean(input.autoSendInvoices ?? true),
  };
}

function forgetPassword(): void {
  if (hasSecret(PASSWORD_KEY)) deleteSecret(PASSWORD_KEY);
}

export function saveMailConfig(input: MailConfigInput, userId: string): MailConfig {
  const mailbox = validatedMailbox(input);
  const { email, host, port, provider } = mailbox;
  const before = readMailbox() ?? {};
  const isSame = sameMailbox(before, mailbox);
  const password = textOf(input.password);
  const passwordChanged = password !== '';

  // Google shows its app passwords in groups of four.
  if (password)
    setSecret(PASSWORD_KEY, provider === 'gmail' ? password.replace(/\s/g, '') : password);
  else if (!isSame) forgetPassword();
  changeCount++;
  const verifiedAt = isSame && !passwordChanged ? (before.verifiedAt ?? null) : null;
  writeStored(CONFIG_KEY, { ...mailbox, verifiedAt });
  audit(userId, 'mail.configured', 'settings', null, {
    email,
    host,
    port,
    provider,
    passwordChanged,
  });
  return getMailConfig();
}

export function clearMailConfig(userId: string): MailConfig {
  changeCount++;
  sql('DELETE FROM settings WHERE key = ?').run(CONFIG_KEY);
  forgetPassword();
  audit(userId, 'mail.removed', 'settings', null);
  return getMailConfig();
}

export interface Transport {
  config: MailConfig;
  smtp: SmtpOptions;
  from: { name: string; email: string };
}

/** What `sendMail` needs to send from the shop's mailbox. Throws when there is none. */
export function transport(): Transport {
  const config = getMailConfig();
  if (!config.configured) {
    throw new Error(
      'Email is not set up on this till yet. A manager can add the shop’s email in Settings → Email.',
    );
  }
  const { host, port, email } = config;
  const isTestServer = host === '127.0.0.1' && process.env.ORVANE_MAIL_TEST === '1';
  return {
    config,
    from: { name: config.fromName, email },
    smtp: {
      host,
      port,
      security: isTestServer ? 'none' : config.security,
      username: config.username || email,
      password: getSecret(PASSWORD_KEY) ?? '',
    },
  };
}

/** Mails the shop's own address. `onVerified` runs once the mailbox has been marked as tested. */
export async function sendTestMail(userId: string, onVerified: () => void): Promise<MailResult> {
  const business = pinBusiness();
  const changeCountAtStart = changeCount;
  const { smtp, from } = transport();
  const to = from.email;
  await sendMail(smtp, { from, to, ...testMail(getSetting('storeName'), to) });
  if (business.isOpen() && changeCount === changeCountAtStart) {
    const stored = readMailbox();
    if (stored) writeStored(CONFIG_KEY, { ...stored, verifiedAt: Date.now() });
    audit(userId, 'mail.tested', 'settings', null, { to });
    onVerified();
  }
  return { ok: true, to };
}

/** Tells the vendor server a tested mailbox's address, for the tills that have no mailbox. */
export async function shareVerifiedInvoiceMailbox(): Promise<void> {
  const { configured, verifiedAt, email, fromName } = getMailConfig();
  if (configured && verifiedAt) {
    await serverRequest('/v1/shop/invoice-mail/share', { email, fromName });
  }
}
