// Sets the shop's logo and keeps it in sync across the business's tills.
import { statSync } from 'node:fs';
import { IMAGE_UPLOAD_MAX_BYTES } from '@shared/pictures';
import type { SharedLogo } from '@shared/routes/account';
import { type Json, textOf } from '@shared/values';
import { audit } from '../core/audit';
import { failureText } from '../core/failure';
import { pinBusiness } from '../core/pin-business';
import { getSetting, getSettings, setSettings } from '../core/settings';
import { downloadServerImage, findPicture, readAsDataUrl } from './files';
import { vendorCredentials } from './link';
import { LOGO_VERSION, PENDING, readVersion, writeVersion } from './picture-versions';
import { requireSuccess, sendAsTill } from './requests';

const UPLOAD_TIMEOUT_MS = 30_000;

type Outcome = Omit<SharedLogo, 'settings'>;

function logoDataOf(path: string | null): string | null {
  if (!path) return null;
  const file = findPicture(path);
  if (file && statSync(file).size > IMAGE_UPLOAD_MAX_BYTES) {
    throw new Error('Choose an image up to 10 MB.');
  }
  const data = file && readAsDataUrl(file);
  if (!data) throw new Error('Choose a PNG, JPG or WebP image.');
  return data;
}

const FAILURES = {
  notLinked: 'This till is not linked to the server, so only this till uses the logo.',
  unreachable:
    'The server could not be reached. The logo is saved on this till and is shared at the next check-in.',
};

/** Returns an upload failure instead of throwing, because the logo still applies on this till. */
async function pushShopLogo(path: string | null): Promise<Outcome> {
  const business = pinBusiness();
  try {
    const logoData = logoDataOf(path);
    // Marked before the upload, so that neither a pulse nor a crash during it loses the change.
    if (vendorCredentials()) writeVersion(LOGO_VERSION, PENDING);
    const sent = sendAsTill('/v1/shop/logo', { logoData }, UPLOAD_TIMEOUT_MS);
    const { json } = await requireSuccess(sent, FAILURES);
    if (business.isOpen()) writeVersion(LOGO_VERSION, Number(json?.logoUpdatedAt) || 0);
    return { shared: true };
  } catch (error) {
    return { shared: false, error: failureText(error) };
  }
}

export async function setShopLogo(path: string | null, userId: string): Promise<SharedLogo> {
  logoDataOf(path);
  const business = pinBusiness();
  const saved = setSettings({ logoPath: path || null });
  audit(userId, path ? 'shop.logo_set' : 'shop.logo_removed', 'settings', null);
  const outcome = await pushShopLogo(path);
  return { settings: business.isOpen() ? getSettings() : saved, ...outcome };
}

/** Applies the logo that the server reports. A pending local change is uploaded instead. */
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
  const isInSync = address ? logoPath && findPicture(logoPath) : !logoPath;
  if (updatedAt === version && isInSync) return;
  const business = pinBusiness();
  const file = address ? await downloadServerImage(server, address, 'shop-logo') : null;
  // If the logo was changed here during the download, the local one wins.
  if (!business.isOpen() || getSetting('logoPath') !== logoPath) return;
  setSettings({ logoPath: file });
  writeVersion(LOGO_VERSION, updatedAt);
}
