// Requests for file dialogs, links, backups, updates and quitting.
import { quiet } from '../client';
import { android } from './android';
import { method, quietMethod } from './methods';

export const sys = {
  /** On Android the system's back button closes the app. */
  canQuit: () => !android.isAndroid(),
  quit: method('sys:quit'),
  relaunch: method('sys:relaunch'),
  pickFile: method('sys:pickFile', 'filters'),
  pickImage: method('sys:pickImage'),
  pickImageFolder: method('sys:pickImageFolder'),
  saveMedia: method('media:save', 'prefix', 'data', 'originalName'),
  saveText: method('sys:saveText', 'defaultName', 'content'),
  openExternal: method('sys:openExternal', 'url'),
  /** Never rejects: the file is saved even if it lies outside Downloads, where this is refused. */
  showItem: (path: string) => quiet('sys:showItem', { path }).catch(() => {}),
  mediaDir: method('sys:mediaDir'),
  backup: method('sys:backup'),
  backupStatus: method('sys:backupStatus'),
  damage: quietMethod('sys:damage'),
  exportDb: method('sys:exportDb'),
  updateStatus: quietMethod('sys:updateStatus'),
  updateCheck: method('sys:updateCheck'),
  updateDownload: method('sys:updateDownload'),
  updateInstall: method('sys:updateInstall'),
  version: method('sys:version'),
  appRelease: method('sys:appRelease'),
  customers: method('customers:list'),
};
