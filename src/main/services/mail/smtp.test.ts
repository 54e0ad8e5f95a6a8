// The SMTP client and its messages, against a real server and against scripted sockets.
import { once } from 'node:events';
import { type AddressInfo, createServer, type Socket } from 'node:net';
import { TLSSocket } from 'node:tls';
import type { SMTPServerOptions } from 'smtp-server';
import { expect, it, onTestFinished } from 'vitest';
import { createCertificate, MAILBOX, startMailServer } from '../../../../test/mail-server';
import { buildMessage, dotStuff, type MailMessage } from './message';
import { type SmtpOptions, sendMail } from './smtp';
import { PutOffError } from './smtp-errors';

/**
 * Tests sendMail from two sides. realServer starts a full SMTP server and returns a send function
 * bound to its port and security, while sendToScript plays fixed replies over a bare socket, which
 * gives control over timing, broken replies and lost connections. Both lay a test's options over
 * the same ACCOUNT, so a test names just what differs. The last test needs no server and calls
 * buildMessage and dotStuff directly.
 */
const MAIL: MailMessage = {
  from: { name: 'Corner "Shop"', email: MAILBOX.email },
  to: 'ann@example.com',
  subject: 'Invoice 1 — £5',
  text: 'Thank you, Zoë',
  html: '<p>Thank you</p>',
};
const ACCOUNT = { host: '127.0.0.1', username: MAILBOX.email, password: MAILBOX.password };

async function realServer(serverOptions: SMTPServerOptions = {}) {
  const server = await startMailServer(serverOptions);
  onTestFinished(server.stop);
  const { port, security } = server.config;
  // The overrides are spread last, so a test can replace even the port and security that the
  // server reported.
  const send = (options: Partial<SmtpOptions> = {}, mail: Partial<MailMessage> = {}) =>
    sendMail({ ...ACCOUNT, port, security, ...options }, { ...MAIL, ...mail });
  return { server, send };
}

// signIn prefers PLAIN whatever the listed order, so the first row signs in with PLAIN although
// LOGIN stands before it. The second row leaves LOGIN as the sole choice.
it.each<[string, SMTPServerOptions]>([
  ['implicit TLS and PLAIN', { authMethods: ['LOGIN', 'PLAIN'] }],
  ['STARTTLS and LOGIN', { secure: false, authMethods: ['LOGIN'] }],
])('delivers over %s', async (_, options) => {
  const { server, send } = await realServer(options);
  // The bytes count from 0 to 250 and start over. As 251 is prime, the pattern does not line up
  // with base64 lines of 57 bytes or with power-of-two chunks, so a lost or swapped piece would
  // change the content.
  const content = Buffer.from(Array.from({ length: 200_000 }, (_, i) => i % 251));
  const attachments = [{ filename: 'a.pdf', contentType: 'application/pdf', content }];
  const { messageId } = await send(
    {},
    { attachments, bcc: 'copy@shop.test', replyTo: 'r@shop.test' },
  );
  // sendMail trims and lower-cases the host. The bcc differs from the recipient in case alone, so
  // one RCPT TO is sent, with the spelling of "to".
  await send({ host: ' LocalHost ' }, { bcc: 'ANN@example.com' });

  const [mail, second] = server.inbox;
  expect(mail).toMatchObject({
    isEncrypted: true,
    messageId,
    recipients: ['ann@example.com', 'copy@shop.test'],
    from: { value: [{ name: 'Corner "Shop"', address: MAILBOX.email }] },
    replyTo: { text: 'r@shop.test' },
    subject: MAIL.subject,
    text: MAIL.text,
    html: MAIL.html,
  });
  expect(mail?.attachments[0]?.content.equals(content)).toBe(true);
  // The bcc address belongs in the envelope, as checked above, and must not show up in the mail
  // that the recipients read.
  expect(mail?.raw).not.toContain('copy@shop.test');
  // At least one base64 line is exactly 76 characters long, and the next check finds no longer
  // one.
  expect(mail?.raw).toMatch(/^[\w+/]{76}\r$/m);
  expect(mail?.raw).not.toMatch(/^[\w+/]{77}/m);
  expect(second?.recipients).toEqual(['ann@example.com']);
});

it.each([true, false])('verifies the certificate (implicit TLS: %s)', async (secure) => {
  const refused = 'security certificate could not be verified';
  // This certificate names the right address, so the missing trust is what gets it refused.
  const untrusted = createCertificate('IP:127.0.0.1', { trusted: false });
  await expect((await realServer({ secure, ...untrusted })).send()).rejects.toThrow(refused);

  // A certificate for a name must not pass for an address, nor the other way round.
  const serverNames: string[] = [];
  // Records the name that the client asked for in the TLS handshake.
  const onSecure: SMTPServerOptions['onSecure'] = (socket, _session, done) => {
    serverNames.push(String((socket as TLSSocket).servername));
    done();
  };
  const byName = await realServer({ secure, onSecure, ...createCertificate('DNS:localhost') });
  const byAddress = await realServer({ secure, onSecure, ...createCertificate('IP:127.0.0.1') });
  await byName.send({ host: 'localhost' });
  await byAddress.send();
  // TLS sends no server name for an IP address, and Node then reports false, which String turns
  // into text. The check stands before the two refused sends because they use the same servers and
  // array.
  expect(serverNames).toEqual(['localhost', 'false']);
  await expect(byName.send()).rejects.toThrow(refused);
  await expect(byAddress.send({ host: 'localhost' })).rejects.toThrow(refused);
});

/**
 * Fits both onMailFrom and onRcptTo. The error's message becomes the text of the server's reply,
 * which the expected messages quote.
 */
const refuse = (_address: unknown, _session: unknown, done: (error: Error) => void) =>
  done(new Error('Not here'));

// Each row holds the server's options, the client's overrides and the message to expect. The last
// row fails before a connection is opened, because "none" is allowed for a loopback host alone.
it.each<[SMTPServerOptions, Partial<SmtpOptions>, RegExp]>([
  [{}, { password: 'secret' }, /^The mail server did not accept this .* not the normal one\.$/],
  [{ onMailFrom: refuse }, {}, /would not send as this address.*\(Not here\)$/],
  [{ onRcptTo: refuse }, {}, /would not deliver to that address: Not here$/],
  [{ secure: false, hideSTARTTLS: true }, {}, /does not offer STARTTLS/],
  [{ authMethods: ['XOAUTH2'] }, {}, /does not accept a password sign-in/],
  [{ secure: false }, { security: 'ssl' }, /Check the port and security setting/],
  [{}, { port: 1 }, /^Could not connect to 127.0.0.1 on port 1\. Check/],
  [{}, { host: 'mail.example.com', security: 'none' }, /only be sent over an encrypted/],
])('explains a failure: %# %j %j', async (serverOptions, options, message) => {
  const { server, send } = await realServer(serverOptions);
  await expect(send(options)).rejects.toThrow(message);
  expect(server.inbox).toEqual([]);
});

/**
 * A string is written as it stands. A function gets the socket, so it can delay, close or encrypt
 * the connection.
 */
type Step = string | ((socket: Socket) => unknown);

/** Greets, then answers each chunk from the client with the next step; silent after the last. */
async function sendToScript(steps: Step[], options: Partial<SmtpOptions> = {}) {
  const listen = (socket: Socket) => {
    // Without a listener, Node throws a socket error as an uncaught exception, and a deliberate
    // disconnect could then fail the run.
    socket.on('error', () => {});
    socket.on('data', () => {
      const step = steps.shift();
      // When the steps run out, an empty string is written, which sends nothing, so the client
      // waits until its timeout.
      const next = typeof step === 'function' ? step(socket) : socket.write(step ?? '');
      // After a step has wrapped the socket in TLS, the remaining steps answer what arrives
      // decrypted.
      if (next instanceof TLSSocket) listen(next);
    });
  };
  const server = createServer((socket) => {
    socket.write('220 ready\r\n');
    listen(socket);
  });
  onTestFinished(() => void server.close());
  // Port 0 lets the system choose a free port, which is known only once the server is listening.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  return sendMail({ ...ACCOUNT, port, security: 'none', ...options }, MAIL);
}

/**
 * Answers EHLO, AUTH PLAIN, MAIL FROM, RCPT TO and DATA in that order, so the step after these
 * answers the message itself. MAIL has no bcc, hence a single RCPT reply.
 */
const UP_TO_DATA = [
  '250-hello\r\n250 AUTH=PLAIN\r\n',
  '235 ok\r\n',
  '250 ok\r\n',
  '251 ok\r\n',
  '354 go\r\n',
];
const OFFER_TLS = '250-hello\r\n250 STARTTLS\r\n';

it('reads a reply that arrives in pieces, and ignores a failed goodbye', async () => {
  // Cuts the reply in the middle of its second code, "25" and then "0 as 7". Ending the socket
  // right after it leaves QUIT without an answer, which sendMail ignores.
  const inPieces = (socket: Socket) =>
    socket.write('250-queued\r\n25', () => setTimeout(() => socket.end('0 as 7\r\n'), 20));
  expect(await sendToScript([...UP_TO_DATA, inPieces])).toMatchObject({ response: 'queued as 7' });
});

it('waits longer than for any other reply while the server examines the message', async () => {
  // 2500 ms is longer than the 2000 ms timeout, so this passes only because sendMail gives the
  // message its own limit of four minutes.
  const examine = (socket: Socket) => setTimeout(() => socket.write('250 clean\r\n'), 2500);
  const options = { timeoutMs: 2000 };
  expect(await sendToScript([...UP_TO_DATA, examine], options)).toMatchObject({
    response: 'clean',
  });
});

// The boolean tells whether a PutOffError is expected. Before MAIL FROM is accepted, that holds
// for every failure. Afterwards it takes a 4xx reply: 421 qualifies, while 252, 554 and a closed
// connection do not.
it.each<[string, isPutOff: boolean, Step[], Partial<SmtpOptions>?]>([
  // The server may have accepted the mail.
  ['closed the connection.', false, [...UP_TO_DATA, (socket) => socket.end()]],
  ['refused the message: 252 maybe', false, [...UP_TO_DATA, '252 maybe\r\n']],
  ['refused the message: 554 spam', false, [...UP_TO_DATA, '554 spam\r\n']],
  ['refused the message: 421 busy', true, [...UP_TO_DATA, '421 busy\r\n']],
  ['did not accept this email address', true, [...UP_TO_DATA.slice(0, 1), '535 no\r\n']],
  ['closed the connection.', true, [(socket) => socket.resetAndDestroy()]],
  ['The mail server stopped answering.', true, [], { timeoutMs: 1000 }],
  ['— no answer.', true, [OFFER_TLS, '220 go\r\n'], { security: 'starttls', timeoutMs: 2000 }],
])('fails with "%s" (to be sent later: %s)', async (message, isPutOff, steps, options) => {
  // Turns the rejection into a value, so that both its message and its class can be checked.
  const error = await sendToScript(steps, options).catch((cause) => cause);
  expect(error.message).toContain(message);
  expect(error instanceof PutOffError).toBe(isPutOff);
});

it('discards text injected before the TLS handshake', async () => {
  const certificate = createCertificate('IP:127.0.0.1');
  const startTls = (socket: Socket) => {
    // The 554 travels in plain text, in the same write as the 220. If the client kept it, it would
    // take it for the answer to its second EHLO.
    socket.write('220 go\r\n554 injected\r\n');
    return new TLSSocket(socket, { isServer: true, ...certificate });
  };
  // The EHLO reply in UP_TO_DATA answers the second greeting, the one sent after the handshake.
  const steps = [OFFER_TLS, startTls, ...UP_TO_DATA, '250 done\r\n', '221 bye\r\n'];
  expect(await sendToScript(steps, { security: 'starttls' })).toMatchObject({ response: 'done' });
});

it('lets no line break become a header or end the data', () => {
  const evil = 'a\r\nBcc: "eve"@example.com';
  const attachments = [{ filename: evil, contentType: 'application/pdf', content: Buffer.of(1) }];
  // Puts the same text into the sender's name, the subject and the file name, the three places
  // where it could start a new header.
  const mail = { ...MAIL, from: { ...MAIL.from, name: evil }, subject: evil, attachments };
  const text = buildMessage(mail, '<1@shop.test>', new Date(0));
  expect(text.split('\r\n').slice(0, 4)).toEqual([
    'From: "a Bcc: \\"eve\\"@example.com" <till@shop.test>',
    'To: <ann@example.com>',
    'Subject: a Bcc: "eve"@example.com',
    'Date: Thu, 01 Jan 1970 00:00:00 +0000',
  ]);
  expect(text).toContain('filename="a Bcc: eve@example.com"\r\n');
  // An address with a line break is refused, whereas names and subjects have theirs replaced by a
  // space.
  expect(() => buildMessage({ ...MAIL, to: `a@b.cd\n${evil}` }, '')).toThrow(
    'not an email address',
  );
  // A line with a lone dot ends the data in SMTP, so a dot at the start of a line is doubled. The
  // dot after "b" is left as it is.
  expect(dotStuff('.a\r\n.\r\nb.')).toBe('..a\r\n..\r\nb.');
});
