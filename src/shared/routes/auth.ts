// Routes for signing in and out, and for manager overrides.
import type { Branch } from './branches';
import type { Call } from './call';
import type { User } from './staff';

export interface Session {
  user: User;
  startedAt: number;
  token: string;
  branchId: string;
  branchName: string;
}

export interface Refusal {
  ok: false;
  error: string;
  /** When the lockout ends. Set only after too many wrong attempts. */
  lockedUntil?: number;
}

export type SignInResult = { ok: true; session: Session } | Refusal;
export type OverrideResult = { ok: true; user: User } | Refusal;

/** A refund, a void, or a bill that is closed with cash to give back. */
export interface ApprovedAction {
  orderId: string | null;
  /** Refunded or given back; 0 for a void. */
  amount: number;
  /** How it was paid out, where that is settled. */
  method?: string;
}

export interface AuthRoutes {
  'auth:branches': Call<null, Branch[]>;
  'auth:users': Call<{ branchId?: string | null } | null, User[]>;
  'auth:loginPin': Call<
    { pin: string; userId?: string | null; branchId?: string | null },
    SignInResult
  >;
  'auth:loginPassword': Call<
    { email: string; password: string; branchId?: string | null },
    SignInResult
  >;
  /** Mails a six-digit code to the owner. */
  'auth:pinResetRequest': Call<{ userId: string }, { ok: true }>;
  'auth:pinResetVerify': Call<{ userId: string; code: string }, { grant: string }>;
  'auth:pinResetComplete': Call<{ userId: string; grant: string; pin: string }, SignInResult>;
  'auth:count': Call<null, number>;
  'auth:me': Call<null, User | null>;
  'auth:branch': Call<null, Branch>;
  'auth:logout': Call<null, void>;
  /**
   * `minRole` is the lowest role that may approve. Defaults to manager. For the next minute, the
   * session may then do one action that matches `allows`: by default any, with null none.
   */
  'auth:override': Call<
    { pin: string; minRole?: string; allows?: Partial<ApprovedAction> | null },
    OverrideResult
  >;
}
