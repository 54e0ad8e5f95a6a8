// The notification sound: chosen from the vendor's library and kept in the media folder.
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { LibrarySound, NotificationSound } from '@shared/routes/sounds';
import { recordOf, recordsOf, textOf } from '@shared/values';
import { mediaDir } from '../../database/store';
import { removeImage as removeFile } from '../catalogue/picture-files';
import { audit } from '../core/audit';
import { pinBusiness } from '../core/pin-business';
import { getSetting, writeStored } from '../core/settings';
import { writeFileAtomic } from '../vendor/files';
import { requireSuccess, sendAsTill } from '../vendor/requests';

const TIMEOUT_MS = 30_000;
const PREVIEW_PREFIX = 'sound-preview-';
const DEFAULT_NAME = 'Notification sound';

/** The id becomes part of a file name. */
const isSoundId = (id: unknown): id is string => typeof id === 'string' && /^[\w-]{1,64}$/.test(id);

async function requestLibrary(path: string, body?: object): Promise<unknown> {
  const { value } = await requireSuccess(sendAsTill(path, body, TIMEOUT_MS), {
    notLinked: 'Connect this till to your Pelluvo account to choose a notification sound.',
  });
  return value;
}

export async function listSounds(): Promise<LibrarySound[]> {
  const library = await requestLibrary('/v1/shop/sounds');
  return recordsOf(library).map(({ id, name, size }) => ({
    id: textOf(id),
    name: textOf(name) || DEFAULT_NAME,
    size: Number(size) || 0,
  }));
}

async function downloadSound(id: string, prefix: string): Promise<NotificationSound> {
  const business = pinBusiness();
  const response = await requestLibrary('/v1/shop/sounds/get', { id });
  business.assertOpen();
  const { data, name } = recordOf(response);
  const bytes = Buffer.from(textOf(data), 'base64');
  if (bytes.length === 0) throw new Error('That sound could not be downloaded. Try again.');
  const file = join(mediaDir(), `${prefix}${id}.mp3`);
  writeFileAtomic(file, bytes);
  return { id, name: textOf(name) || DEFAULT_NAME, file };
}

/** Downloads a copy to listen to. Only the latest preview is kept. */
export async function previewSound(id: unknown): Promise<NotificationSound> {
  if (!isSoundId(id)) throw new Error('That sound is no longer available.');
  const preview = await downloadSound(id, PREVIEW_PREFIX);
  // A chosen sound whose id starts with "preview-" has the same prefix.
  const kept = [preview.file, getSetting('notificationSound')?.file];
  for (const name of readdirSync(mediaDir())) {
    const file = join(mediaDir(), name);
    if (name.startsWith(PREVIEW_PREFIX) && !kept.includes(file)) removeFile(file);
  }
  return preview;
}

/** Without an id, selects the built-in chime. A failed download keeps the current sound. */
export async function selectSound(id: unknown, userId: string): Promise<NotificationSound | null> {
  let sound: NotificationSound | null = null;
  if (id) {
    if (!isSoundId(id)) throw new Error('That sound is no longer available. Choose another one.');
    sound = await downloadSound(id, 'sound-');
  }
  const previousFile = textOf(getSetting('notificationSound')?.file);
  writeStored('notificationSound', sound);
  if (previousFile !== sound?.file) removeFile(previousFile);
  audit(userId, 'settings.notification_sound', 'settings', null, { sound: sound?.id ?? null });
  return sound;
}
