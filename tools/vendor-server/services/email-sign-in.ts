// Signing in with e-mail address and owner PIN. The approval link is printed instead of mailed.
import { getOwnerByEmail, listShops, type Owner, signIn } from '../auth';
import type { VendorDb } from '../db';
import { HttpError, textField } from '../http';
import { type Context, page, publicRoute, type Service } from '../router';
import { newKey, verifySecret } from '../secrets';
import { getSnapshot } from './snapshots';

/**
 * Sets the expiry and is also the number of minutes reported to the till, so the two can't drift
 * apart.
 */
const LINK_MINUTES = 15;

interface PendingSignIn {
  /**
   * The key that the till keeps and asks with until the sign-in is approved.
   */
  poll: string;
  /** Differs from `poll`, so the till that asked can't approve its own sign-in. */
  link: string;
  email: string;
  device: string;
  approved: 0 | 1;
}

/**
 * A column name can't be a bound parameter, so it goes into the SQL text; the type of "by" limits
 * it to two fixed names, while the key itself is bound. An expired row counts as missing, and both
 * cases give the 410.
 */
function requirePending(db: VendorDb, by: 'poll' | 'link', key: unknown): PendingSignIn {
  const pending = db.get<PendingSignIn>(
    `SELECT * FROM email_sign_ins WHERE ${by} = ? AND expires_at > ?`,
    textField(key),
    Date.now(),
  );
  if (!pending) throw new HttpError(410, 'This sign-in has expired. Start again.');
  return pending;
}

/**
 * The server learns the PIN's hash from the owner's staff record, once a till has reported it.
 * Until then any well-formed PIN passes, and the approval link alone proves who is signing in.
 */
function acceptsPin(db: VendorDb, owner: Owner, pin: string): boolean {
  const shops = listShops(db, owner);
  const profiles = shops
    .flatMap((shop) => getSnapshot(db, shop)?.users ?? [])
    .filter(({ role }) => role === 'owner')
    .filter(({ email }) => textField(email).toLowerCase() === owner.email.toLowerCase());
  // An owner may have a staff record in several shops, with different PINs, so a match with one of
  // them is enough. As soon as one record exists, the looser rule below no longer applies.
  if (profiles.length > 0) {
    return profiles.some((user) => verifySecret(pin, user.pin_hash, user.pin_salt));
  }
  // An owner without shops is turned away here. Otherwise the PIN needs 4 to 8 digits: 1234
  // passes, 123 and 12a4 don't.
  if (shops.length === 0 || !/^\d{4,8}$/.test(pin)) return false;
  console.log(`\nNo till has reported the PIN of ${owner.email} yet, so it was not checked.`);
  return true;
}

/**
 * Reads the link back from the row by its poll key, so start and resend can share this. Resending
 * prints the same link again and doesn't extend its life.
 */
function sendLink({ db, baseUrl }: Context, poll: unknown) {
  const { email, link } = requirePending(db, 'poll', poll);
  console.log(`\nSign-in link for ${email}:\n${baseUrl}/sign-in/${link}\n`);
  return { email, delivery: 'console' };
}

function start(context: Context) {
  const { db, body } = context;
  const owner = getOwnerByEmail(db, textField(body.email));
  // An unknown address and a wrong PIN share one answer, so the reply doesn't tell which of the
  // two failed.
  if (!owner || !acceptsPin(db, owner, textField(body.pin))) {
    throw new HttpError(401, 'This email address and owner PIN do not belong together.');
  }
  const poll = newKey();
  const expiresAt = Date.now() + LINK_MINUTES * 60_000;
  db.run(
    'INSERT INTO email_sign_ins (poll, link, email, device, expires_at) VALUES (?, ?, ?, ?, ?)',
    poll,
    newKey(),
    owner.email,
    textField(body.device),
    expiresAt,
  );
  // The row must be stored before this, because sendLink looks it up. The till receives the poll
  // key but not the link, which goes to the console alone.
  return { poll, minutes: LINK_MINUTES, expiresAt, ...sendLink(context, poll) };
}

function checkApproval({ db, body }: Context) {
  const { poll, email, approved } = requirePending(db, 'poll', body.poll);
  const owner = getOwnerByEmail(db, email);
  // Until someone approves, the till is told to keep asking. Once the time is up, requirePending
  // ends the wait with its 410.
  if (!approved || !owner) return { pending: true };
  // The row goes as the sign-in is granted, so one approval gives one session; asking again with
  // the same key gets the 410.
  db.run('DELETE FROM email_sign_ins WHERE poll = ?', poll);
  return { ok: true, ...signIn(db, owner) };
}

export const emailSignIn: Service = {
  tables: `CREATE TABLE IF NOT EXISTS email_sign_ins (
    poll TEXT PRIMARY KEY, link TEXT NOT NULL UNIQUE, email TEXT NOT NULL, device TEXT NOT NULL,
    approved INTEGER NOT NULL DEFAULT 0, expires_at INTEGER NOT NULL)`,
  routes: [
    publicRoute('POST /v1/auth/email/start', start),
    publicRoute('POST /v1/auth/email/resend', (context) => sendLink(context, context.body.poll)),
    publicRoute('POST /v1/auth/email/poll', checkApproval),
    publicRoute('GET /sign-in/:link', ({ db, params: [link] }) => {
      // Opening the link just shows which device asks and for which address. Approval takes the
      // POST from the button, so a mail program that fetches the link in advance approves nothing.
      const { email, device } = requirePending(db, 'link', link);
      return page({
        title: 'Verify and sign in',
        text: `${device} asks to sign in as ${email}.`,
        form: { button: 'Verify and sign in' },
      });
    }),
    publicRoute('POST /sign-in/:link', ({ db, params: [link] }) => {
      // The link key finds the row, and its poll key then marks it approved, which checkApproval
      // sees the next time the till asks.
      const { poll } = requirePending(db, 'link', link);
      db.run('UPDATE email_sign_ins SET approved = 1 WHERE poll = ?', poll);
      return page({
        title: 'You are signed in',
        text: 'Go back to the till: it carries on by itself.',
      });
    }),
  ],
};
