// The product editor's values: read from a product, checked, and turned into what is saved.
import type { BusinessProfile } from '@shared/business';
import {
  findPieceProblem,
  isPiece,
  isRateCard,
  type JewelPiece,
  jewelPrice,
  type RateMap,
  rateOf,
} from '@shared/jewellery';
import type { Product, ProductInput } from '@shared/routes/catalog';
import { cleanWarranty } from '@shared/warranty';
import type { Draft } from '../../../state';

const NEW_PIECE: JewelPiece = { purity: '22K', gross: 0, makingPer: 'gram' };

/** "in" is tax included, "add" tax on top, and "" follows the shop's setting. */
const taxChoiceOf = (flag: Product['taxInclusive']): string =>
  flag === null ? '' : flag ? 'in' : 'add';
const taxFlagOf = (choice: string) => (choice === 'in' ? 1 : choice === 'add' ? 0 : null);

/** A quantity as text, without floating-point noise. */
export const fmt = (qty: number): string => String(Number(qty.toFixed(6)));

function pieceOf(product: Product | null, profile: BusinessProfile): JewelPiece | null {
  const jewel = product?.jewel;
  if (isPiece(jewel)) return jewel;
  return profile.jewellery && !isRateCard(jewel) ? NEW_PIECE : null;
}

/** Numbers are kept as the text that was typed. */
export function formOf(product: Product | null, profile: BusinessProfile) {
  return {
    name: product?.name ?? '',
    sku: product?.sku ?? '',
    barcode: product?.barcode ?? '',
    description: product?.description ?? '',
    categoryId: product?.categoryId ?? '',
    price: String(product?.price ?? ''),
    cost: String(product?.cost ?? ''),
    taxRate: String(product?.taxRate ?? ''),
    taxMode: product ? taxChoiceOf(product.taxInclusive) : profile.jewellery ? 'add' : '',
    unit: product?.unit || 'each',
    stockQty: fmt(product?.stockQty ?? 0),
    lowStock: String(product?.lowStock ?? 0),
    shelfRack: product?.shelfRack ?? '',
    shelfRow: product?.shelfRow ?? '',
    shelfCol: product?.shelfCol ?? '',
    expiryDate: product?.trackStock ? '' : (product?.expiryDate ?? ''),
    dealer: product?.dealer ?? '',
    warrantyKind: String(product?.warranty?.kind ?? ''),
    warrantyQty: String(product?.warranty?.qty ?? ''),
    warrantyUnit: String(product?.warranty?.unit ?? 'year'),
    trackStock: product ? product.trackStock === 1 : profile.tracksStock,
    isMaterial: product?.material === 1,
    recipe: product?.recipe ?? [],
    jewel: pieceOf(product, profile),
    shared: product?.branchId === null,
    modifierGroupIds: product?.modifierGroupIds ?? [],
    imagePath: product?.imagePath ?? null,
  };
}

export type ProductValues = ReturnType<typeof formOf>;
export type ProductForm = Draft<ProductValues>;

/** What the form depends on besides its values. */
export interface FormContext {
  product: Product | null;
  profile: BusinessProfile;
  /** Null in a business with only one branch. */
  branchName: string | null;
  rates: RateMap;
}

export const usesMaterials = ({ product, profile }: FormContext): boolean =>
  Boolean(profile.usesMaterials || product?.material || product?.recipe.length);

export const showShelf = ({ product, profile }: FormContext): boolean =>
  Boolean(profile.shelfLocations || product?.shelfRack || product?.shelfRow || product?.shelfCol);

/** The expiry field then dates only the stock that is added, because the rest is in batches. */
export const isBatchMode = (values: ProductValues, { product }: FormContext): boolean =>
  product?.trackStock === 1 && values.trackStock;

export const warrantyOf = ({ warrantyKind, warrantyQty, warrantyUnit }: ProductValues) =>
  cleanWarranty(warrantyKind, warrantyQty, warrantyUnit);

export const priceOf = ({ jewel, price }: ProductValues, { rates }: FormContext): number =>
  jewel ? jewelPrice(jewel, rateOf(rates, jewel.purity), rates).total : Number(price);

/** Returns the first reason why the values can't be saved, or null. */
export function findProblem(values: ProductValues, context: FormContext): string | null {
  const price = priceOf(values, context);
  if (!values.name.trim()) return 'A product needs a name.';
  if (values.jewel && !(values.jewel.gross > 0)) return 'Enter the gross weight in grams.';
  const pieceProblem = values.jewel && findPieceProblem(values.jewel);
  if (pieceProblem) return pieceProblem;
  if (!Number.isFinite(price) || price < 0) return 'Enter a valid price.';
  if (values.warrantyKind && !warrantyOf(values)) {
    return 'Enter how long the warranty or guarantee lasts.';
  }
  return null;
}

export function toProductInput(values: ProductValues, context: FormContext): ProductInput {
  const { product, branchName } = context;
  const { isMaterial, jewel } = values;
  const stockQty = Number(values.stockQty) || 0;
  // Sending an untouched figure would bring back the stock sold since the editor opened.
  const isStockUntouched = product !== null && fmt(stockQty) === fmt(product.stockQty);
  return {
    id: product?.id,
    name: values.name.trim(),
    sku: values.sku.trim() || undefined,
    barcode: values.barcode.trim() || null,
    description: values.description.trim() || null,
    categoryId: values.categoryId || null,
    price: priceOf(values, context),
    cost: Number(values.cost) || 0,
    taxRate: Number(values.taxRate) || 0,
    taxInclusive: taxFlagOf(values.taxMode),
    unit: values.unit.trim() || 'each',
    stockQty: isStockUntouched ? undefined : stockQty,
    stockWas: product?.stockQty,
    lowStock: Number(values.lowStock) || 0,
    trackStock: isMaterial || values.trackStock,
    ...(jewel && { jewel }),
    ...(usesMaterials(context) && {
      material: isMaterial,
      recipe: isMaterial ? null : values.recipe.filter(({ qty }) => qty > 0),
    }),
    imagePath: values.imagePath,
    businessType: 'both',
    modifierGroupIds: values.modifierGroupIds,
    expiryDate: values.expiryDate || (isBatchMode(values, context) ? undefined : null),
    dealer: values.dealer.trim() || null,
    warranty: warrantyOf(values),
    ...(branchName && { sharedAllBranches: values.shared }),
    ...(showShelf(context) && {
      shelfRack: values.shelfRack.trim(),
      shelfRow: values.shelfRow.trim(),
      shelfCol: values.shelfCol.trim(),
    }),
  };
}
