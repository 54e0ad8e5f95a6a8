// The window's shared state and hooks, as features and screens import them.
import './events';

export { AdditionsOf, useAddition, useSaveAll } from './additions';
export { useHoldAutoLock } from './auto-lock-hold';
export { confirm, requestOverride, useLastValue } from './dialogs';
export { emitBranchRenamed, emitCreditChanged } from './events';
export { describeFailure, toastFailure } from './failures';
export { ownerSignedOut, setOwnerSignedOut } from './owner-signed-out';
export { useApp } from './store';
export { missingCatalogueNote } from './sync';
export { toast } from './toasts';
export { type Action, useAction } from './use-action';
export { type Draft, useDraft, useKept } from './use-draft';
export { useLastChoice } from './use-last-choice';
export { type Load, useLoad } from './use-load';
export { useNow } from './use-now';
export { useOpened } from './use-opened';
export { usePush } from './use-push';
