// Expands an offer into cart lines and spreads its discount across them.
import { r2 } from '@shared/money';
import { sum, sumOf } from '@shared/numbers';
import type { Offer, OfferItem } from '@shared/routes/offers';
import type { CartLine } from '@shared/routes/orders';
import { getProduct } from '../catalogue/product-row';
import { newId } from '../core/new-id';
import { listOffers } from './offers';

function cartLine({ productId, qty }: OfferItem, notes: string, missingError: string): CartLine {
  const product = getProduct(productId);
  // As when it is tapped: in a café the customer pays before the kitchen refuses the order.
  if (!product?.active || product.unavailable) throw new Error(missingError);
  return {
    lineId: newId(),
    productId,
    name: product.name,
    imagePath: product.imagePath,
    qty,
    unitPrice: product.price,
    taxRate: product.taxRate,
    taxInclusive: product.taxInclusive,
    modifiers: [],
    // A bill names what a piece of jewellery is made of.
    notes: [notes, product.jewelPrice?.text].filter(Boolean).join(' · '),
    seat: null,
    discount: 0,
  };
}

/** `gross` and the result are in whole cents. */
function discountCents({ pricing, value }: Offer, gross: number): number {
  const cents = Math.round(value * 100);
  switch (pricing) {
    case 'price':
      if (cents > gross) {
        throw new Error('Offer price exceeds current product prices. Ask a manager to update it.');
      }
      return gross - cents;
    case 'percent':
      return Math.min(gross, Math.round((gross * value) / 100));
    case 'amount':
      return Math.min(gross, cents);
    default:
      return pricing satisfies never;
  }
}

/** Splits the discount proportionally; leftover cents go to the largest remainders. */
function spread(discount: number, amounts: readonly number[]): number[] {
  const gross = sum(amounts);
  if (gross === 0) return amounts.map(() => 0);
  // Integer remainders, because equal fractions may not compare as equal in floating point.
  const parts = amounts.map((amount) => ({
    amount,
    share: Math.floor((discount * amount) / gross),
    remainder: (discount * amount) % gross,
  }));
  let left = discount - sumOf(parts, ({ share }) => share);
  for (const part of parts.toSorted((a, b) => b.remainder - a.remainder)) {
    if (left === 0) break;
    if (part.share === part.amount) continue;
    part.share += 1;
    left -= 1;
  }
  return parts.map(({ share }) => share);
}

export function offerLines(offerId: string): CartLine[] {
  const offer = listOffers().find(({ id }) => id === offerId);
  if (!offer?.active || offer.startsAt > Date.now()) throw new Error('This offer is unavailable.');

  const lines = offer.items.map((item) =>
    cartLine(item, `Offer: ${offer.name}`, 'An offer product is no longer available.'),
  );
  if (offer.kind === 'buyget') {
    const free = offer.freeItems.map((item) => {
      const missingError = 'A free offer product is no longer available.';
      const line = cartLine(item, `Free · ${offer.name}`, missingError);
      return { ...line, discount: r2(line.unitPrice * line.qty) };
    });
    return [...lines, ...free];
  }

  const amounts = lines.map(({ unitPrice, qty }) => Math.round(unitPrice * qty * 100));
  const gross = sum(amounts);
  const shares = spread(discountCents(offer, gross), amounts);
  return lines.map((line, index) => ({ ...line, discount: (shares[index] ?? 0) / 100 }));
}
