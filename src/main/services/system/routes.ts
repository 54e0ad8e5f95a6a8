// Routes for what the page can't do itself: dialogs, links, files, backups, updates and quitting.
import { readdir, writeFile } from 'node:fs/promises';
import { extname, join, normalize, resolve, sep } from 'node:path';
import type { PlannedGateway } from '@shared/routes/sys';
import { messageOf } from '@shared/values';
import { backupNow, backupState, exportDatabase, findDamage } from '../../database/backup';
import { mediaDir } from '../../database/store';
import {
  ADMIN,
  MANAGER,
  OPEN,
  OWNER,
  type RequestContext,
  route,
  setUpdateInstalling,
  uid,
} from '../../dispatcher';
import { appVersion, downloadsDir, quit, relaunch } from '../../platform/app';
import { browserVersion } from '../../platform/browser';
import { pickFiles, pickFolder, saveFile } from '../../platform/dialogs';
import { openExternal, showItem } from '../../platform/links';
import { audit } from '../core/audit';
import { failureText } from '../core/failure';
import { type PinnedBusiness, pinBusiness } from '../core/pin-business';
import { checkUpdates, downloadUpdate, installUpdate, updateStatus } from './updates';

const SPREADSHEETS = {
  name: 'Spreadsheets',
  extensions: ['csv', 'xlsx', 'xls', 'ods', 'tsv', 'txt'],
};
const IMAGES = { name: 'Images', extensions: ['png', 'jpg', 'jpeg', 'webp', 'gif'] };
const PICTURE_EXTENSIONS = ['.png', '.jpg', '.jpeg', '.webp', '.gif', '.bmp'];

const FUTURE_PAYMENT_GATEWAYS: PlannedGateway[] = [
  { id: 'hnb_cybersource', bank: 'HNB', platform: 'Cybersource by Visa', status: 'planned' },
  {
    id: 'combank_cybersource',
    bank: 'Commercial Bank',
    platform: 'Cybersource by Visa',
    status: 'planned',
  },
];

async function listPictures(folder: string): Promise<string[]> {
  try {
    const entries = await readdir(folder, { withFileTypes: true });
    return entries
      .filter((entry) => !entry.isDirectory())
      .filter(({ name }) => PICTURE_EXTENSIONS.includes(extname(name).toLowerCase()))
      .map(({ name }) => join(folder, name));
  } catch (error) {
    throw new Error(`That folder could not be read: ${messageOf(error)}`);
  }
}

route(
  'sys:pickFile',
  async (payload, { window }) => {
    const [path] = await pickFiles({ filters: payload?.filters ?? [SPREADSHEETS], window });
    return path ?? null;
  },
  MANAGER,
);

route('sys:pickImage', (_, { window }) => pickFiles({ filters: [IMAGES], multiple: true, window }));

route(
  'sys:pickImageFolder',
  async (_, { window }) => {
    const title = 'Choose a folder of product photographs';
    const folder = await pickFolder({ title, window });
    return folder ? listPictures(folder) : [];
  },
  MANAGER,
);

route(
  'sys:saveText',
  async ({ defaultName, content }, { window }) => {
    const path = await saveFile({ defaultPath: join(downloadsDir(), defaultName), window });
    if (path) await writeFile(path, content, 'utf8');
    return path;
  },
  MANAGER,
);

route(
  'sys:openExternal',
  async ({ url }) => {
    const address = URL.parse(url);
    if (!address) throw new Error('Invalid URL');
    if (address.protocol !== 'https:') throw new Error('Refusing to open a non-HTTPS link.');
    await openExternal(address.href);
    return true;
  },
  OPEN,
);

route('sys:showItem', async (payload) => {
  const path = normalize(payload?.path ?? '');
  // The trailing separator keeps "Downloads-old" from matching.
  if (!path.startsWith(resolve(downloadsDir()) + sep)) {
    throw new Error('That file is not in Downloads.');
  }
  await showItem(path);
});

route('sys:mediaDir', () => mediaDir(), OPEN);

route(
  'sys:version',
  () => ({ app: appVersion(), shell: browserVersion(), runtime: process.versions.node }),
  OPEN,
);

route(
  'sys:quit',
  () => {
    setTimeout(() => void quit(), 50);
  },
  OPEN,
);

route('sys:relaunch', () => relaunch(), ADMIN);

route('sys:updateStatus', updateStatus, OPEN);
route('sys:updateCheck', checkUpdates, MANAGER);
route('sys:updateDownload', downloadUpdate, MANAGER);
route('sys:updateInstall', () => installUpdate(setUpdateInstalling), MANAGER);

route('payments:plannedGateways', () => FUTURE_PAYMENT_GATEWAYS, OWNER);

/** Skips the entry when another business was opened while the copy was written. */
function auditCopy(
  business: PinnedBusiness,
  context: RequestContext,
  action: string,
  file: string,
): void {
  if (business.isOpen()) audit(uid(context), action, null, null, { file });
}

route(
  'sys:backup',
  async (_, context) => {
    const business = pinBusiness();
    const file = await backupNow();
    auditCopy(business, context, 'system.backup', file);
    return file;
  },
  ADMIN,
);

route(
  'sys:backupStatus',
  () => {
    const { newestAt, problem } = backupState();
    return { newestAt, problem: problem ? failureText(problem) : null };
  },
  MANAGER,
);

route('sys:damage', () => {
  const damage = findDamage();
  return damage ? failureText(damage) : null;
});

route(
  'sys:exportDb',
  async (_, context) => {
    const business = pinBusiness();
    const defaultPath = join(downloadsDir(), `pelluvo-${Date.now()}.db`);
    const file = await saveFile({ defaultPath, window: context.window });
    if (!file) return null;
    business.assertOpen('Another business was opened. Export again.');
    await exportDatabase(file);
    auditCopy(business, context, 'system.export_db', file);
    return file;
  },
  ADMIN,
);
