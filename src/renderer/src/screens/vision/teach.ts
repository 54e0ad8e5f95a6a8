// The three ways to teach a product: from the camera, from picture files and from its own photo.
import type { Product } from '@shared/routes/catalog';
import { describeFromUrl, describeVariantsFromUrl, embed, snapshot } from '../../features/scan';
import { api } from '../../lib/api';
import { time } from '../../lib/format';
import { mediaUrl } from '../../lib/platform';

const CAPTURE_CROP = 0.8;

function requireUrl(path: string | null): string {
  const url = mediaUrl(path);
  if (!url) throw new Error('The picture could not be stored.');
  return url;
}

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
      for (const vector of await describeVariantsFromUrl(requireUrl(path))) {
        await api.vision.teach(id, vector, path, `Photo ${file.split(/[\\/]/).at(-1)}`);
        counts.added++;
      }
    } catch {
      counts.failed++;
    }
  }
  return counts;
}

async function teachFromPhoto({ id, imagePath }: Product): Promise<void> {
  const vector = await describeFromUrl(requireUrl(imagePath));
  await api.vision.teach(id, vector, imagePath, 'Catalogue photo');
}

/** Teaches each product its own photo. Returns how many were taught and how many failed. */
export async function teachFromPhotos(products: readonly Product[]) {
  let failed = 0;
  for (const product of products) await teachFromPhoto(product).catch(() => failed++);
  return { done: products.length - failed, failed };
}
