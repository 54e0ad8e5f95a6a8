// Builds the installer from the build in `out`, and signs the update feed.
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { messageOf } from '@shared/values';
import { LAUNCHER_FILE } from '../../src/main/platform/app';
import { FEED_FILE, fileSha512, signFeed } from '../../src/main/platform/update-feed';
import { renderIcon } from './icon';
import { type PackageOptions, readOptions } from './options';
import { NODE_PATH, stageApp } from './stage';

function compile(script: string, defines: Record<string, string>): void {
  const flags = Object.entries(defines).map(([name, value]) => `-D${name}=${value}`);
  // Arguments go to makensis without a shell, so spaces in paths need no quoting. `-WX` turns
  // warnings into errors, and a failed run throws, which ends the packaging.
  execFileSync('makensis', ['-V2', '-WX', ...flags, join(import.meta.dirname, script)], {
    stdio: 'inherit',
    // Without a UTF-8 locale it stops at the first accent in a path.
    env: { ...process.env, LC_ALL: 'C.UTF-8' },
  });
}

/**
 * The order matters: the app folder is staged first, the launcher is compiled into it, and only
 * then does the installer script get that folder as APP_DIR. The icon is written before either
 * compile because both receive its path.
 */
async function buildInstaller(installer: string, options: PackageOptions): Promise<void> {
  const work = mkdtempSync(join(tmpdir(), 'pelluvo-package-'));
  try {
    const app = join(work, 'app');
    const ICON = join(work, 'icon.ico');
    stageApp(app, options);
    writeFileSync(ICON, await renderIcon());
    const common = { ICON, VERSION: options.version, NODE: NODE_PATH.replaceAll('/', '\\') };
    compile('launcher.nsi', { ...common, OUT_FILE: join(app, LAUNCHER_FILE) });
    compile('installer.nsi', {
      ...common,
      LAUNCHER: LAUNCHER_FILE,
      APP_DIR: app,
      OUT_FILE: installer,
    });
  } finally {
    // Runs after a failed compile too, so no staged copy is left in the temporary folder.
    rmSync(work, { recursive: true, force: true });
  }
}

async function buildRelease(options: PackageOptions): Promise<void> {
  const { version, outDir, privateKey, settings } = options;
  const file = `Pelluvo-Setup-${version}.exe`;
  const installer = join(outDir, file);
  const feed = join(outDir, FEED_FILE);
  console.log(`Packaging Pelluvo ${version} for Windows …`);
  mkdirSync(outDir, { recursive: true });
  // An earlier feed may describe the installer that is about to be overwritten.
  rmSync(feed, { force: true });
  // Has to finish before the size and the hash are taken, because the feed must describe the final
  // bytes of the installer.
  await buildInstaller(installer, options);
  const { size } = statSync(installer);
  console.log(`Wrote ${installer} (${Math.round(size / 1e6)} MB).`);

  if (privateKey) {
    // `file` is the bare name, without the output folder.
    const release = { version, file, size, sha512: await fileSha512(installer) };
    writeFileSync(feed, signFeed(release, privateKey));
    console.log(`Wrote ${feed}. Upload the installer, then this file, to ${settings.feedUrl}`);
  } else {
    // A public key can come from --public-key without a signing key, so the second half of the
    // warning appears only when there is neither.
    const consequence = settings.publicKey ? '' : ", and this till won't update itself";
    console.warn(`No signing key was given (--key), so no update feed was written${consequence}.`);
  }
  if (!settings.vendorUrl) {
    console.warn('No vendor server was given (--server), so no owner can sign in on this till.');
  }
}

try {
  // Options are read inside the `try`, so a mistyped one prints a single message instead of a
  // stack trace, and the exit code is 1.
  await buildRelease(readOptions(process.argv.slice(2)));
} catch (error) {
  console.error(messageOf(error));
  process.exitCode = 1;
}
