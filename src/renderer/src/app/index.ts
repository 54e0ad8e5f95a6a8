// What screens use of the window's frame.
import './events';

export { confirm, requestOverride, useLingering } from './dialogs';
export { tellBranchRenamed, tellCreditChanged } from './events';
export { ownerSignedOut, setOwnerSignedOut } from './owner-signed-out';
export { PageHeader, type PageHeaderProps, ScrollArea } from './PageHeader';
export { type SignedInSession, useApp } from './store';
export { toast } from './toasts';
export { useNow } from './use-now';
