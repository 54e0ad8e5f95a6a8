// In-memory state of the owner's online account: the session and any pending sign-in.
import type { OwnerAccount } from '@shared/routes/account';
import { shellOptions } from '../../platform/app';

export interface OwnerSession {
  token: string;
  owner: OwnerAccount;
  /** The vendor server that the token belongs to. */
  server: string;
}

/** A sign-in that the owner completes in the browser or through an e-mailed link. */
export interface PendingSignIn {
  /** The server's handle for polling it. */
  poll: string;
  server: string;
}

export interface PendingGoogleSignIn extends PendingSignIn {
  expiresAt: number;
}

interface AccountState {
  session: OwnerSession | null;
  /** True once the saved session has been loaded, or superseded by a sign-in or sign-out. */
  sessionLoaded: boolean;
  /**
   * True from an online sign-in until it has been used to open a business. The session itself
   * stays on the till for a day, so it doesn't prove that the owner is the one at the screen.
   */
  isSignInFresh: boolean;
  googlePending: PendingGoogleSignIn | null;
  emailPending: PendingSignIn | null;
}

const initialState = (): AccountState => ({
  session: null,
  sessionLoaded: false,
  isSignInFresh: false,
  googlePending: null,
  emailPending: null,
});

let startedWith = shellOptions();
let state = initialState();

/** Resets when a new till starts in the same process, as it does in tests. */
export function accountState(): AccountState {
  if (startedWith !== shellOptions()) {
    startedWith = shellOptions();
    state = initialState();
  }
  return state;
}
