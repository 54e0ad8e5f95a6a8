// The part of a ticket that its totals depend on. The rest stays in the window: with its names, notes
// and pictures a long ticket takes half as long again on its way to the till.
import type { CartLine, LineInput } from '../../../shared/routes/orders';

/** What is left out counts as none, or follows the shop. */
export const figuresOf = (lines: readonly CartLine[]): LineInput[] =>
  lines.map(({ qty, unitPrice, taxRate, taxInclusive, discount, modifiers }) => ({
    name: '',
    qty,
    unitPrice,
    taxRate: taxRate || undefined,
    taxInclusive: taxInclusive ?? undefined,
    discount: discount || undefined,
    modifiers: modifiers.length > 0 ? modifiers : undefined,
  }));
