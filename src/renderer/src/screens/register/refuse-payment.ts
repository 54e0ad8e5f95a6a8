// Keeps staff who may not take payment out of the payment dialog, before any money changes hands.
import { canTakePayment } from '@shared/roles';
import { toast, useApp } from '../../state';

/** Tells such a user who does it. Returns whether the user was refused. */
export function refusePayment(hasKitchen = false): boolean {
  const role = useApp.getState().user?.role;
  if (role && canTakePayment(role)) return false;
  if (hasKitchen) toast.success('Send the served order to the counter from Kitchen & service.');
  else toast.info('Ask the cashier or manager to process payments.');
  return true;
}
