// An offer as cart lines, its discount spread over them to the cent.
import { r2 } from '@shared/money';
import type { Offer, OfferItem } from '@shared/routes/offers';
import type { CartLine } from '@shared/routes/orders';
import { getProduct } from '../catalogue/product-row';
import { id as newId } from '../core/credentials';
import { listOffers } from './offers';

function cartLine({ productId, qty }: OfferItem, notes: string, missing: string): CartLine {
  const product = getProduct(productId);
  if (!product?.active) throw new Error(missing);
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
    notes,
    seat: null,
    discount: 0,
  };
}

/** The discount on goods of this worth, both in whole cents. */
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

/** Shares the discount out in proportion; the cents left over go to the largest dropped fractions. */
function spread(discount: number, amounts: readonly number[]): number[] {
  const gross = amounts.reduce((sum, amount) => sum + amount, 0);
  if (gross === 0) return amounts.map(() => 0);
  // Remainders of whole cents, because equal fractions must compare as equal.
  const parts = amounts.map((amount) => ({
    amount,
    share: Math.floor((discount * amount) / gross),
    dropped: (discount * amount) % gross,
  }));
  let left = discount - parts.reduce((sum, { share }) => sum + share, 0);
  for (const part of parts.toSorted((a, b) => b.dropped - a.dropped)) {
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
      const missing = 'A free offer product is no longer available.';
      const line = cartLine(item, `Free · ${offer.name}`, missing);
      return { ...line, discount: r2(line.unitPrice * line.qty) };
    });
    return [...lines, ...free];
  }

  const amounts = lines.map(({ unitPrice, qty }) => Math.round(unitPrice * qty * 100));
  const gross = amounts.reduce((sum, amount) => sum + amount, 0);
  const shares = spread(discountCents(offer, gross), amounts);
  return lines.map((line, index) => ({ ...line, discount: (shares[index] ?? 0) / 100 }));
}
