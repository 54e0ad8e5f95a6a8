// Jewellery: pieces priced by weight from the day's metal and stone rates.
import { LOCALE } from './locale';
import { MAX_AMOUNT, r2 } from './money';
import { sumOf } from './numbers';
import { isRecord, parseJson, trimmed } from './values';

export interface Stone {
  kind: string;
  /** Carats. */
  ct: number;
}

/** What a piece is made of. Weights are in grams; zero and empty fields are omitted. */
export interface JewelPiece {
  purity: string;
  gross: number;
  stone?: number;
  wastagePct?: number;
  making?: number;
  makingPer: 'gram' | 'piece';
  /** A fixed amount for setting the stones. */
  stoneCharge?: number;
  stones?: Stone[];
  /** The hallmark code printed on the bill. */
  huid?: string;
}

/** Marks a product whose price is today's rate of a purity or a stone. */
export interface RateCard {
  rateOf: string;
  /** Set for a rate per carat; otherwise the rate is per gram. */
  per?: 'ct';
}

export type Jewel = JewelPiece | RateCard;

export interface JewelPrice {
  purity: string;
  rate: number;
  net: number;
  metal: number;
  wastage: number;
  making: number;
  stoneCharge: number;
  stones: number;
  total: number;
  /** The breakdown for labels and bills. */
  text: string;
}

/** Today's rates by purity or stone kind, in upper case. */
export type RateMap = ReadonlyMap<string, number>;

const MAX_GRAMS = 100_000;
const MAX_CARATS = 10_000;
const MAX_STONES = 20;

export function isPiece(value: unknown): value is JewelPiece {
  return isRecord(value) && typeof value.purity === 'string';
}

export function isRateCard(value: unknown): value is RateCard {
  return isRecord(value) && typeof value.rateOf === 'string';
}

export function ratePer(card: RateCard): 'ct' | 'g' {
  return card.per === 'ct' ? 'ct' : 'g';
}

/** Validates a piece or rate card given as JSON or as an object. Returns null if it is neither. */
export function parseJewel(value: unknown): Jewel | null {
  const raw = typeof value === 'string' ? parseJson(value) : value;
  if (!isRecord(raw)) return null;
  if ('rateOf' in raw) {
    const rateOf = name(raw.rateOf);
    if (!rateOf) return null;
    return raw.per === 'ct' ? { rateOf, per: 'ct' } : { rateOf };
  }
  const purity = name(raw.purity);
  if (!purity) return null;

  const gross = g3(num(raw.gross, MAX_GRAMS));
  const stone = Math.min(g3(num(raw.stone, MAX_GRAMS)), gross);
  const wastagePct = num(raw.wastagePct, 100);
  const making = r2(num(raw.making));
  const stoneCharge = r2(num(raw.stoneCharge));
  const stones = cleanStones(raw.stones);
  const huid = String(raw.huid ?? '')
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, 12);
  return {
    purity,
    gross,
    ...(stone && { stone }),
    ...(wastagePct && { wastagePct }),
    ...(making && { making }),
    makingPer: raw.makingPer === 'piece' ? 'piece' : 'gram',
    ...(stoneCharge && { stoneCharge }),
    ...(stones.length > 0 && { stones }),
    ...(huid && { huid }),
  };
}

const LIMITS = {
  gross: ['The gross weight', MAX_GRAMS],
  stone: ['The stone weight', MAX_GRAMS],
  wastagePct: ['The wastage', 100],
  making: ['The making charge', MAX_AMOUNT],
  stoneCharge: ['The stone charge', MAX_AMOUNT],
} as const;

/** Why a piece can't be saved as typed: `parseJewel` would drop the number, and so change the price. */
export function findPieceProblem(piece: JewelPiece): string | null {
  const problem = (what: string, value = 0, limit: number) =>
    value >= 0 && value <= limit
      ? []
      : `${what} must be between 0 and ${limit.toLocaleString(LOCALE)}.`;
  const { stones = [] } = piece;
  const problems = [
    ...Object.entries(LIMITS).flatMap(([key, [what, limit]]) =>
      problem(what, piece[key as keyof typeof LIMITS], limit),
    ),
    ...stones.flatMap(({ kind, ct }) => problem(`The carats of ${kind}`, ct, MAX_CARATS)),
    ...(stones.length > MAX_STONES ? [`A piece can have up to ${MAX_STONES} stones.`] : []),
  ];
  return problems[0] ?? null;
}

/** Returns the validated JSON that is stored on the product, or null. */
export function jewelJson(value: unknown): string | null {
  const jewel = parseJewel(value);
  return jewel && JSON.stringify(jewel);
}

export function jewelPrice(piece: JewelPiece, metalRate: number, rates: RateMap): JewelPrice {
  const rate = num(metalRate);
  const stoneWeight = piece.stone ?? 0;
  const wastagePct = piece.wastagePct ?? 0;
  const charge = piece.making ?? 0;
  const perPiece = piece.makingPer === 'piece';

  const net = g3(Math.max(0, piece.gross - stoneWeight));
  const metal = r2(net * rate);
  const wastage = r2(((net * wastagePct) / 100) * rate);
  const making = r2(perPiece ? charge : net * charge);
  const stoneCharge = r2(piece.stoneCharge ?? 0);
  const pricedStones = (piece.stones ?? []).map(({ kind, ct }) => {
    const perCarat = rateOf(rates, kind);
    return { kind, ct, perCarat, value: r2(ct * perCarat) };
  });
  const stones = r2(sumOf(pricedStones, (stone) => stone.value));

  const text = [
    piece.purity,
    `Net ${net.toFixed(3)} g @ ${rate.toFixed(2)}/g`,
    stoneWeight && `Stone ${stoneWeight.toFixed(3)} g`,
    wastagePct && `Wastage ${wastagePct}% (${wastage.toFixed(2)})`,
    charge && `Making ${charge.toFixed(2)}/${perPiece ? 'piece' : 'g'} (${making.toFixed(2)})`,
    ...pricedStones.map(
      ({ kind, ct, perCarat, value }) =>
        `${kind} ${ct.toFixed(2)} ct @ ${perCarat.toFixed(2)}/ct (${value.toFixed(2)})`,
    ),
    stoneCharge && `Stone charge ${stoneCharge.toFixed(2)}`,
    piece.huid && `HUID ${piece.huid}`,
  ]
    .filter(Boolean)
    .join(' · ');

  const total = r2(metal + wastage + making + stones + stoneCharge);
  return {
    purity: piece.purity,
    rate,
    net,
    metal,
    wastage,
    making,
    stoneCharge,
    stones,
    total,
    text,
  };
}

/** Collects the rates from the products that are rate cards. For duplicates, the last one wins. */
export function rateMap(cards: Iterable<{ price: unknown; jewel?: unknown }>): RateMap {
  const rates = new Map<string, number>();
  for (const { price, jewel } of cards) {
    const card = parseJewel(jewel);
    if (isRateCard(card)) rates.set(card.rateOf.toUpperCase(), Number(price) || 0);
  }
  return rates;
}

/** Returns 0 if no rate is set. */
export function rateOf(rates: RateMap, purityOrKind: string): number {
  return rates.get(purityOrKind.toUpperCase()) ?? 0;
}

/** Reprices the jewellery pieces in the list, in place. Other products are left unchanged. */
export function applyRates<P extends { price: number; jewel?: unknown; jewelPrice?: JewelPrice }>(
  products: P[],
  rates: RateMap,
): P[] {
  for (const product of products) {
    if (!isPiece(product.jewel)) continue;
    product.jewelPrice = jewelPrice(product.jewel, rateOf(rates, product.jewel.purity), rates);
    product.price = product.jewelPrice.total;
  }
  return products;
}

function cleanStones(value: unknown): Stone[] {
  if (!Array.isArray(value)) return [];
  return value
    .filter(isRecord)
    .map((stone) => ({ kind: name(stone.kind), ct: g3(num(stone.ct, MAX_CARATS)) }))
    .filter(({ kind, ct }) => kind && ct)
    .slice(0, MAX_STONES);
}

function name(value: unknown): string {
  return trimmed(value).slice(0, 32).trimEnd();
}

/** Returns the value as a number if it is between 0 and `limit`, otherwise 0. */
function num(value: unknown, limit = MAX_AMOUNT): number {
  const number = Number(value);
  return number >= 0 && number <= limit ? number : 0;
}

function g3(grams: number): number {
  return Math.round((grams + Number.EPSILON) * 1000) / 1000;
}
