// The browser profile of the main window.
import {
  accessSync,
  constants,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  writeFileSync,
} from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { isRecord, parseJson } from '@shared/values';
import { tempDir, userDataDir } from './app';

const PREFERENCES = {
  // A shared till must not offer to remember a colleague's password or what was typed into a field.
  autofill: { credit_card_enabled: false, profile_enabled: false },
  browser: { enable_spellchecking: false },
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
};

function prepareProfile(profile: string): void {
  const folder = join(profile, 'Default');
  mkdirSync(folder, { recursive: true });
  // The browser exits without a message if it can't write its lock file here.
  accessSync(profile, constants.W_OK);
  const file = join(folder, 'Preferences');
  // A full disk may have left the file empty.
  const saved = existsSync(file) ? parseJson(readFileSync(file, 'utf8')) : null;
  if (!isRecord(saved)) {
    writeFileSync(file, JSON.stringify(PREFERENCES));
  } else if ('partition' in saved) {
    // `partition` holds saved zoom levels, which nobody could undo with the zoom keys blocked.
    writeFileSync(file, JSON.stringify({ ...saved, partition: undefined }));
  }
}

const defaultProfile = (): string => join(userDataDir(), 'browser', 'window');

/** Falls back to a temporary profile, so the window can still report a full or read-only disk. */
export function openProfile(): string {
  try {
    prepareProfile(defaultProfile());
    return defaultProfile();
  } catch {
    const fallback = mkdtempSync(join(tempDir(), 'pelluvo-window-'));
    prepareProfile(fallback);
    return fallback;
  }
}

/** Deletes the profile if it was a temporary one. */
export function releaseProfile(profile: string): void {
  if (profile === defaultProfile()) return;
  // Leftovers in the temporary folder are harmless.
  rm(profile, { recursive: true, maxRetries: 3 }).catch(() => {});
}
