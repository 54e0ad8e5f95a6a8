// The card's steps for the main process's own updater on Windows.
import type { UpdateState } from '@shared/routes/sys';
import { hasCartLines, STATUS_POLL_MS, setAutoRestart } from '../../../features/updates/updater';
import { api } from '../../../lib/api';
import { confirm, toast } from '../../../state';

export async function confirmAndInstall(): Promise<void> {
  if (hasCartLines()) return void toast.warn('Finish or park the current bill before updating.');
  const isConfirmed = await confirm({
    title: 'Restart to update Pelluvo?',
    message: 'A backup will be created first. Your accounts, PINs and settings will stay saved.',
    confirmLabel: 'Restart and update',
  });
  if (!isConfirmed) return;
  if (hasCartLines()) return void toast.warn('Finish or park the current bill first.');
  await api.sys.updateInstall();
}

/** The check returns at once if the till is already checking by itself, so this waits for that. */
async function checkFeed(): Promise<UpdateState> {
  let state = await api.sys.updateCheck();
  while (state.status === 'checking') {
    await new Promise((resolve) => setTimeout(resolve, STATUS_POLL_MS));
    state = await api.sys.updateStatus();
  }
  return state;
}

/** Resolves when the download has ended. The banner then restarts the till. */
export async function updateInApp(state: UpdateState): Promise<void> {
  if (state.status === 'ready') return confirmAndInstall();
  const { status } = state.status === 'available' ? state : await checkFeed();
  setAutoRestart(status === 'available' || status === 'downloading');
  if (status === 'available') await api.sys.updateDownload();
  // The vendor server can announce a release before its installer is on the feed.
  if (status === 'current')
    toast.info('This update is not ready to download yet. Try again later.');
}
