// What reception keeps in this window: each doctor's last fee, and bills not yet linked to a visit.
import { readLocal, writeLocal } from '../../lib/storage';

const remembered = (prefix: string) => ({
  get: (id: string): string => readLocal(prefix + id) ?? '',
  set: (id: string, value: string | null): void => writeLocal(prefix + id, value),
});

/** The fee field's text, by doctor id. */
export const savedFees = remembered('pelluvo-clinic-fee-');

/** The order's id, by visit id. */
export const unattachedBills = remembered('pelluvo-clinic-bill-');
