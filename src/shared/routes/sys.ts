// System routes: file dialogs, links, backups, updates, quitting and relaunching.
import type { Call } from './call';

export interface FileFilter {
  name: string;
  /** Without the dot. */
  extensions: string[];
}

export interface PlannedGateway {
  id: string;
  bank: string;
  platform: string;
  status: 'planned';
}

export interface UpdateState {
  /** false in a build that can't update itself. */
  configured: boolean;
  status:
    | 'unavailable'
    | 'idle'
    | 'checking'
    | 'current'
    | 'available'
    | 'downloading'
    | 'ready'
    | 'error';
  currentVersion: string;
  message: string;
  nextVersion?: string;
  percent?: number;
}

export interface BackupStatus {
  /** null: there is no backup yet. */
  newestAt: number | null;
  /** Why the last backup failed, or what it had to leave out. */
  problem: string | null;
}

export interface SystemRoutes {
  'sys:pickFile': Call<{ filters?: FileFilter[] } | null, string | null>;
  'sys:pickImage': Call<null, string[]>;
  'sys:pickImageFolder': Call<null, string[]>;
  'sys:saveText': Call<{ defaultName: string; content: string }, string | null>;
  'sys:openExternal': Call<{ url: string }, boolean>;
  'sys:showItem': Call<{ path: string } | null, void>;
  'sys:mediaDir': Call<null, string>;
  'sys:version': Call<null, { app: string; shell: string; runtime: string }>;
  'sys:quit': Call<null, void>;
  'sys:relaunch': Call<null, void>;
  'sys:updateStatus': Call<null, UpdateState>;
  'sys:updateCheck': Call<null, UpdateState>;
  'sys:updateDownload': Call<null, UpdateState>;
  'sys:updateInstall': Call<null, UpdateState>;
  'sys:backup': Call<null, string>;
  'sys:backupStatus': Call<null, BackupStatus>;
  /** What to do about a damaged database; null while none is known. */
  'sys:damage': Call<null, string | null>;
  'sys:exportDb': Call<null, string | null>;
  'payments:plannedGateways': Call<null, PlannedGateway[]>;
}
