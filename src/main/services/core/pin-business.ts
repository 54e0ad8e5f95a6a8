// Keeps work that awaits a network or a device from writing into a business opened in the meantime.
import { getDb } from '../../database/store';

export interface PinnedBusiness {
  /** False once the till has switched to another business or has quit. */
  isOpen(): boolean;
  /** Throws unless the pinned business is still the open one. */
  assertOpen(message?: string): void;
}

export const BUSINESS_SWITCHED = 'Another business was opened on this till meanwhile. Try again.';

/** Call this before an `await`, and check the result before writing anything after it. */
export function pinBusiness(): PinnedBusiness {
  const db = getDb();
  const isOpen = () => db.open && getDb() === db;
  return {
    isOpen,
    assertOpen(message = BUSINESS_SWITCHED) {
      if (!isOpen()) throw new Error(message);
    },
  };
}
