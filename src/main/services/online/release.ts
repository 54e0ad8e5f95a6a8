// Asks the vendor server for the latest release of the application.
import type { AppRelease } from '@shared/routes/vendor';
import { textOf } from '@shared/values';
import { isNewer } from '@shared/versions';
import { appVersion } from '../../platform/app';
import { serverUrl } from '../vendor/link';
import { requestJson } from '../vendor/requests';

const PLATFORMS: Partial<Record<NodeJS.Platform, string>> = {
  android: 'android',
  win32: 'windows',
};

/** Nothing but a numbered download on the same server, so a response can't point elsewhere. */
const DOWNLOAD_PATH = /^\/download\/\d+$/;

export async function checkAppRelease(): Promise<AppRelease> {
  const platform = PLATFORMS[process.platform];
  if (!platform) throw new Error('Updates are not available on this device.');
  const server = serverUrl();
  if (!server) throw new Error('This build has no Pelluvo server configured.');
  const address = `${server}/v1/app/latest?platform=${platform}`;
  const { ok, json } = await requestJson(address, { method: 'GET' }).catch(() => {
    throw new Error('Could not reach Pelluvo. Check the internet connection.');
  });
  if (!ok) throw new Error('Could not check for updates. Try again later.');

  const currentVersion = appVersion();
  const latestVersion = textOf(json?.version) || null;
  const path = textOf(json?.downloadPath);
  const downloadUrl = DOWNLOAD_PATH.test(path) ? server + path : null;
  const updateAvailable =
    latestVersion !== null && downloadUrl !== null && isNewer(latestVersion, currentVersion);
  return {
    currentVersion,
    latestVersion,
    updateAvailable,
    downloadUrl,
    notes: textOf(json?.notes),
  };
}
