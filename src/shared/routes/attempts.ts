// The window's open payments, kept in the database so that they survive a power cut.
import type { Call } from './call';

export interface StoredAttempt {
  id: string;
  /** The highest one is the newest. */
  revision: number;
  /** Null once the attempt has ended, so that an older copy elsewhere can't bring it back. */
  attempt: object | null;
}

export interface AttemptRoutes {
  /** Includes those that ended lately. */
  'attempts:list': Call<null, StoredAttempt[]>;
  /** A locked till may still change an attempt that a cashier started. */
  'attempts:save': Call<StoredAttempt, void>;
}
