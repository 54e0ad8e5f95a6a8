// What the owner's online account remembers from the start of the till to its end.
import type { OwnerAccount } from '@shared/routes/account';
import { shellOptions } from '../../platform/app';

export interface OwnerSession {
  token: string;
  owner: OwnerAccount;
  /** The vendor server that the token belongs to. */
  server: string;
}

/** A sign-in that is finished elsewhere: in the browser, or through an e-mailed link. */
export interface HandOff {
  /** The server's name for it. */
  poll: string;
  server: string;
}

export interface GoogleHandOff extends HandOff {
  expiresAt: number;
}

interface AccountMemory {
  session: OwnerSession | null;
  /** The stored session counts once, and never after a sign-in or sign-out. */
  sessionRead: boolean;
  google: GoogleHandOff | null;
  email: HandOff | null;
}

const blank = (): AccountMemory => ({
  session: null,
  sessionRead: false,
  google: null,
  email: null,
});

let run = shellOptions();
let memory = blank();

/** A till started anew in the same process begins with an empty memory. */
export function accountMemory(): AccountMemory {
  if (run !== shellOptions()) {
    run = shellOptions();
    memory = blank();
  }
  return memory;
}
