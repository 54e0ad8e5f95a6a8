// Finds the Chromium-family browser that shows the till's window.
import { accessSync, constants, readdirSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';

/** The page uses features of this version. Edge comes with 92 on a fresh Windows 10. */
export const MIN_BROWSER_VERSION = 120;

const WINDOWS_BROWSERS = [
  'Microsoft\\Edge\\Application\\msedge.exe',
  'Google\\Chrome\\Application\\chrome.exe',
  'Chromium\\Application\\chrome.exe',
];
const MAC_BROWSERS = ['Google Chrome', 'Microsoft Edge', 'Chromium'];
const LINUX_BROWSERS = [
  'google-chrome-stable',
  'google-chrome',
  'chromium',
  'chromium-browser',
  'microsoft-edge-stable',
  'microsoft-edge',
];

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

function candidatePaths(): string[] {
  const { env, platform } = process;
  if (platform === 'win32') {
    return [env['ProgramFiles(x86)'], env.ProgramFiles, env.LOCALAPPDATA].flatMap((folder) =>
      folder ? WINDOWS_BROWSERS.map((name) => join(folder, name)) : [],
    );
  }
  if (platform === 'darwin') {
    return MAC_BROWSERS.map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`);
  }
  return (env.PATH ?? '')
    .split(delimiter)
    .concat('/usr/bin', '/snap/bin')
    .flatMap((folder) => LINUX_BROWSERS.map((name) => join(folder, name)));
}

/**
 * Windows browsers keep their files in a folder named after the version, such as "120.0.2210.61",
 * beside the program. Without one, the browser counts as new; `startBrowser` checks it again.
 */
function isNewEnough(program: string): boolean {
  if (process.platform !== 'win32') return true;
  const versions = readdirSync(dirname(program)).flatMap(
    (name) => /^(\d+)\.\d+\.\d+\.\d+$/.exec(name)?.[1] ?? [],
  );
  return versions.length === 0 || Math.max(...versions.map(Number)) >= MIN_BROWSER_VERSION;
}

/** Prefers a browser that is new enough for the till's page. */
export function findBrowser(): string {
  const configured = process.env.PELLUVO_BROWSER;
  if (configured && !isExecutable(configured)) {
    throw new Error(`PELLUVO_BROWSER names "${configured}", which is no program on this computer.`);
  }
  const installed = candidatePaths().filter(isExecutable);
  const found = configured ?? installed.find(isNewEnough) ?? installed[0];
  if (found) return found;
  throw new Error(
    'The till shows its window in a browser and found none: install Microsoft Edge, Google Chrome or Chromium.',
  );
}
