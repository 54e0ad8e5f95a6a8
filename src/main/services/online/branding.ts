// Downloads the pictures and video of the sign-in screens, and caches them for offline use.
import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { dirname, extname, join } from 'node:path';
import { BUSINESS_PROFILES } from '@shared/business';
import { IMAGE_UPLOAD_MAX_BYTES } from '@shared/pictures';
import type { BrandingMedia } from '@shared/routes/account';
import { type Json, listOf, parseJson, recordOf, textOf } from '@shared/values';
import { mediaDir } from '../../database/store';
import { sha256 } from '../core/credentials';
import { pinBusiness } from '../core/pin-business';
import { download, extensionOf, resolvePublicUrl, writeFileAtomic } from '../vendor/files';
import { serverUrl } from '../vendor/link';
import { AccountError } from '../vendor/requests';
import { publicRequest } from '../vendor/session';

/**
 * Asks the server which media to show, downloads them into the media folder and returns their
 * local paths. The login screen gets one picture and perhaps a video, the selection screen a set
 * of business pictures, and each result is saved as JSON in a file of its own. If any step throws,
 * branding falls back to that file, less what has vanished from disk. Both screens share the
 * folder and the server's one reply, so prune looks at the whole reply and not just at the screen
 * being refreshed.
 */
const UNAVAILABLE = 'Login media unavailable.';
const TOO_LARGE = 'Login media too large.';
const PICTURE = {
  types: ['image/webp', 'image/png', 'image/jpeg'],
  maxBytes: IMAGE_UPLOAD_MAX_BYTES,
  timeoutMs: 20_000,
  unavailable: UNAVAILABLE,
  tooLarge: TOO_LARGE,
};
const VIDEO = {
  types: ['video/mp4', 'video/webm'],
  maxBytes: 100 * 1024 * 1024,
  timeoutMs: 5 * 60_000,
  unavailable: UNAVAILABLE,
  tooLarge: TOO_LARGE,
};
/**
 * Limits prune to files that nameFor could have named, so the JSON caches in the same folder
 * survive.
 */
const DOWNLOAD_NAME = /^login-[0-9a-f]{64}\.(webp|png|jpe?g|mp4|webm)$/;
const BUSINESS_KEYS = ['background', ...Object.keys(BUSINESS_PROFILES)];

/**
 * VIDEO has the same shape. nameFor tells the two apart by identity, so pass the constants
 * themselves, not copies.
 */
type Kind = typeof PICTURE;

/** Derived from the URL, so the same picture is never downloaded twice. */
function nameFor(address: URL, kind: Kind): string {
  // The hash covers the full address, so a changed query string counts as a new file.
  const hash = sha256(address.href);
  const extension = extensionOf(address.pathname);
  // The extension is chosen before the download, from the path alone: /uploads/waves becomes .mp4,
  // and a picture without a known extension becomes .webp.
  if (kind === VIDEO) return `login-${hash}${extension === '.webm' ? extension : '.mp4'}`;
  const known = ['.webp', '.png', '.jpg', '.jpeg'].includes(extension);
  return `login-${hash}${known ? extname(address.pathname) : '.webp'}`;
}

async function fetchMedia(server: string, address: unknown, kind: Kind): Promise<string> {
  const url = resolvePublicUrl(server, textOf(address));
  // A missing address ends here too, including the empty pick when the server lists no login
  // picture.
  if (!url) throw new AccountError('Invalid login media URL.');
  return download(url, nameFor(url, kind), kind);
}

/**
 * The list wins, and the single picture counts only when the list is empty. Duplicates are removed
 * so that more than one entry means there really is another picture to switch to.
 */
function loginPictures({ loginImages, loginImage }: Json): string[] {
  const listed = listOf(loginImages).map(textOf).filter(Boolean);
  return listed.length ? [...new Set(listed)] : [textOf(loginImage)].filter(Boolean);
}

/**
 * Kept in memory only, so after a restart any picture may come first.
 */
let lastPick = '';

/** Picks a random picture other than the one shown last. */
function pickPicture(response: Json): string {
  const all = loginPictures(response);
  // A single picture is not filtered, or it could not be shown twice and nothing would be left.
  const others = all.length > 1 ? all.filter((address) => address !== lastPick) : all;
  return others[Math.floor(Math.random() * others.length)] ?? '';
}

/**
 * Unlike in selectionMedia, a failed download here fails the whole result, and branding turns to
 * the cache.
 */
async function loginMedia(response: Json, server: string): Promise<BrandingMedia> {
  const pick = pickPicture(response);
  const media: BrandingMedia = {
    loginImage: await fetchMedia(server, pick, PICTURE),
    loginVideoEnabled: false,
    businessImages: {},
  };
  // Set after the download, so a picture that failed to arrive does not count as shown.
  lastPick = pick;
  if (response.loginVideoEnabled === true && response.loginVideo) {
    media.loginVideo = await fetchMedia(server, response.loginVideo, VIDEO);
    media.loginVideoEnabled = true;
  }
  return media;
}

/** A picture that fails to download is left out. */
async function selectionMedia(response: Json, server: string): Promise<BrandingMedia> {
  const addresses = recordOf(response.businessImages);
  // Each download catches its own error, because one rejection would make Promise.all reject them
  // all.
  const fetchOne = (address: unknown): Promise<string | undefined> | undefined =>
    address ? fetchMedia(server, address, PICTURE).catch(() => undefined) : undefined;
  const [branchImage, ...images] = await Promise.all([
    fetchOne(response.branchImage),
    ...BUSINESS_KEYS.map((key) => fetchOne(addresses[key])),
  ]);
  // Promise.all keeps the order of its input, and the branch picture has been taken off the front,
  // so images[index] belongs to the key at the same index.
  const named = BUSINESS_KEYS.map((key, index) => [key, images[index]] as const);
  return {
    loginImage: '',
    loginVideoEnabled: false,
    businessImages: Object.fromEntries(named.filter(([, path]) => path)),
    ...(branchImage && { branchImage }),
  };
}

/** Deletes downloaded files that the server no longer lists. */
function prune(response: Json, server: string): void {
  const pictures = [
    ...loginPictures(response),
    response.branchImage,
    ...Object.values(recordOf(response.businessImages)),
  ];
  const named = [
    ...pictures.map((address) => [address, PICTURE] as const),
    [response.loginVideo, VIDEO] as const,
  ];
  const kept = named.map(([address, kind]) => {
    const url = resolvePublicUrl(server, textOf(address));
    // An address that does not resolve gives a value that equals no file name, so it protects
    // nothing.
    return url && nameFor(url, kind);
  });
  for (const name of readdirSync(mediaDir())) {
    if (!DOWNLOAD_NAME.test(name) || kept.includes(name)) continue;
    try {
      rmSync(join(mediaDir(), name));
    } catch {
      // The window may still have it open; the next run deletes it.
    }
  }
}

const cacheFile = (selection: boolean): string =>
  join(mediaDir(), selection ? 'selection-branding.json' : 'login-branding.json');

/** The last result, without the files that no longer exist. */
function readCache(selection: boolean): BrandingMedia | null {
  if (!existsSync(cacheFile(selection))) return null;
  // The path must lie directly in the current media folder, so a cached path that points elsewhere
  // is dropped even if the file exists.
  const isOnDisk = (path: string | undefined): path is string =>
    path !== undefined && dirname(path) === mediaDir() && existsSync(path);
  const media = parseJson(readFileSync(cacheFile(selection), 'utf8')) as BrandingMedia | null;
  // The login screen needs its picture, so without it the cache counts as empty. The selection
  // result has no login picture and is used with whatever is left.
  if (!media || (!selection && !isOnDisk(media.loginImage))) return null;
  const { loginVideo, branchImage, businessImages, ...rest } = media;
  return {
    ...rest,
    businessImages: Object.fromEntries(
      Object.entries(businessImages).filter(([, path]) => isOnDisk(path)),
    ),
    ...(isOnDisk(loginVideo) && { loginVideo }),
    ...(isOnDisk(branchImage) && { branchImage }),
  };
}

async function fetchBranding(selection: boolean): Promise<BrandingMedia> {
  // Pinned before the first await and checked after the last one. If the check fails, neither the
  // cache nor the folder is touched.
  const business = pinBusiness();
  const server = serverUrl();
  const response = await publicRequest(server, 'GET', '/v1/branding');
  const media = await (selection ? selectionMedia : loginMedia)(response, server);
  business.assertOpen();
  // Written before prune deletes anything, so a stop between the two steps leaves a cache whose
  // files still exist.
  writeFileAtomic(cacheFile(selection), JSON.stringify(media));
  prune(response, server);
  return media;
}

export async function branding(selection: boolean): Promise<BrandingMedia> {
  try {
    // The await is needed: without it the rejection would leave this function without reaching the
    // catch.
    return await fetchBranding(selection);
  } catch (error) {
    const cached = readCache(selection);
    if (cached) return cached;
    // With no usable cache, the caller gets the original error, which says what went wrong.
    throw error;
  }
}
