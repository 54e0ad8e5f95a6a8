// The format of the update feed: one release, signed with the publisher's Ed25519 key.
import { createHash, type KeyLike, sign, verify } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { isRecord, parseJson } from '@shared/values';

export const FEED_FILE = 'latest.json';

export interface Release {
  version: string;
  /** The installer's name in the feed's folder. */
  file: string;
  size: number;
  /** In hex. */
  sha512: string;
}

/** The feed or an installer is not what the publisher signed. */
export class VerificationError extends Error {
  override readonly name = 'VerificationError';
}

/** Excludes pre-releases such as "1.2.0-beta". */
export const isStableVersion = (version: string): boolean => /^\d+\.\d+\.\d+$/.test(version);

/** An https address without credentials, a query or a fragment. */
export function isPlainHttpsUrl(address: string): boolean {
  const url = URL.parse(address);
  return url?.protocol === 'https:' && !(url.username || url.password || url.search || url.hash);
}

export async function fileSha512(file: string): Promise<string> {
  const hash = createHash('sha512');
  for await (const chunk of createReadStream(file)) hash.update(chunk as Buffer);
  return hash.digest('hex');
}

/** Installed tills verify exactly these bytes, so the layout must never change. */
const signedBytes = ({ version, file, size, sha512 }: Release): Buffer =>
  Buffer.from(JSON.stringify([version, file, size, sha512]));

/** Returns the text of the feed file. */
export function signFeed(release: Release, privateKey: KeyLike): string {
  const signature = sign(null, signedBytes(release), privateKey).toString('base64');
  return `${JSON.stringify({ release, signature }, null, 2)}\n`;
}

const isRelease = (value: unknown): value is Release =>
  isRecord(value) &&
  typeof value.version === 'string' &&
  typeof value.file === 'string' &&
  /^[\w.-]+\.exe$/.test(value.file) &&
  Number.isSafeInteger(value.size) &&
  typeof value.sha512 === 'string';

/** Returns the feed's release. Throws unless it was signed with this key's private half. */
export function verifyFeed(text: string, publicKey: KeyLike): Release {
  const feed = parseJson(text);
  if (!isRecord(feed) || !isRelease(feed.release) || typeof feed.signature !== 'string') {
    throw new VerificationError('The update feed is malformed.');
  }
  if (!verify(null, signedBytes(feed.release), publicKey, Buffer.from(feed.signature, 'base64'))) {
    throw new VerificationError("The update feed's signature is invalid.");
  }
  return feed.release;
}
