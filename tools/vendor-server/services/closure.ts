// Closing an owner's account, confirmed with a code that is printed instead of e-mailed.
import { randomInt } from 'node:crypto';
import { DAY_MS } from '@shared/days';
import { HttpError, textField } from '../http';
import { type Service, type ShopContext, shopRoute } from '../router';
import { digest } from '../secrets';

/**
 * Both the date that status offers in advance and the one that confirm stores add this to the
 * current time, so they must share the constant to agree.
 */
const NOTICE_MS = 30 * DAY_MS;
const CODE_LIFE_MS = 15 * 60_000;
const RESEND_AFTER_MS = 60_000;
const MAX_ATTEMPTS = 5;

interface Closure {
  codeDigest: string;
  sentAt: number;
  attempts: number;
  /**
   * Null until a code is confirmed, then the time from which catchUp may delete the owner.
   */
  effectiveAt: number | null;
}

const getClosure = ({ db, owner }: ShopContext): Closure | undefined =>
  db.get(
    `SELECT code_digest AS codeDigest, sent_at AS sentAt, attempts, effective_at AS effectiveAt
     FROM closures WHERE owner_id = ?`,
    owner.id,
  );

/**
 * The number of open bills comes with the request. A missing value or one that isn't a number
 * turns into 0 and blocks nothing; 3 gives "3 pay-later bills are still unpaid".
 */
function blockersOf({ body }: ShopContext): string[] {
  const count = Number(body.pendingBills) || 0;
  if (count <= 0) return [];
  const bills = count === 1 ? '1 pay-later bill is' : `${count} pay-later bills are`;
  return [`${bills} still unpaid. Collect what is owed first.`];
}

function assertNoBlockers(context: ShopContext): void {
  const [blocker] = blockersOf(context);
  if (blocker) throw new HttpError(409, blocker);
}

function status(context: ShopContext) {
  const effectiveAt = getClosure(context)?.effectiveAt ?? null;
  return {
    scheduled: effectiveAt !== null,
    effectiveAt,
    closedAt: null,
    wouldCloseAt: Date.now() + NOTICE_MS,
    email: context.owner.email,
    blockers: blockersOf(context),
  };
}

function requestCode(context: ShopContext) {
  const { db, owner } = context;
  assertNoBlockers(context);
  // Without a row the last sending counts as time 0, so a first request goes through. A code sent
  // 20 seconds ago gives 20,000 < 60,000: it stays valid and no new one is printed.
  const throttled = Date.now() - (getClosure(context)?.sentAt ?? 0) < RESEND_AFTER_MS;
  if (!throttled) {
    // The upper bound is exclusive, so the number runs from 0 to 999,999. Padding turns 42 into
    // 000042.
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    // A new code starts with a fresh count of attempts. The update leaves effective_at alone, so
    // asking for a code neither cancels nor moves a closure that is already scheduled.
    db.run(
      `INSERT INTO closures VALUES (?, ?, ?, 0, NULL) ON CONFLICT DO UPDATE SET
         code_digest = excluded.code_digest, sent_at = excluded.sent_at, attempts = 0`,
      ...[owner.id, digest(code), Date.now()],
    );
    console.log(`\nAccount closure code for ${owner.email}: ${code}\n`);
  }
  return { sentTo: owner.email, throttled };
}

// Async, so that the error for a wrong code doesn't roll back the count of attempts.
async function confirm(context: ShopContext) {
  const { db, owner, body } = context;
  const closure = getClosure(context);
  // Confirming again returns the date already set. Without this early return, a repeated request
  // would go on to the checks below and could push the date back.
  if (closure?.effectiveAt) return status(context);
  assertNoBlockers(context);
  if (!closure || closure.attempts >= MAX_ATTEMPTS || Date.now() - closure.sentAt > CODE_LIFE_MS) {
    throw new HttpError(400, 'That code has expired. Ask for a new one.');
  }
  // Counted before the comparison, because a wrong code leaves the function by throwing. The check
  // above lets counts 0 to 4 through, so a sixth try at the same code is refused even if it is
  // right.
  db.run('UPDATE closures SET attempts = attempts + 1 WHERE owner_id = ?', owner.id);
  if (digest(textField(body.code)) !== closure.codeDigest) {
    throw new HttpError(400, 'That code is not right. Check the email and try again.');
  }
  db.run(
    'UPDATE closures SET effective_at = ? WHERE owner_id = ?',
    Date.now() + NOTICE_MS,
    owner.id,
  );
  return status(context);
}

export const closure: Service = {
  tables: `CREATE TABLE IF NOT EXISTS closures (
    owner_id TEXT PRIMARY KEY REFERENCES owners ON DELETE CASCADE, code_digest TEXT NOT NULL,
    sent_at INTEGER NOT NULL, attempts INTEGER NOT NULL, effective_at INTEGER)`,
  routes: [
    shopRoute('POST /v1/closure/status', status),
    shopRoute('POST /v1/closure/request', requestCode),
    shopRoute('POST /v1/closure/confirm', confirm),
    shopRoute('POST /v1/closure/cancel', (context) => {
      // The code and the schedule share one row, so deleting it ends both, and the status returned
      // here already reports scheduled as false.
      context.db.run('DELETE FROM closures WHERE owner_id = ?', context.owner.id);
      return status(context);
    }),
  ],
  catchUp(db) {
    // A closure that was requested but not confirmed has a null date, which fails this comparison,
    // so its owner is left alone.
    const due = db.all<{ id: string }>(
      'SELECT owner_id AS id FROM closures WHERE effective_at <= ?',
      Date.now(),
    );
    // The owner's businesses, their records and their tills' keys cascade.
    for (const { id } of due) db.run('DELETE FROM owners WHERE id = ?', id);
  },
};
