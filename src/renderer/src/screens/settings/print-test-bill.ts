// Prints a test bill, from the hardware tab and from the bill designer.
import { api } from '../../lib/api';

/** Throws when the bill didn't print, so that `useAction` reports it like a failed request. */
export async function printTestBill(...args: Parameters<typeof api.print.testBill>): Promise<void> {
  const result = await api.print.testBill(...args);
  if (!result.ok) throw new Error(result.error || 'No printer answered.');
}
