// Routes for teaching products to the camera and recognising them.
import type { Call } from './call';
import type { Product } from './catalog';

/** A picture's fingerprint. Two are compared by the cosine of the angle between them. */
export type VisionDescriptor = number[];

/** One taught sample of a product, without its numbers. */
export interface VisionVector {
  id: string;
  productId: string;
  productName: string;
  dims: number;
  sourceImage: string | null;
  label: string | null;
  createdAt: number;
}

export interface VisionCandidate {
  productId: string;
  productName: string;
  score: number;
  vectorId: string;
  sourceImage: string | null;
}

export interface VisionMatch {
  matched: boolean;
  /** Null unless `matched`. */
  product: Product | null;
  /** The best score, whether or not it matched. */
  confidence: number;
  /** The runner-up scored almost as high as the best. */
  ambiguous: boolean;
  /** Best first, one per product. */
  candidates: VisionCandidate[];
  threshold: number;
}

export interface VisionStats {
  taughtProducts: number;
  totalVectors: number;
  untaughtProducts: number;
  needsMoreSamples: { productId: string; name: string; samples: number }[];
}

export interface CataloguePhoto {
  productId: string;
  sourceImage: string;
}

export interface SampleInput {
  productId: string;
  vector: VisionDescriptor;
  sourceImage?: string | null;
  label?: string | null;
}

export interface VisionRoutes {
  'vision:teach': Call<SampleInput, VisionVector>;
  'vision:match': Call<{ vector: VisionDescriptor; threshold?: number }, VisionMatch>;
  'vision:pendingPhotos': Call<null, CataloguePhoto[]>;
  'vision:cataloguePhoto': Call<CataloguePhoto & { vectors: VisionDescriptor[] }, void>;
  'vision:matchText': Call<{ text: string }, Product[]>;
  'vision:vectors': Call<{ productId?: string } | null, VisionVector[]>;
  'vision:deleteVector': Call<{ id: string }, void>;
  'vision:forget': Call<{ productId: string }, void>;
  'vision:stats': Call<null, VisionStats>;
}
