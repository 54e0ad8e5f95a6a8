// Pictures: reading, shrinking and converting them.
import type { Sharp } from 'sharp';

/** A file's path, or its bytes. */
export type PictureSource = string | Uint8Array;

export interface PictureInfo {
  width: number;
  height: number;
  hasAlpha: boolean;
  format: string;
}

export interface ResizeOptions {
  maxWidth: number;
  maxHeight: number;
  format: 'png' | 'jpeg' | 'webp';
  /** 1 to 100; ignored for PNG. */
  quality?: number;
}

export interface RawPicture {
  data: Buffer;
  width: number;
  height: number;
}

/** Loads sharp on first use, because it is a large native library. */
async function open(source: PictureSource): Promise<Sharp> {
  const { default: sharp } = await import('sharp');
  return sharp(source, { failOn: 'error' });
}

/** Returns the size as displayed, after applying the EXIF orientation. */
export async function readPicture(source: PictureSource): Promise<PictureInfo> {
  const { width, height, hasAlpha, format, autoOrient } = await (await open(source)).metadata();
  return {
    width: autoOrient?.width ?? width,
    height: autoOrient?.height ?? height,
    hasAlpha: hasAlpha ?? false,
    format,
  };
}

/** Shrinks the picture to fit, applies its orientation and strips its metadata. Never enlarges. */
export async function resizePicture(
  source: PictureSource,
  { maxWidth, maxHeight, format, quality }: ResizeOptions,
): Promise<Buffer> {
  const picture = (await open(source))
    .autoOrient()
    .resize({ width: maxWidth, height: maxHeight, fit: 'inside', withoutEnlargement: true });
  if (format === 'png') return picture.png().toBuffer();
  // JPEG has no alpha channel, so transparent areas would turn black.
  if (format === 'jpeg')
    return picture.flatten({ background: '#fff' }).jpeg({ quality }).toBuffer();
  return picture.webp({ quality }).toBuffer();
}

/** Returns RGBA pixels row by row, with the EXIF orientation applied. */
export async function readPixels(source: PictureSource): Promise<RawPicture> {
  const { data, info } = await (await open(source))
    .autoOrient()
    .toColourspace('srgb')
    .ensureAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  return { data, width: info.width, height: info.height };
}

/** Scales the picture up or down to fit a white square, and returns it as a JPEG. */
export async function onWhite(
  source: PictureSource,
  side: number,
  quality: number,
): Promise<Buffer> {
  return (await open(source))
    .autoOrient()
    .flatten({ background: '#fff' })
    .resize({ width: side, height: side, fit: 'contain', background: '#fff' })
    .jpeg({ quality })
    .toBuffer();
}

/** Patterns for a file's first twelve bytes, in hex. */
const SIGNATURES = {
  png: /^89504e47/,
  jpeg: /^ffd8ff/,
  gif: /^47494638/,
  webp: /^52494646.{8}57454250/,
  bmp: /^424d.{8}0{8}/,
  // Photos saved from the web are often AVIF under the name ".jpg".
  avif: /^.{8}6674797061766966/,
};

export const hasPictureSignature = (bytes: Buffer): boolean =>
  Object.values(SIGNATURES).some((signature) => signature.test(bytes.toString('hex', 0, 12)));
