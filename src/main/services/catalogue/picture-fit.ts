// Shrinks a picture until it is within the stored-size limit.
import { IMAGE_MAX_BYTES } from '@shared/pictures';
import { type PictureInfo, readPicture, readPixels, resizePicture } from '../../platform/pictures';

const SIDES = [1600, 1280, 1024, 800, 640, 512, 400, 320, 240];
const QUALITIES = [84, 74, 64];
const MAX_PIXELS = 50_000_000;

export interface FittedPicture {
  bytes: Buffer;
  /** MIME type, e.g. "image/png". */
  type: string;
  compressed: boolean;
}

async function openPicture(bytes: Buffer): Promise<PictureInfo> {
  const facts = await readPicture(bytes).catch(() => {
    throw new Error('That picture could not be read. Choose a JPEG, PNG or WebP image.');
  });
  if (facts.width * facts.height > MAX_PIXELS)
    throw new Error('That picture is too large to open.');
  return facts;
}

/** Checks the pixels, because many pictures have an alpha channel but are fully opaque. */
async function isTransparent(bytes: Buffer): Promise<boolean> {
  const small = await resizePicture(bytes, { maxWidth: 400, maxHeight: 20_000, format: 'png' });
  const { data } = await readPixels(small);
  for (let alpha = 3; alpha < data.length; alpha += 4) {
    if ((data[alpha] as number) < 255) return true;
  }
  return false;
}

export async function fitImage(bytes: Buffer, type: string): Promise<FittedPicture> {
  if (bytes.length <= IMAGE_MAX_BYTES || !type.startsWith('image/')) {
    return { bytes, type, compressed: false };
  }
  const { hasAlpha } = await openPicture(bytes);
  const transparent = hasAlpha && (await isTransparent(bytes));
  const format = transparent ? 'png' : 'jpeg';
  for (const side of SIDES) {
    for (const quality of transparent ? [undefined] : QUALITIES) {
      const size = { maxWidth: side, maxHeight: side };
      const smaller = await resizePicture(bytes, { ...size, format, quality });
      if (smaller.length <= IMAGE_MAX_BYTES) {
        return { bytes: smaller, type: `image/${format}`, compressed: true };
      }
    }
  }
  throw new Error('That picture could not be made small enough. Try a simpler picture.');
}
