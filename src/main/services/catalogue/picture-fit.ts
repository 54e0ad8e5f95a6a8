// Shrinks a picture until it is within the stored-size limit.
import { IMAGE_MAX_BYTES } from '@shared/pictures';
import { readPicture, readPixels, resizePicture } from '../../platform/pictures';

const SIDES = [1600, 1280, 1024, 800, 640, 512, 400, 320, 240];
const QUALITIES = [84, 74, 64];
const MAX_PIXELS = 50_000_000;

interface FittedPicture {
  bytes: Buffer;
  /** MIME type, e.g. "image/png". */
  type: string;
  compressed: boolean;
}

/** Replaces the picture library's own message. A damaged file may fail only when it is decoded. */
export function rejectUnreadable(cause?: unknown): never {
  throw new Error('That picture could not be read. Choose a JPEG, PNG or WebP image.', { cause });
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

/** Returns the first encoding that is small enough, or null if there is none. */
async function shrink(bytes: Buffer, hasAlpha: boolean): Promise<FittedPicture | null> {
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
  return null;
}

export async function fitImage(bytes: Buffer, type: string): Promise<FittedPicture> {
  if (bytes.length <= IMAGE_MAX_BYTES || !type.startsWith('image/')) {
    return { bytes, type, compressed: false };
  }
  const { width, height, hasAlpha } = await readPicture(bytes).catch(rejectUnreadable);
  if (width * height > MAX_PIXELS) throw new Error('That picture is too large to open.');
  const fitted = await shrink(bytes, hasAlpha).catch(rejectUnreadable);
  if (fitted) return fitted;
  throw new Error('That picture could not be made small enough. Try a simpler picture.');
}
