// The window's shared state and hooks, as features and screens import them.
import './events';

export { confirm, requestOverride, useLingering } from './dialogs';
export { tellBranchRenamed, tellCreditChanged } from './events';
export { ownerSignedOut, setOwnerSignedOut } from './owner-signed-out';
export { type SignedInSession, useApp } from './store';
export { toast } from './toasts';
export { useNow } from './use-now';
