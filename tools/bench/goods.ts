// Products and sales shared by the benchmarks.

import type { Product } from '@shared/routes/catalog';
import type { CartLine, Order } from '@shared/routes/orders';
import { newLineId } from '../../src/renderer/src/features/cart/lines';
import type { ShopTokens } from '../../test/shop';
import type { TillClient } from '../../test/till';

/** Creates five products with more stock than any benchmark sells. */
export async function fiveProducts(
  till: TillClient,
  tokens: Pick<ShopTokens, 'manager'>,
): Promise<Product[]> {
  const products: Product[] = [];
  for (const name of ['Green tea', 'Bread', 'Honey', 'Milk', 'Rice']) {
    const product = { name, price: 4.5, trackStock: true, stockQty: 1_000_000 };
    products.push(await till.ask('catalog:saveProduct', product, tokens.manager));
  }
  return products;
}

/** A line as the register sends it. */
export const lineOf = ({ id, name }: Pick<Product, 'id' | 'name'>): CartLine => ({
  lineId: newLineId(),
  productId: id,
  name,
  imagePath: null,
  qty: 2,
  unitPrice: 4.5,
  taxRate: 0,
  taxInclusive: null,
  modifiers: [],
  notes: null,
  seat: null,
  discount: 0,
});

/** Saves a ticket and pays it in cash. */
export async function sell(
  till: TillClient,
  token: string,
  products: readonly Product[],
): Promise<Order> {
  const lines = products.map(lineOf);
  const cart = { businessType: 'retail', mode: 'retail', status: 'tendering', lines } as const;
  const order = await till.ask('orders:save', cart, token);
  const payment = { orderId: order.id, method: 'cash', amount: 50 } as const;
  return (await till.ask('orders:tender', payment, token)).order;
}
