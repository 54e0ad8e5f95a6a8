// A real SMTP server for tests, with a fresh certificate that this process trusts.
import { execFileSync } from 'node:child_process';
import { EventEmitter, once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import tls from 'node:tls';
import type { MailConfigInput } from '@shared/routes/mail';
import { type ParsedMail, simpleParser } from 'mailparser';
import { SMTPServer, type SMTPServerOptions } from 'smtp-server';

export const MAILBOX = { email: 'till@shop.test', password: 'pässword 4 mail' };

/** `names` lists what the certificate is valid for, as in "DNS:localhost,IP:127.0.0.1". */
export function createCertificate(names: string, { trusted = true } = {}) {
  const request = `req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 -keyout - -subj /CN=${crypto.randomUUID()} -addext subjectAltName=${names}`;
  const pem = execFileSync('openssl', request.split(' '), { encoding: 'utf8', stdio: 'pipe' });
  const cert = pem.slice(pem.indexOf('-----BEGIN CERTIFICATE'));
  if (trusted) tls.setDefaultCACertificates([...tls.getCACertificates(), cert]);
  return { key: pem, cert };
}

interface ReceivedMail extends ParsedMail {
  raw: string;
  /** The envelope's recipients, blind copies included. */
  recipients: string[];
  isEncrypted: boolean;
}

export interface MailServer {
  port: number;
  /** The payload of "mail:save" that points a till at this server. */
  config: MailConfigInput;
  inbox: ReceivedMail[];
  /** Awaited before each mail is accepted. A rejection refuses the mail. */
  beforeAccept: (() => Promise<unknown>) | null;
  stop(): Promise<void>;
}

/** Speaks TLS from the first byte, or offers STARTTLS with `secure: false`. */
export async function startMailServer(options: SMTPServerOptions = {}): Promise<MailServer> {
  const smtp = new SMTPServer({
    secure: true,
    disableReverseLookup: true,
    closeTimeout: 1,
    ...(options.cert ? {} : createCertificate('DNS:localhost,IP:127.0.0.1')),
    onAuth({ username, password }, _session, done) {
      if (username === MAILBOX.email && password === MAILBOX.password)
        done(null, { user: username });
      else done(new Error(`Wrong password ${password}`));
    },
    onData(stream, { envelope, secure: isEncrypted }, done) {
      const receive = async () => {
        const raw = await buffer(stream);
        await server.beforeAccept?.();
        const recipients = envelope.rcptTo.map(({ address }) => address);
        server.inbox.push({
          ...(await simpleParser(raw)),
          raw: String(raw),
          recipients,
          isEncrypted,
        });
      };
      receive().then(() => done(), done);
    },
    ...options,
  });
  // A client that rejects the certificate drops the connection, which the server reports here.
  smtp.on('error', () => {});
  await once(smtp.listen(0, '127.0.0.1'), 'listening');
  const { port } = smtp.server.address() as AddressInfo;
  const server: MailServer = {
    port,
    config: {
      ...MAILBOX,
      provider: 'custom',
      fromName: 'Corner Shop',
      host: '127.0.0.1',
      port,
      security: options.secure === false ? 'starttls' : 'ssl',
      username: '',
      replyTo: '',
      copyToShop: false,
    },
    inbox: [],
    beforeAccept: null,
    stop: () => new Promise((resolve) => smtp.close(resolve)),
  };
  return server;
}

/** Keeps mail from being accepted until `release` is called. `reached` resolves on the first one. */
export function holdMail(server: MailServer): { reached: Promise<unknown>; release: () => void } {
  const events = new EventEmitter();
  server.beforeAccept = () => {
    events.emit('reached');
    return once(events, 'released');
  };
  return { reached: once(events, 'reached'), release: () => events.emit('released') };
}

export const pdfText = (pdf: Buffer | undefined): string =>
  execFileSync('pdftotext', ['-', '-'], { input: pdf, encoding: 'utf8' });
