// Boots the window into the business that was just opened.
import type { Session } from '@shared/routes/auth';
import { resetRegister } from '../../features/cart/lock';
import { setOwnerSignedOut, useApp } from '../../state';

/** With a null `session` the staff sign-in is shown. */
export async function startBusiness(session: Session | null): Promise<void> {
  const app = useApp.getState();
  // Drop the previous business's ticket and branch.
  resetRegister();
  app.setSelectedBranch(null);
  app.setSession(session);
  window.location.hash = '#/sell';
  await app.boot({ businessOpened: true });
  // If the flag stayed set, the next start would show the owner's sign-in again. Until this business is
  // set up, that start opens the earlier one, whose owner may be somebody else.
  if (!useApp.getState().needsSetup) setOwnerSignedOut(false);
}
