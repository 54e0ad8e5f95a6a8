// Builds the MIME text of an outgoing mail.
import { randomUUID } from 'node:crypto';
import { isEmail } from '@shared/mail';

export interface MailContent {
  subject: string;
  text: string;
  html: string;
  attachments?: { filename: string; contentType: string; content: Buffer }[];
}

export interface MailMessage extends MailContent {
  from: { name: string; email: string };
  to: string;
  replyTo?: string;
  /** Goes into the envelope only, never into a header. */
  bcc?: string;
}

export const CRLF = '\r\n';
const PRINTABLE_ASCII = /^[\x20-\x7e]*$/;

export const b64 = (text: string): string => Buffer.from(text).toString('base64');

const wrap76 = (text: string): string => text.match(/.{1,76}/g)?.join(CRLF) ?? '';

/** Every header value passes through this, so a line break can't start another header. */
const oneLine = (text: string): string => text.replace(/[\r\n]+/g, ' ').trim();

function encodeWord(text: string): string {
  const line = oneLine(text);
  return PRINTABLE_ASCII.test(line) ? line : `=?UTF-8?B?${b64(line)}?=`;
}

function address(name: string, email: string): string {
  const line = oneLine(name);
  if (!line) return `<${email}>`;
  const shown = PRINTABLE_ASCII.test(line)
    ? `"${line.replace(/["\\]/g, '\\$&')}"`
    : encodeWord(line);
  return `${shown} <${email}>`;
}

/** Returns the address as it may stand in a header or a command. Throws if it isn't one. */
export function safeAddress(text: string): string {
  const line = oneLine(text);
  if (!isEmail(line)) throw new Error(`“${line}” is not an email address.`);
  return line;
}

/** Doubles a dot at the start of a line, which would otherwise end the DATA command. */
export const dotStuff = (text: string): string => text.replace(/(^|\r\n)\./g, '$1..');

const part = (boundary: string, headers: string[], content: Buffer): string[] => [
  `--${boundary}`,
  ...headers,
  'Content-Transfer-Encoding: base64',
  '',
  wrap76(content.toString('base64')),
];

export function buildMessage(mail: MailMessage, messageId: string, date = new Date()): string {
  const outer = `mix-${randomUUID()}`;
  const inner = `alt-${randomUUID()}`;
  const attachments = (mail.attachments ?? []).flatMap(({ filename, contentType, content }) => {
    const name = oneLine(filename).replace(/["\\]/g, '');
    const headers = [
      `Content-Type: ${contentType}; name="${name}"`,
      `Content-Disposition: attachment; filename="${name}"`,
    ];
    return part(outer, headers, content);
  });
  return [
    `From: ${address(mail.from.name, safeAddress(mail.from.email))}`,
    `To: <${safeAddress(mail.to)}>`,
    ...(mail.replyTo ? [`Reply-To: <${safeAddress(mail.replyTo)}>`] : []),
    `Subject: ${encodeWord(mail.subject)}`,
    `Date: ${date.toUTCString().replace('GMT', '+0000')}`,
    `Message-ID: ${messageId}`,
    'MIME-Version: 1.0',
    `Content-Type: multipart/mixed; boundary="${outer}"`,
    '',
    `--${outer}`,
    `Content-Type: multipart/alternative; boundary="${inner}"`,
    '',
    ...part(inner, ['Content-Type: text/plain; charset=utf-8'], Buffer.from(mail.text)),
    ...part(inner, ['Content-Type: text/html; charset=utf-8'], Buffer.from(mail.html)),
    `--${inner}--`,
    ...attachments,
    `--${outer}--`,
    '',
  ].join(CRLF);
}
