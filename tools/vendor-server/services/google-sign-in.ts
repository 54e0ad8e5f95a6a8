// Signing in with Google. A local form that accepts any address stands in for Google's page.
import { randomInt } from 'node:crypto';
import { getOwnerByEmail, signIn } from '../auth';
import type { VendorDb } from '../db';
import { HttpError, textField } from '../http';
import { type Context, page, publicRoute, type Service } from '../router';
import { newKey } from '../secrets';
import { createOwner, requireEmail } from './accounts';

const SIGN_IN_TIMEOUT_MS = 15 * 60_000;

interface PendingSignIn {
  /**
   * The till asks with this key and the browser's form has it in its address, which is how the two
   * meet in one row.
   */
  poll: string;
  /** Empty until the form is submitted. */
  email: string;
  name: string;
  /** Only a new owner has to confirm a code. */
  code: string | null;
}

function requirePending(db: VendorDb, poll: unknown): PendingSignIn {
  const pending = db.get<PendingSignIn>(
    'SELECT * FROM google_sign_ins WHERE poll = ? AND expires_at > ?',
    textField(poll),
    Date.now(),
  );
  if (!pending) throw new HttpError(410, 'This sign-in has expired. Start again.');
  return pending;
}

function sendCode(db: VendorDb, poll: string, email: string): string {
  // Starting at 100,000 gives six digits without padding, up to 999,999. The new code overwrites
  // the previous one, so after a resend the earlier code no longer works.
  const code = String(randomInt(100_000, 1_000_000));
  db.run('UPDATE google_sign_ins SET code = ? WHERE poll = ?', code, poll);
  console.log(`\nSign-in code for ${email}: ${code}\n`);
  return code;
}

const codeStep = (email: string) => ({ email, minutes: 10, delivery: 'console' });

/**
 * Reached from polling, for an address that has an owner, and from confirm, for a new one.
 * Deleting the row first makes the sign-in usable once. The owner is looked up again here because
 * one may have been created since the form was submitted; then that owner is used and "created" is
 * false.
 */
function finish(db: VendorDb, { poll, email, name }: PendingSignIn) {
  db.run('DELETE FROM google_sign_ins WHERE poll = ?', poll);
  const existing = getOwnerByEmail(db, email);
  return { ok: true, ...signIn(db, existing ?? createOwner(db, name, email)), created: !existing };
}

function start({ db, baseUrl }: Context) {
  const poll = newKey();
  const expiresAt = Date.now() + SIGN_IN_TIMEOUT_MS;
  // The other columns take their defaults, and the poll route reads them as a form that nobody has
  // submitted yet.
  db.run('INSERT INTO google_sign_ins (poll, expires_at) VALUES (?, ?)', poll, expiresAt);
  return { poll, expiresAt, url: `${baseUrl}/google/${poll}` };
}

function showForm({ db, params }: Context) {
  requirePending(db, params[0]);
  const fields = [
    { name: 'name', label: 'Your name' },
    { name: 'email', label: 'Email address', type: 'email' },
  ];
  return page({
    title: 'Sign in with a practice account',
    text: 'This page stands where Google would ask who you are. Any address will do.',
    form: { fields, button: 'Continue' },
  });
}

function submitForm({ db, params, body }: Context) {
  const { poll } = requirePending(db, params[0]);
  const email = requireEmail(body.email);
  // The form can be submitted again before the till finishes. Clearing the code matters then: if a
  // new address is followed by one that has an owner, a leftover code would still make the till
  // ask for it. Without a name, the address serves as the name.
  db.run(
    'UPDATE google_sign_ins SET email = ?, name = ?, code = NULL WHERE poll = ?',
    email,
    textField(body.name) || email,
    poll,
  );
  // For a known owner the code stays null, so the till's next poll signs in directly.
  if (getOwnerByEmail(db, email)) {
    return page({
      title: 'You are signed in',
      text: 'Go back to the till: it carries on by itself.',
    });
  }
  // sendCode stores the code for the confirm route and returns it, so the page can show it as its
  // heading.
  return page({
    title: sendCode(db, poll, email),
    text: 'Go back to the till and type this code there. You only need to do this once.',
  });
}

export const googleSignIn: Service = {
  tables: `CREATE TABLE IF NOT EXISTS google_sign_ins (
    poll TEXT PRIMARY KEY, email TEXT NOT NULL DEFAULT '', name TEXT NOT NULL DEFAULT '',
    code TEXT, expires_at INTEGER NOT NULL)`,
  routes: [
    publicRoute('GET /v1/catalogue', () => ({ google: true })),
    publicRoute('POST /v1/auth/google/start', start),
    publicRoute('GET /google/:poll', showForm),
    publicRoute('POST /google/:poll', submitForm),
    publicRoute('POST /v1/auth/google/poll', ({ db, body }) => {
      const pending = requirePending(db, body.poll);
      // The row decides between three answers: no address yet means pending, an address with a
      // code means the till must ask for the code, and an address without one finishes the
      // sign-in.
      if (!pending.email) return { pending: true };
      return pending.code ? { otpRequired: true, ...codeStep(pending.email) } : finish(db, pending);
    }),
    publicRoute('POST /v1/auth/google/resend', ({ db, body }) => {
      const { poll, email, code } = requirePending(db, body.poll);
      // There is no code to replace until the form has been submitted for a new owner.
      if (!code) throw new HttpError(409, 'Finish signing in in your browser first.');
      sendCode(db, poll, email);
      return codeStep(email);
    }),
    publicRoute('POST /v1/auth/google/confirm', ({ db, body }) => {
      const pending = requirePending(db, body.poll);
      // Before the form is submitted the stored code is null, which no text equals, so confirming
      // too early fails here and doesn't reach finish.
      if (textField(body.code) !== pending.code)
        throw new HttpError(400, 'That code is not right.');
      return finish(db, pending);
    }),
  ],
};
