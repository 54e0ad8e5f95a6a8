// Reprints a receipt or saves it as a PDF.
import type { Order } from '@shared/routes/orders';
import { api, quiet } from '../../lib/api';
import { toast } from '../../state';

/** The request client has already shown the error. */
const ignoreError = () => null;

export async function printAgain(order: Order, seat: number | null): Promise<void> {
  const result = await api.print.receipt(order.id, { seat }).catch(ignoreError);
  if (result?.ok) toast.success('Receipt sent to the printer.');
  else if (result) toast.error('The printer did not respond.', result.error);
}

export async function savePdf(order: Order): Promise<void> {
  const path = await api.print.pdf(order.id).catch(ignoreError);
  if (!path) return;
  toast.success('Receipt saved as PDF in Downloads.', path);
  // The PDF is saved even if no file manager can show it.
  quiet('sys:showItem', { path }).catch(ignoreError);
}
