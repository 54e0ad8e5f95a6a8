// The bill on paper or as a file, when somebody asks for it once more.
import type { Order } from '@shared/routes/orders';
import { api, quiet } from '../../lib/api';
import { toast } from '../../state';

/** A failed request has been announced by then. */
const announced = () => null;

export async function printAgain(order: Order, seat: number | null): Promise<void> {
  const result = await api.print.receipt(order.id, { seat }).catch(announced);
  if (result?.ok) toast.success('Receipt sent to the printer.');
  else if (result) toast.error('The printer did not respond.', result.error);
}

export async function savePdf(order: Order): Promise<void> {
  const path = await api.print.pdf(order.id).catch(announced);
  if (!path) return;
  toast.success('Receipt saved as PDF in Downloads.', path);
  // The file is there whether or not a file manager can show it.
  quiet('sys:showItem', { path }).catch(announced);
}
