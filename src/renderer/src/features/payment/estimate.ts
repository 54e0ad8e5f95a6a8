// Saves the ticket as a quotation PDF, without making a sale.
import { r2 } from '@shared/money';
import type { EstimateInput } from '@shared/routes/print';
import { quiet } from '../../lib/api';
import { toast } from '../../state';
import { useCart } from '../cart/cart';
import type { PaymentStore } from './payment';

export function extractEstimate(
  payment: PaymentStore,
  onSaved: (estimate: EstimateInput) => void,
): Promise<boolean> {
  return payment.run('The estimate could not be extracted.', async () => {
    const { lines, orderDiscount, orderDiscountPct, serviceChargePct, tip, ...cart } =
      useCart.getState();
    const estimate = {
      lines,
      orderDiscount,
      orderDiscountPct,
      serviceChargePct,
      tip: r2(tip + payment.store.getState().gratuity),
      customerId: cart.customerId,
      customerName: cart.customerName,
      note: cart.note,
    };
    await quiet('print:estimate', estimate);
    toast.success(
      'Estimate PDF downloaded.',
      'No sale or payment was recorded. Stock and your cart are unchanged.',
    );
    onSaved(estimate);
  });
}
