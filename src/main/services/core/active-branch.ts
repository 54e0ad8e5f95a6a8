// The branch that a request works in. It travels with the request, through every wait.
import { AsyncLocalStorage } from 'node:async_hooks';

/** The main branch: it always exists and has no row of its own. */
export const PRIMARY = 'primary';

const SAFE = /^[A-Za-z0-9_-]{1,64}$/;

const active = new AsyncLocalStorage<string>();

/** Any value as a usable branch id. */
export const cleanBranch = (value: unknown): string =>
  typeof value === 'string' && SAFE.test(value) ? value : PRIMARY;

export const currentBranch = (): string => active.getStore() ?? PRIMARY;

/** Does the work in this branch. */
export const inBranch = <T>(branch: unknown, work: () => T): T =>
  active.run(cleanBranch(branch), work);

/** The branch id as stock moves, batches and returns store it: empty for the main branch. */
export const moveBranch = (branch: string): string | null => (branch === PRIMARY ? null : branch);
