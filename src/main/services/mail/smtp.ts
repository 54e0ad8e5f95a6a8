// Sends one mail over SMTP, on a connection of its own.
import { randomUUID } from 'node:crypto';
import { hostname } from 'node:os';
import { type MailSecurity, presetFor } from '@shared/mail';
import { messageOf } from '@shared/values';
import { Conversation } from './conversation';
import { b64, buildMessage, CRLF, dotStuff, type MailMessage, safeAddress } from './message';
import { PutOffError, SmtpError } from './smtp-errors';

export interface SmtpOptions {
  host: string;
  port: number;
  /** "none" is allowed for a loopback host only. */
  security: MailSecurity | 'none';
  username: string;
  password: string;
  timeoutMs?: number;
}

const TIMEOUT_MS = 25_000;
/** Servers examine a message before they accept it. Sending it again meanwhile would double it. */
const ACCEPT_TIMEOUT_MS = 4 * 60_000;
const LOOPBACK = ['127.0.0.1', '::1', 'localhost'];

/** Throws unless the host name and the port are well-formed. */
export function assertServer(host: string, port: number): void {
  if (!host || /[\s/]/.test(host)) {
    throw new Error(`Enter the outgoing mail server, e.g. ${presetFor('gmail').host}.`);
  }
  if (!Number.isInteger(port) || port < 1 || port > 65_535) {
    throw new Error('The port must be a number, usually 465 or 587.');
  }
}

const clientName = (): string =>
  (hostname().replace(/[^A-Za-z0-9.-]/g, '') || 'orvane-pos').slice(0, 60);

/** Returns the server's extensions, as it lists them once the connection is encrypted. */
async function greet(smtp: Conversation, useStartTls: boolean): Promise<string[]> {
  const hello = async () => (await smtp.command(`EHLO ${clientName()}`, [250])).lines;
  await smtp.expect([220], 'connect');
  const extensions = await hello();
  if (!useStartTls) return extensions;
  if (!extensions.some((line) => /^STARTTLS\b/i.test(line))) {
    throw new Error('This server does not offer STARTTLS on this port. Try port 465 with SSL/TLS.');
  }
  await smtp.command('STARTTLS', [220]);
  await smtp.upgradeToTls();
  return hello();
}

async function signIn(
  smtp: Conversation,
  extensions: string[],
  { username, password }: SmtpOptions,
): Promise<void> {
  const mechanisms = extensions.find((line) => /^AUTH[ =]/i.test(line)) ?? '';
  const offers = (name: string) => mechanisms.toUpperCase().split(/[ =]/).includes(name);
  if (offers('PLAIN')) {
    await smtp.command(`AUTH PLAIN ${b64(`\0${username}\0${password}`)}`, [235], 'AUTH PLAIN ****');
  } else if (offers('LOGIN')) {
    await smtp.command('AUTH LOGIN', [334]);
    await smtp.command(b64(username), [334], 'AUTH LOGIN (user)');
    await smtp.command(b64(password), [235], 'AUTH LOGIN (password)');
  } else {
    throw new Error(
      'This mail server does not accept a password sign-in on this connection. Check the port and security setting.',
    );
  }
}

/** Every failure throws a message meant for the user. Nothing is retried. */
export async function sendMail(
  options: SmtpOptions,
  mail: MailMessage,
): Promise<{ messageId: string; response: string }> {
  const { port, security, timeoutMs = TIMEOUT_MS } = options;
  const host = options.host.trim().toLowerCase();
  assertServer(host, port);
  if (security === 'none' && !LOOPBACK.includes(host)) {
    throw new Error('Mail can only be sent over an encrypted connection.');
  }
  const sender = safeAddress(mail.from.email);
  const messageId = `<${randomUUID()}@${sender.split('@')[1]}>`;
  const message = buildMessage(mail, messageId);
  const to = safeAddress(mail.to);
  const bcc = safeAddress(mail.bcc || to);
  const recipients = bcc.toLowerCase() === to.toLowerCase() ? [to] : [to, bcc];

  let smtp: Conversation | undefined;
  let isMailboxReady = false;
  try {
    smtp = await Conversation.open({ host, port, timeoutMs }, security === 'ssl');
    const extensions = await greet(smtp, security === 'starttls');
    if (options.username) await signIn(smtp, extensions, options);
    await smtp.command(`MAIL FROM:<${sender}>`, [250]);
    isMailboxReady = true;
    for (const recipient of recipients) await smtp.command(`RCPT TO:<${recipient}>`, [250, 251]);
    await smtp.command('DATA', [354]);
    const accepted = await smtp.command(
      `${dotStuff(message)}${CRLF}.`,
      [250],
      'DATA',
      ACCEPT_TIMEOUT_MS,
    );
    // The mail has been accepted, so a failed goodbye must not make the caller send it again.
    await smtp.command('QUIT', [221]).catch(() => {});
    return { messageId, response: accepted.text };
  } catch (error) {
    // Until the mailbox is ready, a failure has nothing to do with this mail.
    const isPutOff = !isMailboxReady || (error instanceof SmtpError && error.isTemporary);
    throw isPutOff ? new PutOffError(messageOf(error), { cause: error }) : error;
  } finally {
    smtp?.close();
  }
}
