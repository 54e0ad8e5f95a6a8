// The shop's logo: set here, shared with the business's other tills, followed when they change it.
import { statSync } from 'node:fs';
import { IMAGE_UPLOAD_MAX_BYTES } from '@shared/pictures';
import type { SharedLogo } from '@shared/routes/account';
import { messageOf } from '@shared/values';
import { audit } from '../core/audit';
import { pinBusiness } from '../core/pin-business';
import { getSetting, getSettings, setSettings } from '../core/settings';
import { downloadServerImage, findPicture, pictureData } from './files';
import { LOGO_VERSION, PENDING, readVersion, writeVersion } from './picture-versions';
import { type Answer, type Json, sendAsTill, textOf } from './requests';

type Outcome = Omit<SharedLogo, 'settings'>;

function logoDataOf(path: string | null): string | null {
  if (!path) return null;
  const file = findPicture(path);
  if (file && statSync(file).size > IMAGE_UPLOAD_MAX_BYTES) {
    throw new Error('Choose an image up to 10 MB.');
  }
  const data = file && pictureData(file);
  if (!data) throw new Error('Choose a PNG, JPG or WebP image.');
  return data;
}

/** What keeps the logo from being shared is told, not raised: this till uses it all the same. */
async function pushShopLogo(path: string | null): Promise<Outcome> {
  const business = pinBusiness();
  const note = (version: number | typeof PENDING): void => {
    if (business.isOpen()) writeVersion(LOGO_VERSION, version);
  };
  let logoData: string | null;
  try {
    logoData = logoDataOf(path);
  } catch (error) {
    return { shared: false, error: messageOf(error) };
  }
  let answer: Answer | null;
  try {
    answer = await sendAsTill('/v1/shop/logo', { logoData }, 30_000);
  } catch {
    note(PENDING);
    return {
      shared: false,
      error:
        'The server could not be reached. The logo is saved on this till and is shared at the next check-in.',
    };
  }
  if (!answer) {
    return {
      shared: false,
      error: 'This till is not linked to the server, so only this till uses the logo.',
    };
  }
  if (answer.ok) {
    note(Number(answer.json?.logoUpdatedAt) || 0);
    return { shared: true };
  }
  note(PENDING);
  const error = textOf(answer.json?.error) || `The server answered with HTTP ${answer.status}.`;
  return { shared: false, error };
}

export async function setShopLogo(path: string | null, userId: string): Promise<SharedLogo> {
  logoDataOf(path);
  const business = pinBusiness();
  const saved = setSettings({ logoPath: path || null });
  audit(userId, path ? 'shop.logo_set' : 'shop.logo_removed', 'settings', null);
  const outcome = await pushShopLogo(path);
  return { settings: business.isOpen() ? getSettings() : saved, ...outcome };
}

/** Takes up the logo that the server reports, unless a change made here still waits to be shared. */
export async function adoptServerLogo(reported: Json | null, server: string): Promise<void> {
  const version = readVersion(LOGO_VERSION);
  const logoPath = getSetting('logoPath');
  if (version === PENDING || (!reported && logoPath && version === undefined)) {
    await pushShopLogo(logoPath);
    return;
  }
  if (!reported) return;
  const updatedAt = Number(reported.updatedAt) || 0;
  const address = textOf(reported.path);
  const alike = address ? logoPath && findPicture(logoPath) : !logoPath;
  if (updatedAt === version && alike) return;
  const business = pinBusiness();
  const file = address ? await downloadServerImage(server, address, 'shop-logo') : null;
  // A logo set here meanwhile goes up instead.
  if (!business.isOpen() || getSetting('logoPath') !== logoPath) return;
  setSettings({ logoPath: file });
  writeVersion(LOGO_VERSION, updatedAt);
}
