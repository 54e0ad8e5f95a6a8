// Routes for storing pictures and for matching picture files to products by name.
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

export interface MediaRoutes {
  'media:save': Call<{ prefix: string; data: string; originalName?: string | null }, string>;
  'catalog:saveImage': Call<
    { productId: string; data: string; originalName?: string | null },
    string
  >;
  'catalog:matchImages': Call<{ files: string[] }, ImageMatch[]>;
  'catalog:applyImages': Call<{ pairs: ImagePair[] }, ImageApplyResult>;
}
