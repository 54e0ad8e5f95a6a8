// The form of the sample catalogues. Prices are in the shop's own currency, whichever it is.
import type { JewelPiece } from '@shared/jewellery';

export interface SampleItem {
  /** Unique in its catalogue: recipes name their materials by it. */
  name: string;
  price: number;
  cost: number;
  /** A row with a stock figure is counted even where the business counts no stock. */
  stock?: number;
  low?: number;
  unit?: string;
  barcode?: string;
  /** Shelf place: rack, row, column. */
  at?: readonly [rack: string, row: string, column: string];
  /** Work rather than goods: never counted. */
  service?: true;
  /** Used up by services, never sold on its own. */
  material?: true;
  /** What one sold uses up. */
  uses?: readonly (readonly [material: string, qty: number])[];
  jewel?: JewelPiece;
}

export interface SampleCategory {
  name: string;
  items: readonly SampleItem[];
}

/** The order of categories and rows is the order on the till, and numbers their SKUs. */
export type SampleCatalogue = readonly SampleCategory[];
