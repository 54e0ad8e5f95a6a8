// Stores pictures in the business's media folder and removes those that were replaced.
import { rmSync } from 'node:fs';
import { readFile, stat, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { IMAGE_UPLOAD_MAX_BYTES } from '@shared/pictures';
import { isInMediaDir, mediaDir } from '../../database/store';
import { hasPictureSignature, resizePicture } from '../../platform/pictures';
import { extensionOf, PICTURE_TYPES } from '../vendor/files';
import { fitImage, rejectUnreadable } from './picture-fit';

const EXT_MIME: typeof PICTURE_TYPES = {
  ...PICTURE_TYPES,
  '.gif': 'image/gif',
  '.bmp': 'image/bmp',
};

interface Source {
  bytes: Buffer;
  type: string;
  extension: string;
}

function assertWithinSizeLimit(bytes: number): void {
  if (bytes > IMAGE_UPLOAD_MAX_BYTES) {
    throw new Error('That picture is larger than 10 MB. Choose a smaller picture.');
  }
}

/** "image/jpeg" gives ".jpg". */
const extensionOfType = (type: string): string =>
  `.${type.slice('image/'.length).replace('jpeg', 'jpg')}`;

function fromDataUrl(url: string): Source {
  const [head, givenType] = /^data:(image\/[a-z0-9.+-]+);base64,/i.exec(url) ?? [];
  if (!head || !givenType) throw new Error('Unsupported image data.');
  const type = givenType.toLowerCase();
  const bytes = Buffer.from(url.slice(head.length), 'base64');
  return { bytes, type, extension: extensionOfType(type) };
}

async function fromFile(path: string, pickedName?: string | null): Promise<Source> {
  const file = await stat(path).catch(() => null);
  if (!file?.isFile()) throw new Error('Image file not found.');
  assertWithinSizeLimit(file.size);
  const extension = extensionOf(pickedName || path) || '.png';
  const type = EXT_MIME[extension] ?? 'image/png';
  const bytes = await readFile(path);
  // The window names the path and can read the copy, so it must not get just any file this way.
  if (!hasPictureSignature(bytes)) rejectUnreadable();
  return { bytes, type, extension };
}

const THUMBNAIL = { maxWidth: 128, maxHeight: 128, format: 'webp', quality: 75 } as const;

/** Returns a picture file as a small data URL. */
export async function imageThumbnail(path: string): Promise<string> {
  const { bytes, type } = await fromFile(String(path));
  // The picture library can't decode BMP, but the window can.
  if (type === 'image/bmp') return `data:${type};base64,${bytes.toString('base64')}`;
  return `data:image/webp;base64,${(await resizePicture(bytes, THUMBNAIL)).toString('base64')}`;
}

const fileStem = (prefix: string): string =>
  String(prefix ?? '').replace(/[^A-Za-z0-9_-]/g, '') || 'media';

/** Whether `saveProductImage` gave the file its name from this prefix. */
export const isSavedAs = (path: string, prefix: string): boolean =>
  /^(.+)-\d+\.[^.]+$/.exec(basename(path))?.[1] === fileStem(prefix);

/** Writes to `<base>-<time><extension>`, moving to the next millisecond while that file exists. */
async function writeNewFile(base: string, extension: string, bytes: Buffer): Promise<string> {
  for (let time = Date.now(); ; time++) {
    const path = `${base}-${time}${extension}`;
    try {
      await writeFile(path, bytes, { flag: 'wx', flush: true });
      return path;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'EEXIST') continue;
      // Don't leave a partial file behind, especially on a full disk.
      removeImage(path);
      throw error;
    }
  }
}

/** Stores a picture, given as a data URL or a file path, and returns the stored file's path. */
export async function saveProductImage(
  prefix: string,
  source: string,
  pickedName?: string | null,
): Promise<string> {
  const folder = mediaDir();
  const given = String(source ?? '');
  const picture = given.startsWith('data:')
    ? fromDataUrl(given)
    : await fromFile(given, pickedName);
  assertWithinSizeLimit(picture.bytes.length);
  const fitted = await fitImage(picture.bytes, picture.type);
  const extension = fitted.compressed ? extensionOfType(fitted.type) : picture.extension;
  return writeNewFile(join(folder, fileStem(prefix)), extension, fitted.bytes);
}

/** Removes a stored picture. Anything outside the media folder is left alone. */
export function removeImage(path: string | null): void {
  if (!path || !isInMediaDir(path)) return;
  try {
    rmSync(path, { force: true });
  } catch {
    // Harmless: the product already points to its new picture, so this only wastes some space.
  }
}
