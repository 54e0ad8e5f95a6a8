// Figures of a pay-later bill.
import { r2 } from '@shared/money';
import type { Order } from '@shared/routes/orders';

/**
 * Works out a bill's rounded balance and picks its payments above zero.
 */
export const balanceOf = ({ total, paid }: Order): number => r2(total - paid);

export const paymentsOf = ({ payments }: Order) => payments.filter(({ amount }) => amount > 0);
