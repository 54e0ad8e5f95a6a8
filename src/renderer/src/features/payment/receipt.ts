// Prints a receipt or saves it as a PDF.
import type { Order } from '@shared/routes/orders';
import { api, quiet } from '../../lib/api';
import { toast } from '../../state';

/** The error has been shown already, or doesn't matter to the sale. */
const ignoreError = () => null;

/** Failures are ignored: the sale is valid without a receipt. */
export async function printAfterPayment(
  { id: orderId }: Order,
  seat: number | null,
  method?: string,
): Promise<void> {
  const terminal = method === 'card' ? await api.terminal.configQuiet().catch(ignoreError) : null;
  if (terminal?.enabled && !terminal.autoPrintOnApproval) return;
  quiet('print:receipt', { orderId, opts: { seat } }).catch(ignoreError);
  if (!terminal?.printMerchantCopy) return;
  quiet('print:receipt', { orderId, opts: { seat, copy: 'merchant' } }).catch(ignoreError);
}

export async function printAgain(order: Order, seat: number | null): Promise<void> {
  const result = await api.print.receipt(order.id, { seat }).catch(ignoreError);
  if (result?.ok) toast.success('Receipt sent to the printer.');
  else if (result) toast.error('The printer did not respond.', result.error);
}

export async function savePdf(order: Order): Promise<void> {
  const path = await api.print.pdf(order.id).catch(ignoreError);
  if (!path) return;
  toast.success('Receipt saved as PDF in Downloads.', path);
  void api.sys.showItem(path);
}
