// Pictures: reading, shrinking and converting them.
import type { Sharp } from 'sharp';

/** A file's path, or its bytes. */
export type PictureSource = string | Uint8Array;

export interface PictureFacts {
  width: number;
  height: number;
  hasAlpha: boolean;
  format: string;
}

export interface ResizeOptions {
  maxWidth: number;
  maxHeight: number;
  format: 'png' | 'jpeg' | 'webp';
  /** 1 to 100; PNG keeps every pixel and takes none. */
  quality?: number;
}

export interface RawPicture {
  data: Buffer;
  width: number;
  height: number;
}

/** The decoder is a large native library: a till that shows no new picture never loads it. */
async function open(source: PictureSource): Promise<Sharp> {
  const { default: sharp } = await import('sharp');
  return sharp(source, { failOn: 'error' });
}

/** The size is the one seen on the screen: a camera's turned picture counts as turned. */
export async function readPicture(source: PictureSource): Promise<PictureFacts> {
  const { width, height, hasAlpha, format, autoOrient } = await (await open(source)).metadata();
  return {
    width: autoOrient?.width ?? width,
    height: autoOrient?.height ?? height,
    hasAlpha: hasAlpha ?? false,
    format,
  };
}

/** Fits the picture into the given size, never enlarging it, upright and without its metadata. */
export async function resizePicture(
  source: PictureSource,
  { maxWidth, maxHeight, format, quality }: ResizeOptions,
): Promise<Buffer> {
  const picture = (await open(source))
    .autoOrient()
    .resize({ width: maxWidth, height: maxHeight, fit: 'inside', withoutEnlargement: true });
  if (format === 'png') return picture.png().toBuffer();
  // JPEG knows no transparency; clear parts would turn black.
  if (format === 'jpeg')
    return picture.flatten({ background: '#fff' }).jpeg({ quality }).toBuffer();
  return picture.webp({ quality }).toBuffer();
}

/** The picture's pixels, upright, row by row: red, green, blue, alpha. */
export async function readPixels(source: PictureSource): Promise<RawPicture> {
  const { data, info } = await (await open(source))
    .autoOrient()
    .toColourspace('srgb')
    .ensureAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  return { data, width: info.width, height: info.height };
}
