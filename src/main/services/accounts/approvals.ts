// The refund, void or give-back that a manager has approved for somebody else's session.
import type { ApprovedAction } from '@shared/routes/auth';
import type { User } from '@shared/routes/staff';

const LIFETIME_MS = 60_000;

interface Approval {
  approver: User;
  expiresAt: number;
  /** Every field that it names has to match. */
  action: Partial<ApprovedAction>;
}

/** By session token. The latest approval replaces an unused one. */
const approvals = new Map<string, Approval>();

export function approve(token: string, approver: User, action: Partial<ApprovedAction>): void {
  approvals.set(token, { approver, expiresAt: Date.now() + LIFETIME_MS, action });
}

/** Returns who approved the action for this session, and uses the approval up. */
export function takeApproval(token: string, wanted: ApprovedAction): User | null {
  const approval = approvals.get(token);
  if (!approval) return null;
  const { approver, expiresAt, action } = approval;
  const fields = Object.keys(action) as (keyof ApprovedAction)[];
  const remainingMs = expiresAt - Date.now();
  const isValid =
    remainingMs > 0 &&
    remainingMs <= LIFETIME_MS &&
    fields.every((field) => action[field] === wanted[field]);
  if (!isValid) return null;
  approvals.delete(token);
  return approver;
}
