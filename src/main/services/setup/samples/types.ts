// Types of the sample catalogues. Prices are in whatever currency the shop uses.
import type { JewelPiece } from '@shared/jewellery';

export interface SampleItem {
  /** Unique within its catalogue, because recipes refer to materials by name. */
  name: string;
  price: number;
  cost: number;
  /** Setting this turns on stock tracking, even if the business type doesn't track stock. */
  stock?: number;
  low?: number;
  unit?: string;
  barcode?: string;
  /** Shelf location: rack, row, column. */
  at?: readonly [rack: string, row: string, column: string];
  /** A service; its stock is never tracked. */
  service?: true;
  /** Used up by services, never sold on its own. */
  material?: true;
  /** The recipe: materials consumed per unit sold. */
  uses?: readonly (readonly [material: string, qty: number])[];
  jewel?: JewelPiece;
}

interface SampleCategory {
  name: string;
  items: readonly SampleItem[];
}

/** Array order sets the display order and the SKU numbers. */
export type SampleCatalogue = readonly SampleCategory[];
