// Routes for managing a business's branches.
import type { Call } from './call';

export interface Branch {
  id: string;
  name: string;
  createdAt: number;
}

export interface BranchDeleteCheck {
  /** Why the branch can't be deleted yet, one sentence each. */
  blockers: string[];
  /** Number of products with stock in the branch. That stock is deleted with the branch. */
  stockItems: number;
}

export interface BranchRoutes {
  'branches:list': Call<null, Branch[]>;
  'branches:create': Call<{ name: string }, Branch>;
  'branches:rename': Call<{ id: string; name: string }, Branch>;
  'branches:deleteCheck': Call<{ id: string }, BranchDeleteCheck>;
  'branches:delete': Call<{ id: string }, void>;
}
