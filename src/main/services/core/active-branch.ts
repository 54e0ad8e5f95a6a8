// The branch of the current request. AsyncLocalStorage keeps it across every await.
import { AsyncLocalStorage } from 'node:async_hooks';

/** The id of the main branch, which always exists and has no row in `branches`. */
export const PRIMARY = 'primary';

/** The form of a branch id that is accepted from outside. */
const SAFE = /^[A-Za-z0-9_-]{1,64}$/;

const active = new AsyncLocalStorage<string>();

/** Returns the value when it is a well-formed branch id, otherwise the main branch's. */
export const cleanBranch = (value: unknown): string =>
  typeof value === 'string' && SAFE.test(value) ? value : PRIMARY;

export const currentBranch = (): string => active.getStore() ?? PRIMARY;

/** Runs `work` with this branch active. */
export const inBranch = <T>(branch: unknown, work: () => T): T =>
  active.run(cleanBranch(branch), work);

/** The branch id as stored in stock moves, batches and returns: null for the main branch. */
export const moveBranch = (branch: string): string | null => (branch === PRIMARY ? null : branch);
