// Recipes: the materials that a service uses up when it is sold.
import type { RecipeLine } from '@shared/routes/catalog';
import { parseJson } from '@shared/values';

const MAX_LINES = 20;
const MAX_QTY = 1_000_000;
const PRODUCT_ID = /^[A-Za-z0-9_-]{1,64}$/;

const round6 = (value: number): number => Math.round(value * 1e6) / 1e6;

function entries(recipe: unknown): unknown[] {
  const list = typeof recipe === 'string' ? parseJson(recipe) : recipe;
  return Array.isArray(list) ? list : [];
}

/** Drops invalid lines and merges duplicates of a material. */
export function parseRecipe(recipe: unknown): RecipeLine[] {
  const amounts = new Map<string, number>();
  for (const entry of entries(recipe)) {
    const line = (entry ?? {}) as { productId?: unknown; qty?: unknown };
    const productId = String(line.productId ?? '');
    const qty = Number(line.qty);
    if (!PRODUCT_ID.test(productId) || !(qty > 0 && qty <= MAX_QTY)) continue;
    amounts.set(productId, Math.min((amounts.get(productId) ?? 0) + qty, MAX_QTY));
  }
  return [...amounts]
    .slice(0, MAX_LINES)
    .map(([productId, qty]) => ({ productId, qty: round6(qty) }));
}

/** Serialises a recipe for storage, dropping any line that refers to the product itself. */
export function recipeJson(recipe: unknown, ownId: string): string | null {
  const lines = parseRecipe(recipe).filter(({ productId }) => productId !== ownId);
  return lines.length > 0 ? JSON.stringify(lines) : null;
}

/** The material quantities consumed by selling `sold` units. */
export function materialsUsed(recipe: unknown, sold: number): RecipeLine[] {
  const times = Number(sold);
  if (!(times > 0 && times < Infinity)) return [];
  return parseRecipe(recipe).map(({ productId, qty }) => ({ productId, qty: round6(qty * times) }));
}
