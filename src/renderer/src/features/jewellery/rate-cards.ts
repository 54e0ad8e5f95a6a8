// Rate cards: material products whose price is today's rate of a metal or a stone.
import { isRateCard, type RateCard, ratePer } from '@shared/jewellery';
import type { Product, ProductInput } from '@shared/routes/catalog';
import { api } from '../../lib/api';
import { useApp, useLoad } from '../../state';
import { looksLikeBarcode } from '../payment';

export type RateCardProduct = Product & { jewel: RateCard };
export type RateUnit = ReturnType<typeof ratePer>;

const DEFAULT_PURITIES = ['24K', '22K', '18K', '14K', 'Silver 999', 'Silver 925', 'Platinum 950'];
export const DEFAULT_STONES = ['Diamond', 'Ruby', 'Emerald', 'Sapphire', 'Pearl'];

export const GROUPS = [
  {
    per: 'g',
    title: 'Gold, silver & platinum',
    unit: 'per gram',
    addLabel: 'Add purity',
    names: DEFAULT_PURITIES,
    placeholder: 'e.g. 20K',
  },
  {
    per: 'ct',
    title: 'Diamonds & gemstones',
    unit: 'per carat',
    addLabel: 'Add stone',
    names: DEFAULT_STONES,
    placeholder: 'e.g. Diamond VVS',
  },
] as const;

export async function loadRateCards(): Promise<RateCardProduct[]> {
  const { items } = await api.catalog.products({ materials: 'only', limit: 200 });
  return items.filter((product): product is RateCardProduct => isRateCard(product.jewel));
}

/** Follows another till's change at once, as the prices that are shown beside the rates do. */
export function useRateCards() {
  const revision = useApp((app) => app.sync?.catalogRev ?? 0);
  return useLoad(loadRateCards, [revision], { live: true });
}

export const purityOf = (card: RateCardProduct): string => card.jewel.rateOf;
export const perOf = (card: RateCardProduct): RateUnit => ratePer(card.jewel);

export const byName = (a: RateCardProduct, b: RateCardProduct): number =>
  purityOf(a).localeCompare(purityOf(b), undefined, { numeric: true });

export const findCard = (cards: readonly RateCardProduct[], name: string) =>
  cards.find((card) => purityOf(card).toUpperCase() === name.toUpperCase());

function rateInput(jewel: RateCard, typed: string) {
  const price = Number(typed);
  if (!(price > 0)) throw new Error(`Enter a rate for ${jewel.rateOf}.`);
  return { price, cost: 0, unit: ratePer(jewel), trackStock: false, material: true, jewel };
}

/** Throws if the typed rate isn't positive, or is a barcode. */
export function changedRate(card: RateCardProduct, typed: string): ProductInput {
  const { id, name, businessType } = card;
  if (looksLikeBarcode(typed, card.price)) {
    throw new Error(`That was a barcode, not a rate for ${purityOf(card)}.`);
  }
  return { id, name, businessType, ...rateInput(card.jewel, typed) };
}

/** Throws if the typed rate isn't positive, or if the name already has a card. */
export function newRate(
  cards: readonly RateCardProduct[],
  name: string,
  per: RateUnit,
  typed: string,
): ProductInput {
  const input = rateInput(per === 'ct' ? { rateOf: name, per } : { rateOf: name }, typed);
  if (findCard(cards, name)) throw new Error(`${name} already has a rate.`);
  return { name: `Rate · ${name}`, ...input };
}
