// Changes a visit that a colleague may be changing at the same moment.
import type { ClinicVisit } from '@shared/routes/clinic';
import { api } from '../../lib/api';

/**
 * Calls `change` with the visit as it is stored. If that fails and somebody else has changed the
 * visit in between, it is called again with the newer one.
 */
export async function changeVisit<Result>(
  known: ClinicVisit,
  change: (stored: ClinicVisit) => Promise<Result>,
  attempts = 3,
): Promise<Result> {
  // An earlier day's closed visit is no longer listed. Nobody else works on it.
  const read = async (): Promise<ClinicVisit> =>
    (await api.clinic.board()).find(({ id }) => id === known.id) ?? {
      ...known,
      revision: undefined,
    };
  const stored = await read();
  try {
    return await change(stored);
  } catch (error) {
    const { revision } = await read().catch(() => stored);
    if (revision === stored.revision || attempts === 1) throw error;
    return changeVisit(known, change, attempts - 1);
  }
}
