// The shop's settings for the copy that new tills are restored from. Without them a second till
// would start with another tax rate and currency symbol.
import type { Settings } from '@shared/routes/settings';
import { fingerprint } from '../../accounts/agreed';
import { getSettings, isShopSetting, readStored, writeStored } from '../../core/settings';
import { DEVICE_SETTINGS } from '../../online/restore';

const REPORTED_KEY = 'internal:reportedSettings';

/** The logo and the bill design have exchanges of their own. */
const NOT_REPORTED = [...DEVICE_SETTINGS, 'logoPath', 'receiptTemplate', 'theme', 'reduceMotion'];

/** Undefined unless they changed here, so that another till's newer report is not overwritten. */
export function unreportedSettings(): Partial<Settings> | undefined {
  const all = getSettings();
  if (all.onboarded !== 1) return undefined;
  const settings = Object.fromEntries(
    Object.entries(all).filter(([key]) => isShopSetting(key) && !NOT_REPORTED.includes(key)),
  );
  return fingerprint(settings) === readStored(REPORTED_KEY) ? undefined : settings;
}

export const markSettingsReported = (settings: Partial<Settings>): void =>
  writeStored(REPORTED_KEY, fingerprint(settings));
