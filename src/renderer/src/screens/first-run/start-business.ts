// Starts the window on the business that was just opened on this till.
import type { Session } from '@shared/routes/auth';
import { useCart } from '../../features/cart/cart';
import { setOwnerSignedOut, useApp } from '../../state';

/** `session`: who is signed in already; null leads to the staff sign-in. */
export async function startBusiness(session: Session | null): Promise<void> {
  const app = useApp.getState();
  // Nothing of the business before may show in this one, least of all its open ticket.
  useCart.getState().clear();
  app.setSelectedBranch(null);
  app.setSession(session);
  // Left standing, it would send the shop back to its owner's sign-in at the next start.
  setOwnerSignedOut(false);
  window.location.hash = '#/sell';
  await app.boot({ businessOpened: true });
}
