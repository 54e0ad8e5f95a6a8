// Routes for storing pictures, matching picture files to products and finding photos online.
import type { Call } from './call';

export interface ImageMatch {
  file: string;
  fileName: string;
  productId: string | null;
  productName: string | null;
  /** From 0 to 1. */
  score: number;
  reason: string;
  alreadyHasImage: boolean;
}

export interface ImagePair {
  /** A picture's path or data URL. */
  file: string;
  productId: string | null;
}

export interface ImageApplyResult {
  applied: number;
  skipped: number;
  errors: { file: string; message: string }[];
}

export interface PhotoQuery {
  name: string;
  category?: string;
  description?: string;
  barcode?: string;
}

/** Where a downloaded photo came from, and under which licence. */
export interface PhotoCredit {
  /** The address of the photo's description page. */
  source: string;
  title: string;
  artist: string;
  licence: string;
  licenceUrl: string;
  modifications: string;
}

export interface ProductPhoto {
  /** The stored file in the media folder. */
  path: string;
  credit: PhotoCredit;
}

export interface MediaRoutes {
  'media:save': Call<{ prefix: string; data: string; originalName?: string | null }, string>;
  'catalog:saveImage': Call<
    { productId: string; data: string; originalName?: string | null },
    string
  >;
  'catalog:matchImages': Call<{ files: string[] }, ImageMatch[]>;
  'catalog:applyImages': Call<{ pairs: ImagePair[] }, ImageApplyResult>;
  /** A small data URL of a picture outside the media folder, which the window can't load itself. */
  'catalog:imageThumbnail': Call<{ file: string }, string>;
  'catalog:autoPhoto': Call<PhotoQuery, ProductPhoto | null>;
  'catalog:photoOptions': Call<PhotoQuery, ProductPhoto[]>;
  'catalog:photoCredit': Call<{ path: string }, PhotoCredit | null>;
}
