// The pictures and the video of the screens before sign-in, kept for the days without a connection.
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { dirname, extname, join } from 'node:path';
import { BUSINESS_PROFILES } from '@shared/business';
import { IMAGE_UPLOAD_MAX_BYTES } from '@shared/pictures';
import type { BrandingMedia } from '@shared/routes/account';
import { isRecord } from '@shared/values';
import { mediaDir } from '../../database/store';
import { pinBusiness } from '../core/pin-business';
import { download, extensionOf, publicAddress, writeWhole } from '../vendor/files';
import { serverUrl } from '../vendor/link';
import { AccountError, type Json, textOf } from '../vendor/requests';
import { openRequest } from '../vendor/session';

const UNAVAILABLE = 'Login media unavailable.';
const TOO_LARGE = 'Login media too large.';
const PICTURE = {
  types: ['image/webp', 'image/png', 'image/jpeg'],
  limit: IMAGE_UPLOAD_MAX_BYTES,
  patience: 20_000,
  unavailable: UNAVAILABLE,
  tooLarge: TOO_LARGE,
};
const VIDEO = {
  types: ['video/mp4', 'video/webm'],
  limit: 100 * 1024 * 1024,
  patience: 5 * 60_000,
  unavailable: UNAVAILABLE,
  tooLarge: TOO_LARGE,
};
const DOWNLOADED = /^login-[0-9a-f]{64}\.(webp|png|jpe?g|mp4|webm)$/;
const BUSINESS_KEYS = ['background', ...Object.keys(BUSINESS_PROFILES)];

type Kind = typeof PICTURE;

/** A name that stands for the address, so the same picture is never fetched twice. */
function nameFor(address: URL, kind: Kind): string {
  const hash = createHash('sha256').update(address.href).digest('hex');
  const ending = extensionOf(address.pathname);
  if (kind === VIDEO) return `login-${hash}${ending === '.webm' ? ending : '.mp4'}`;
  const known = ['.webp', '.png', '.jpg', '.jpeg'].includes(ending);
  return `login-${hash}${known ? extname(address.pathname) : '.webp'}`;
}

async function fetchMedia(server: string, address: unknown, kind: Kind): Promise<string> {
  const full = publicAddress(server, textOf(address));
  if (!full) throw new AccountError('Invalid login media URL.');
  return download(full, nameFor(full, kind), kind);
}

function loginPictures({ loginImages, loginImage }: Json): string[] {
  const several = Array.isArray(loginImages) ? loginImages.map(textOf).filter(Boolean) : [];
  return several.length ? [...new Set(several)] : [textOf(loginImage)].filter(Boolean);
}

let lastPick = '';

/** Any of the pictures but the one shown last. */
function pickPicture(answer: Json): string {
  const all = loginPictures(answer);
  const others = all.length > 1 ? all.filter((address) => address !== lastPick) : all;
  return others[Math.floor(Math.random() * others.length)] ?? '';
}

async function loginMedia(answer: Json, server: string): Promise<BrandingMedia> {
  const pick = pickPicture(answer);
  const media: BrandingMedia = {
    loginImage: await fetchMedia(server, pick, PICTURE),
    loginVideoEnabled: false,
    businessImages: {},
  };
  lastPick = pick;
  if (answer.loginVideoEnabled === true && answer.loginVideo) {
    media.loginVideo = await fetchMedia(server, answer.loginVideo, VIDEO);
    media.loginVideoEnabled = true;
  }
  return media;
}

/** A picture that can't be had leaves its card plain. */
async function selectionMedia(answer: Json, server: string): Promise<BrandingMedia> {
  const addresses = isRecord(answer.businessImages) ? answer.businessImages : {};
  const fetchOne = (address: unknown): Promise<string | undefined> | undefined =>
    address ? fetchMedia(server, address, PICTURE).catch(() => undefined) : undefined;
  const [branchImage, ...images] = await Promise.all([
    fetchOne(answer.branchImage),
    ...BUSINESS_KEYS.map((key) => fetchOne(addresses[key])),
  ]);
  const named = BUSINESS_KEYS.map((key, index) => [key, images[index]] as const);
  return {
    loginImage: '',
    loginVideoEnabled: false,
    businessImages: Object.fromEntries(named.filter(([, path]) => path)),
    ...(branchImage && { branchImage }),
  };
}

/** Deletes what was downloaded for a picture that the server no longer names. */
function prune(answer: Json, server: string): void {
  const pictures = [
    ...loginPictures(answer),
    answer.branchImage,
    ...(isRecord(answer.businessImages) ? Object.values(answer.businessImages) : []),
  ];
  const named = [
    ...pictures.map((address) => [address, PICTURE] as const),
    [answer.loginVideo, VIDEO] as const,
  ];
  const kept = named.map(([address, kind]) => {
    const full = publicAddress(server, textOf(address));
    return full && nameFor(full, kind);
  });
  for (const name of readdirSync(mediaDir())) {
    if (!DOWNLOADED.test(name) || kept.includes(name)) continue;
    try {
      rmSync(join(mediaDir(), name));
    } catch {
      // A file still open in the window goes the next time.
    }
  }
}

const cacheFile = (selection: boolean): string =>
  join(mediaDir(), selection ? 'selection-branding.json' : 'login-branding.json');

/** What was shown last, as far as its files are still there. */
function cached(selection: boolean): BrandingMedia | null {
  if (!existsSync(cacheFile(selection))) return null;
  const here = (path: string | undefined): path is string =>
    path !== undefined && dirname(path) === mediaDir() && existsSync(path);
  const media = JSON.parse(readFileSync(cacheFile(selection), 'utf8')) as BrandingMedia;
  if (!selection && !here(media.loginImage)) return null;
  const { loginVideo, branchImage, businessImages, ...rest } = media;
  return {
    ...rest,
    businessImages: Object.fromEntries(
      Object.entries(businessImages).filter(([, path]) => here(path)),
    ),
    ...(here(loginVideo) && { loginVideo }),
    ...(here(branchImage) && { branchImage }),
  };
}

async function freshBranding(selection: boolean): Promise<BrandingMedia> {
  const business = pinBusiness();
  const server = serverUrl();
  const answer = await openRequest(server, 'GET', '/v1/branding');
  const media = await (selection ? selectionMedia : loginMedia)(answer, server);
  business.assertOpen();
  writeWhole(cacheFile(selection), JSON.stringify(media));
  prune(answer, server);
  return media;
}

export async function branding(selection: boolean): Promise<BrandingMedia> {
  try {
    return await freshBranding(selection);
  } catch (error) {
    const kept = cached(selection);
    if (kept) return kept;
    throw error;
  }
}
