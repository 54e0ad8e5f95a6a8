// Maps SMTP refusals and socket errors to messages that tell a shop owner what to fix.

export interface SmtpReply {
  code: number;
  /** Each line without its code. */
  lines: string[];
  text: string;
}

function explain({ code, text }: SmtpReply, commandShown: string): string {
  // The server's text is left out here, because it may echo the credentials.
  if (code === 534 || code === 535 || commandShown.startsWith('AUTH')) {
    return 'The mail server did not accept this email address and password. Gmail, Yahoo and most accounts with two-step sign-in need an app password here, not the normal one.';
  }
  if (commandShown.startsWith('RCPT')) {
    return `The mail server would not deliver to that address: ${text}`;
  }
  if (commandShown.startsWith('MAIL FROM')) {
    return `The mail server would not send as this address. It usually has to be the same address you signed in with. (${text})`;
  }
  return `The mail server refused the message: ${code} ${text}`;
}

export class SmtpError extends Error {
  constructor(
    readonly reply: SmtpReply,
    /** The refused command, with secrets masked. */
    readonly commandShown: string,
  ) {
    super(explain(reply, commandShown));
  }

  get isTemporary(): boolean {
    return this.reply.code >= 400 && this.reply.code < 500;
  }
}

/** The server certainly didn't accept the mail, and may do so later. */
export class PutOffError extends Error {}

const UNKNOWN_HOST = ['ENOTFOUND', 'EAI_AGAIN'];
const UNREACHABLE = [
  'ECONNREFUSED',
  'ETIMEDOUT',
  'ECONNRESET',
  'ENETUNREACH',
  'EHOSTUNREACH',
  // How OpenSSL reports a plain-text greeting: SSL/TLS was chosen for a STARTTLS port.
  'ERR_SSL_WRONG_VERSION_NUMBER',
  'ERR_SSL_PACKET_LENGTH_TOO_LONG',
];

export function friendlySocketError(
  error: NodeJS.ErrnoException,
  host: string,
  port: number,
): Error {
  const { code = '', message } = error;
  if (UNKNOWN_HOST.includes(code)) {
    return new Error(
      `Could not find the mail server “${host}”. Check the server name, and that this computer is online.`,
    );
  }
  if (UNREACHABLE.includes(code)) {
    return new Error(
      `Could not connect to ${host} on port ${port}. Check the port and security setting, and that this network allows outgoing mail.`,
    );
  }
  if (/certificate|self.signed|CERT_/i.test(message)) {
    return new Error(
      `The mail server’s security certificate could not be verified (${message}). Check the server name.`,
    );
  }
  return error;
}
