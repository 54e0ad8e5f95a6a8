// Reads and checks the command line of `npm run package`.
import { createPrivateKey, createPublicKey, type KeyObject } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join, resolve, sep } from 'node:path';
import { parseArgs } from 'node:util';
import { messageOf } from '@shared/values';
import { appDir, appVersion, type BuildSettings } from '../../src/main/platform/app';
import { isPlainHttpsUrl, isStableVersion } from '../../src/main/platform/update-feed';

export interface PackageOptions {
  version: string;
  outDir: string;
  /**
   * What is built into the app, as opposed to `privateKey`, which only signs the feed.
   */
  settings: BuildSettings;
  /** Without one, no feed is written. */
  privateKey?: KeyObject;
}

/** npm runs scripts in the project's folder, but the user typed paths relative to their own. */
const resolvePath = (path: string): string => resolve(process.env.INIT_CWD ?? '.', path);

/**
 * `parse` decides which kind of key is expected. The check of the key type sits inside the `try`,
 * so its message also gets the file's name in front.
 */
function readKey(file: string, parse: (pem: Buffer) => KeyObject): KeyObject {
  try {
    const key = parse(readFileSync(file));
    if (key.asymmetricKeyType !== 'ed25519') throw new Error('It is not an Ed25519 key.');
    return key;
  } catch (error) {
    throw new Error(`The key "${file}" can't be used. ${messageOf(error)}`);
  }
}

function readPrivateKey(file: string): KeyObject {
  // Expects an absolute path, which resolvePath provides. The separator keeps a sibling folder
  // from matching: with the project in `till`, a key in `till-keys` is accepted.
  if (file.startsWith(appDir + sep)) {
    throw new Error('Keep the signing key outside the repository, so that it is never committed.');
  }
  return readKey(file, createPrivateKey);
}

export function readOptions(args: string[]): PackageOptions {
  const text = { type: 'string' } as const;
  // parseArgs is strict by default, so it throws on an unknown option or a stray word.
  const { values } = parseArgs({
    args,
    options: { server: text, feed: text, key: text, 'public-key': text, version: text, out: text },
  });
  const { server, feed, key, 'public-key': publicKeyFile, version = appVersion(), out } = values;
  if (!isStableVersion(version)) throw new Error('The version must be three numbers, like 1.2.0.');
  for (const address of [server, feed]) {
    if (address !== undefined && !isPlainHttpsUrl(address)) {
      throw new Error('--server and --feed take an https address without a login, query or "#".');
    }
  }
  // A release that reached the shops without these could never be repaired by an update.
  if (key && !server)
    throw new Error("A signed release needs the vendor server's --server address.");

  // Trailing slashes go so that `/installers/` can be appended without doubling one. An address
  // given with --feed is used as typed; with neither option, `feedUrl` stays undefined.
  const vendorUrl = server?.replace(/\/+$/, '');
  const privateKey = key ? readPrivateKey(resolvePath(key)) : undefined;
  // A key from --public-key takes precedence. Otherwise the public half is derived from the
  // signing key, so that the till can check the feed signed with it. Without either, the result is
  // undefined.
  const publicKey = publicKeyFile
    ? readKey(resolvePath(publicKeyFile), createPublicKey)
    : privateKey && createPublicKey(privateKey);
  return {
    version,
    outDir: out ? resolvePath(out) : join(appDir, 'out', 'installers'),
    privateKey,
    settings: {
      vendorUrl,
      feedUrl: feed ?? (vendorUrl && `${vendorUrl}/installers/`),
      publicKey: publicKey?.export({ type: 'spki', format: 'pem' }).toString(),
    },
  };
}
