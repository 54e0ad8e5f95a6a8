// Describes stored pictures, and turns each product's photo into samples for the camera.
import type { VisionDescriptor } from '@shared/routes/vision';
import { api } from '../../lib/api';
import { mediaUrl } from '../../lib/platform';
import { describe, describeVariants, SCAN_CROPS } from './describe';

/**
 * Used when a caller names no crops; catalogue photos pass `SCAN_CROPS` instead.
 */
const FILE_CROPS = [0.72, 0.92];
const PHOTO_CROP = 0.92;

function loadPicture(url: string, failure: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const picture = new Image();
    // Has to be set before `src`: a picture from another origin fetched without CORS taints the
    // canvas it is drawn on, and its pixels can't be read back.
    picture.crossOrigin = 'anonymous';
    picture.onload = () => resolve(picture);
    picture.onerror = () => reject(new Error(failure));
    picture.src = url;
  });
}

export async function describeVariantsFromUrl(
  url: string,
  crops: readonly number[] = FILE_CROPS,
): Promise<VisionDescriptor[]> {
  return describeVariants(await loadPicture(url, 'That picture could not be read.'), crops);
}

export async function describeFromUrl(url: string): Promise<VisionDescriptor> {
  return describe(await loadPicture(url, 'That image could not be opened.'), PHOTO_CROP);
}

export async function indexCataloguePhoto(productId: string, path: string | null): Promise<void> {
  const url = mediaUrl(path);
  // A product without a usable picture address resolves quietly, so it isn't counted as a failure.
  if (!path || !url) return;
  await api.vision.cataloguePhoto(productId, path, await describeVariantsFromUrl(url, SCAN_CROPS));
}

/** Indexes the photos that have no samples yet, one by one. Returns how many failed. */
export async function indexPendingCataloguePhotos(isCancelled: () => boolean): Promise<number> {
  // A photo that fails only raises the count and the loop goes on, but a failure to fetch the
  // pending list rejects the whole call. Cancelling is checked between photos, so one already
  // begun is finished and sent.
  let failed = 0;
  for (const { productId, sourceImage } of await api.vision.pendingPhotos()) {
    if (isCancelled()) break;
    await indexCataloguePhoto(productId, sourceImage).catch(() => failed++);
  }
  return failed;
}
