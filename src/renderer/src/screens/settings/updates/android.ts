// Updates under the Android host, whose bridge downloads the package and opens the system installer.
import { isRecord, messageOf } from '@shared/values';
import { useState } from 'react';

interface AndroidBridge {
  callAsync(method: 'app.downloadUpdate', args: { url: string }): Promise<string>;
  /**
   * The answer 'permission' means that the user must first allow installs; `install` below words
   * its note by it.
   */
  callSync(method: 'app.installUpdate', args: { p: string }): unknown;
  /** Returns the unsubscribe function. */
  onNative(event: 'update.progress', listener: (event?: { percent?: number }) => void): () => void;
}

/**
 * Undefined wherever the host hasn't put the bridge on the global object.
 */
const getBridge = () => (globalThis as { __orvaneNativeApi?: AndroidBridge }).__orvaneNativeApi;

function requireBridge(): AndroidBridge {
  const bridge = getBridge();
  if (bridge) return bridge;
  // Carries the same code as a host without the update methods, so `isMissingUpdater` treats both
  // cases alike.
  throw Object.assign(new Error('This phone cannot update inside the app.'), { code: 'ENOSYS' });
}

export const canUpdateInsideAndroid = (): boolean =>
  window.api.platform === 'android' && getBridge() !== undefined;

/** Older hosts have the bridge but not its update methods. */
const isMissingUpdater = (error: unknown): boolean => isRecord(error) && error.code === 'ENOSYS';

/** Resolves with the package's path. */
async function downloadAndroidUpdate(
  url: string,
  onProgress: (percent: number) => void,
): Promise<string> {
  const bridge = requireBridge();
  // Subscribed before the download is requested, so that its first events aren't missed.
  const unsubscribe = bridge.onNative('update.progress', (event) => {
    // A missing event or figure becomes NaN and is dropped by the next line, as is a negative one.
    // Zero is passed on.
    const percent = event?.percent ?? Number.NaN;
    if (Number.isFinite(percent) && percent >= 0) onProgress(percent);
  });
  try {
    // The `await` matters: without it the `finally` block would unsubscribe as soon as the
    // download had begun, and no progress would be seen.
    return await bridge.callAsync('app.downloadUpdate', { url });
  } finally {
    unsubscribe();
  }
}

const installAndroidUpdate = (path: string): unknown =>
  requireBridge().callSync('app.installUpdate', { p: path });

export function useAndroidUpdate() {
  const [percent, setPercent] = useState<number | null>(null);
  // Kept after the download, so that installing can be tried again without fetching the package a
  // second time.
  const [packagePath, setPackagePath] = useState<string | null>(null);
  const [note, setNote] = useState<{ text: string; isFailure?: boolean } | null>(null);
  const showFailure = (error: unknown) => setNote({ text: messageOf(error), isFailure: true });

  // Handles its own errors by showing a note, so callers needn't catch anything. Success means
  // only that a system screen was opened, not that the update is installed.
  function install(path: string): void {
    try {
      const text =
        installAndroidUpdate(path) === 'permission'
          ? 'Allow Pelluvo to install updates on the screen that opened, then come back and tap Install update.'
          : 'Android is asking to install the update. Tap Install, then Open. Your data stays saved.';
      setNote({ text });
    } catch (error) {
      showFailure(error);
    }
  }

  /** Downloads and installs the package. Resolves to false if this host has no updater. */
  async function update(url: string): Promise<boolean> {
    setNote(null);
    // Shows the bar at once, before the first progress event.
    setPercent(0);
    try {
      const path = packagePath ?? (await downloadAndroidUpdate(url, setPercent));
      // Stored before installing, so the "Install update" button is there if the user has to grant
      // permission first or the install fails.
      setPackagePath(path);
      install(path);
    } catch (error) {
      // No note is set here, because the caller goes on to the link. The `finally` block still
      // runs.
      if (isMissingUpdater(error)) return false;
      showFailure(error);
    } finally {
      // Back to null on success and failure alike, or the page would go on showing a download.
      setPercent(null);
    }
    return true;
  }

  return { percent, packagePath, note, install, update };
}
