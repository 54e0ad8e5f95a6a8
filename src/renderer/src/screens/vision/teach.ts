// The three ways to teach a product: from the camera, from picture files and from its own photo.
import type { Product } from '@shared/routes/catalog';
import { describeFromUrl, describeVariantsFromUrl, embed, snapshot } from '../../features/scan';
import { api } from '../../lib/api';
import { time } from '../../lib/format';
import { mediaUrl } from '../../lib/platform';
import { toast } from '../../state';

const CAPTURE_CROP = 0.8;

export async function teachFromCamera({ id }: Product, video: HTMLVideoElement): Promise<void> {
  const still = snapshot(video);
  const vector = await embed(video, CAPTURE_CROP);
  const path = await api.catalog.saveImage(id, still);
  await api.vision.teach(id, vector, path, `Camera capture ${time(Date.now())}`);
}

/** Returns the samples added and the files that failed. A failure doesn't stop the others. */
export async function teachFromFiles({ id }: Product, files: readonly string[]) {
  const counts = { added: 0, failed: 0 };
  for (const file of files) {
    try {
      const path = await api.sys.saveMedia(`vision-${id}`, file);
      const url = mediaUrl(path);
      if (!url) throw new Error('The picture could not be stored.');
      for (const vector of await describeVariantsFromUrl(url)) {
        await api.vision.teach(id, vector, path, `Photo ${file.split(/[\\/]/).at(-1)}`);
        counts.added++;
      }
    } catch {
      counts.failed++;
    }
  }
  return counts;
}

/** Returns whether the product had a photo to teach. */
async function teachFromPhoto({ id, name, imagePath }: Product): Promise<boolean> {
  const url = mediaUrl(imagePath);
  if (!url) {
    toast.warn(
      `${name} has no photo yet.`,
      'Add one on the Stock screen, or capture with the camera.',
    );
    return false;
  }
  await api.vision.teach(id, await describeFromUrl(url), imagePath, 'Catalogue photo');
  return true;
}

/** Teaches each product its own photo. Returns how many were taught and how many failed. */
export async function teachFromPhotos(products: readonly Product[]) {
  let done = 0;
  for (const product of products) {
    if (await teachFromPhoto(product).catch(() => false)) done++;
  }
  return { done, failed: products.length - done };
}
