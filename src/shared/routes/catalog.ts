// Routes for categories, products and modifier groups.
import type { BusinessType } from '../business';
import type { Jewel, JewelPrice } from '../jewellery';
import type { WarrantyTerm } from '../warranty';
import type { Call } from './call';

export interface Category {
  id: string;
  name: string;
  businessType: BusinessType | 'both';
  color: string | null;
  image: string | null;
  sort: number;
  /** Number of products on sale in the branch, excluding materials. */
  itemCount: number;
  stockFlag: 'restock' | 'available';
}

export interface CategoryInput {
  id?: string;
  name: string;
  businessType?: BusinessType | 'both';
  color?: string | null;
  image?: string | null;
  sort?: number;
}

/** A material that one unit of a service uses up, and how much of it. */
export interface RecipeLine {
  productId: string;
  qty: number;
}

/** Stock, availability and preparation time are those of the active branch. */
export interface Product {
  id: string;
  sku: string;
  barcode: string | null;
  name: string;
  description: string | null;
  categoryId: string | null;
  categoryName?: string;
  /** For a jewellery piece, computed from today's rates. */
  price: number;
  cost: number;
  /** Percent; 0 means the shop's rate. */
  taxRate: number;
  /** null means the shop's setting. */
  taxInclusive: 0 | 1 | null;
  material: 0 | 1;
  recipe: RecipeLine[];
  jewel: Jewel | null;
  jewelPrice?: JewelPrice;
  unit: string;
  stockQty: number;
  lowStock: number;
  trackStock: 0 | 1;
  imagePath: string | null;
  businessType: BusinessType | 'both';
  modifierGroupIds: string[];
  /** 0 when archived. */
  active: 0 | 1;
  createdAt: number;
  updatedAt: number;
  /** 1 when a camera can recognise the product. */
  hasVector: 0 | 1;
  shelfRack: string | null;
  shelfRow: string | null;
  shelfCol: string | null;
  expiryDate: string | null;
  dealer: string | null;
  warranty: WarrantyTerm | null;
  /** The one branch that sells it; null when every branch does. */
  branchId: string | null;
  /** Temporarily marked as unavailable by the kitchen. */
  unavailable: boolean;
  prepMinutes: number | null;
}

export interface ProductQuery {
  includeInactive?: boolean;
  /** Lists the archived products instead of the active ones. */
  archivedOnly?: boolean;
  /** Materials are excluded by default. */
  materials?: 'all' | 'only' | 'exclude';
  categoryId?: string | null;
  businessType?: BusinessType | null;
  lowStockOnly?: boolean;
  search?: string;
  limit?: number;
  offset?: number;
}

/** On an update, some omitted fields are reset and others are kept: see product-save.ts. */
export interface ProductInput {
  id?: string;
  name: string;
  sku?: string;
  barcode?: string | null;
  description?: string | null;
  categoryId?: string | null;
  price: number;
  cost?: number;
  taxRate?: number;
  taxInclusive?: boolean | 0 | 1 | null;
  unit?: string;
  stockQty?: number;
  /**
   * The stock that `stockQty` was typed over. A higher figure adds a delivery, so what has been sold
   * since still counts. A lower one is a count.
   */
  stockWas?: number;
  lowStock?: number;
  trackStock?: boolean;
  imagePath?: string | null;
  businessType?: BusinessType | 'both';
  modifierGroupIds?: string[];
  active?: boolean;
  material?: boolean | 0 | 1;
  recipe?: RecipeLine[] | null;
  jewel?: Jewel | null;
  expiryDate?: string | null;
  dealer?: string | null;
  warranty?: WarrantyTerm | null;
  /** false restricts the product to the active branch. */
  sharedAllBranches?: boolean;
  shelfRack?: string | null;
  shelfRow?: string | null;
  shelfCol?: string | null;
}

export interface Modifier {
  id: string;
  groupId: string;
  name: string;
  /** May be negative: a smaller cup costs less. */
  priceDelta: number;
  isDefault: 0 | 1;
  sort: number;
}

export interface ModifierGroup {
  id: string;
  name: string;
  minSelect: number;
  maxSelect: number;
  required: 0 | 1;
  sort: number;
  modifiers: Modifier[];
}

export interface ModifierGroupInput {
  id?: string;
  name: string;
  minSelect: number;
  maxSelect: number;
  required?: boolean | 0 | 1;
  sort?: number;
  modifiers: {
    id?: string;
    name: string;
    priceDelta: number;
    isDefault?: boolean | 0 | 1;
  }[];
}

export interface StockAlerts {
  lowStock: { id: string; name: string; stockQty: number; lowStock: number; unit: string }[];
  expiring: {
    id: string;
    name: string;
    expiryDate: string;
    /** Negative once the date is past. */
    daysLeft: number;
    stockQty: number;
    unit: string;
  }[];
}

export interface CatalogRoutes {
  'catalog:categories': Call<{ businessType?: BusinessType | null } | null, Category[]>;
  'catalog:saveCategory': Call<CategoryInput, Category>;
  'catalog:deleteCategory': Call<{ id: string }, void>;
  'catalog:products': Call<ProductQuery | null, { items: Product[]; total: number }>;
  'catalog:product': Call<{ id: string }, Product | null>;
  'catalog:byBarcode': Call<{ code: string }, Product | null>;
  'catalog:customItem': Call<null, Product>;
  'catalog:saveProduct': Call<ProductInput, Product>;
  'catalog:deleteProduct': Call<{ id: string }, void>;
  'catalog:modifierGroups': Call<null, ModifierGroup[]>;
  'catalog:saveModifierGroup': Call<ModifierGroupInput, ModifierGroup>;
  'catalog:deleteModifierGroup': Call<{ id: string }, void>;
  'catalog:alerts': Call<null, StockAlerts>;
}
