// Shrinks a photo of a found item until it is small enough to be stored and synced with the item.
import { IMAGE_UPLOAD_MAX_BYTES } from '@shared/pictures';
import { toJpeg } from '../../lib/jpeg';

export const PHOTO_TYPES = ['image/jpeg', 'image/png', 'image/webp'];

const MAX_SIDE_PX = 1000;
const MAX_CHARS = 660_000;

/** Returns a JPEG data URL. */
export async function preparePhoto(file: File): Promise<string> {
  if (!PHOTO_TYPES.includes(file.type) || file.size > IMAGE_UPLOAD_MAX_BYTES) {
    throw new Error('Choose a JPEG, PNG or WebP image below 10 MB.');
  }
  const image = await createImageBitmap(file).catch((cause) => {
    throw new Error('That photo is not a supported image.', { cause });
  });
  try {
    const scale = Math.min(1, MAX_SIDE_PX / image.width, MAX_SIDE_PX / image.height);
    const scaled = (side: number) => Math.max(1, Math.round(side * scale));
    for (const quality of [0.8, 0.5]) {
      const photo = toJpeg(image, scaled(image.width), scaled(image.height), quality);
      if (photo.length <= MAX_CHARS) return photo;
    }
    throw new Error('This photo is still too large. Choose a smaller image.');
  } finally {
    image.close();
  }
}
