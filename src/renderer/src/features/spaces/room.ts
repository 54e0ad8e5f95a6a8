// A room's features as short texts, and its prices as they are typed into a form.

import type { RoomFeatures, RoomPricing } from '@shared/routes/tables';
import { plural } from '@shared/words';

export const CAP_MIN = 1;
export const CAP_MAX = 40;

const COOLING = { ac: 'AC', non_ac: 'Non-AC' };

/** Features as edited: "Not set" cooling is null. */
export type FeatureDraft = Omit<RoomFeatures, 'ac'> & { ac?: RoomFeatures['ac'] | null };

/** Lists at most `max` facilities, then how many more there are. */
export function featureSummary(features: FeatureDraft, max = 3): string[] {
  const { ac, beds, bedType, chairs, fans, extras = [] } = features;
  const listed = extras.slice(0, Math.max(0, max));
  return [
    ac && COOLING[ac],
    beds ? plural(beds, 'bed') + (bedType ? ` (${bedType})` : '') : bedType && `${bedType} bed`,
    chairs && plural(chairs, 'chair'),
    fans && plural(fans, 'fan'),
    ...listed,
    extras.length > listed.length && `+${extras.length - listed.length} more`,
  ].filter((text): text is string => Boolean(text));
}

export type PriceTexts = Record<keyof RoomPricing, string>;

/** The typed number; `fallback` if the text is blank, negative or not a number. */
export function numberOr(text: string, fallback = 0): number {
  const value = Number(text);
  return text.trim() && Number.isFinite(value) && value >= 0 ? value : fallback;
}

/** A price that isn't set gives an empty text. */
export const pricingOf = (prices?: Partial<RoomPricing> | null): PriceTexts => ({
  rate: String(prices?.rate || ''),
  extraPersonRate: String(prices?.extraPersonRate || ''),
  hourlyRate: String(prices?.hourlyRate || ''),
});

/** Forms refuse to save a negative price, because it would count as 0. */
export const isMistyped = (text: string): boolean => !(Number(text) >= 0);

export const hasMistypedPrice = ({ rate, extraPersonRate, hourlyRate }: PriceTexts): boolean =>
  [rate, extraPersonRate, hourlyRate].some(isMistyped);

/** A blank price gives 0. */
export const parsePricing = (texts: PriceTexts): RoomPricing => ({
  rate: numberOr(texts.rate),
  extraPersonRate: numberOr(texts.extraPersonRate),
  hourlyRate: numberOr(texts.hourlyRate),
});
