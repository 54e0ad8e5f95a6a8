// Reads the update feed, downloads and verifies an installer, and hands over to it.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createWriteStream } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { isNewer } from '@shared/versions';
import { appVersion, type BuildSettings, quit, userDataDir } from './app';
import {
  FEED_FILE,
  fileSha512,
  isPlainHttpsUrl,
  isStableVersion,
  type Release,
  VerificationError,
  verifyFeed,
} from './update-feed';

const FEED_TIMEOUT_MS = 20_000;
const MAX_FEED_BYTES = 64 * 1024;
/** A download may take as long as it needs, provided that data keeps arriving. */
const STALL_TIMEOUT_MS = 60_000;

export interface Updater {
  /** Returns the feed's release if it is newer than the running version, otherwise null. */
  check(): Promise<Release | null>;
  download(release: Release, onProgress: (percent: number) => void): Promise<void>;
  /** Starts the downloaded installer and quits. The installer starts the new version. */
  install(release: Release): Promise<void>;
}

const downloadDir = (): string => join(userDataDir(), 'updates');
const installerPath = ({ file }: Release): string => join(downloadDir(), file);

/** A file that a virus scanner still holds only wastes space; the next check deletes it. */
const removeDownloads = (): Promise<void> =>
  rm(downloadDir(), { recursive: true, force: true }).catch(console.error);

/** Yields the response body. It isn't verified yet, so it must not fill the memory or the disk. */
async function* fetchChunks(url: URL, maxBytes: number, signal: AbortSignal) {
  const response = await fetch(url, { signal, headers: { 'Cache-Control': 'no-cache' } });
  if (!response.ok) {
    await response.body?.cancel();
    throw new Error(`${url} responded with HTTP ${response.status}.`);
  }
  let received = 0;
  for await (const chunk of response.body ?? []) {
    received += chunk.length;
    if (received > maxBytes) throw new VerificationError(`${url} is too large.`);
    yield chunk;
  }
}

async function assertIntact(release: Release): Promise<void> {
  if ((await fileSha512(installerPath(release))) !== release.sha512) {
    throw new VerificationError(`${release.file} does not match the signed release.`);
  }
}

async function saveInstaller(
  url: URL,
  release: Release,
  onProgress: (percent: number) => void,
): Promise<void> {
  const abort = new AbortController();
  const stall = setTimeout(() => abort.abort(new Error('The download stalled.')), STALL_TIMEOUT_MS);
  async function* readChunks() {
    let received = 0;
    for await (const chunk of fetchChunks(url, release.size, abort.signal)) {
      stall.refresh();
      received += chunk.length;
      onProgress((received / release.size) * 100);
      yield chunk;
    }
  }
  try {
    await mkdir(downloadDir(), { recursive: true });
    await pipeline(readChunks, createWriteStream(installerPath(release), { mode: 0o700 }));
  } finally {
    clearTimeout(stall);
  }
}

/** Returns null unless this is a packaged Windows build with a usable feed. */
export function createUpdater(build: BuildSettings | null, platform: string): Updater | null {
  const { feedUrl, publicKey } = build ?? {};
  if (platform !== 'win32' || !feedUrl || !publicKey || !isPlainHttpsUrl(feedUrl)) return null;
  const urlOf = (file: string) => new URL(file, feedUrl.replace(/\/*$/, '/'));

  return {
    async check() {
      // Deletes the installer of the last update, and whatever a killed till left behind.
      await removeDownloads();
      const timeout = AbortSignal.timeout(FEED_TIMEOUT_MS);
      const feed = await text(fetchChunks(urlOf(FEED_FILE), MAX_FEED_BYTES, timeout));
      const release = verifyFeed(feed, publicKey);
      const isOffered = isStableVersion(release.version) && isNewer(release.version, appVersion());
      return isOffered ? release : null;
    },

    async download(release, onProgress) {
      try {
        await saveInstaller(urlOf(release.file), release, onProgress);
        await assertIntact(release);
      } catch (error) {
        await removeDownloads();
        throw error;
      }
    },

    async install(release) {
      // The file may have been on the disk for days.
      await assertIntact(release);
      const options = { detached: true, stdio: 'ignore' } as const;
      const installer = spawn(installerPath(release), ['/S', '/RUN'], options);
      await once(installer, 'spawn');
      installer.unref();
      await quit();
    },
  };
}
