// Checks the arguments passed to system programs, using fakes on the PATH.
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { saveFile } from './dialogs';
import { openExternal, showItem } from './links';
import { defaultPrinterName } from './printers';

/**
 * The only directory on the PATH during a test, so a program counts as not installed until the
 * test creates it here.
 */
let folder: string;

/** Creates a program that records its arguments, one per line, and then runs `script`. */
const fakeProgram = (name: string, script = '') =>
  writeFile(
    join(folder, name),
    `#!/bin/sh\nprintf '%s\\n' "$@" > '${folder}/${name}.args'\n${script}\n`,
    { mode: 0o755 },
  );
/**
 * Gives one array element per argument, which shows whether an argument containing spaces arrived
 * whole.
 */
const argsOf = async (name: string) =>
  (await readFile(join(folder, `${name}.args`), 'utf8')).trimEnd().split('\n');

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'programs-'));
  vi.stubEnv('PATH', folder);
});

afterEach(async () => {
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true, force: true });
});

describe.runIf(process.platform === 'linux')('on Linux', () => {
  // Holds what a shell would expand or split, and a comma, which separates array elements for
  // dbus-send.
  const awkward = '/tmp/bill $(reboot) "a", b.csv';

  it('returns the path from the save dialog, or null when it is cancelled', async () => {
    const save = () => saveFile({ defaultPath: awkward, window: null });
    await expect(save()).rejects.toThrow('install "zenity" or "kdialog"');
    // zenity is still absent, so the search moves on to kdialog, whose exit code 1 without an
    // error message means cancelled.
    await fakeProgram('kdialog', 'exit 1');
    expect(await save()).toBeNull();
    // zenity is tried first, so the kdialog fake from the previous step is no longer reached.
    await fakeProgram('zenity', "echo '/home/anna/été.csv'");
    expect(await save()).toBe('/home/anna/été.csv');
    expect(await argsOf('zenity')).toContain(`--filename=${awkward}`);
    // The exit code is 1 again, but the word "display" in the error output makes it a failure
    // instead of a cancelled dialog.
    await fakeProgram('zenity', 'echo "cannot open display" >&2; exit 1');
    await expect(save()).rejects.toThrow('cannot open display');
  });

  it('opens a link, and rejects when no program can', async () => {
    await expect(openExternal('https://example.test')).rejects.toThrow('xdg-open');
    await fakeProgram('xdg-open');
    await openExternal('https://example.test/a b?c=$(reboot)&d="');
    // The space and the quote are percent-encoded, while $(reboot) arrives as plain text because
    // no shell interprets it.
    expect(await argsOf('xdg-open')).toEqual(['https://example.test/a%20b?c=$(reboot)&d=%22']);
    await fakeProgram('xdg-open', 'exit 3');
    await expect(openExternal('https://example.test')).rejects.toThrow('could not open');
  });

  it('selects a file in the file manager, or opens its folder as a fallback', async () => {
    await fakeProgram('xdg-open');
    await fakeProgram('dbus-send');
    await showItem(awkward);
    // The comma must arrive as %2C, or dbus-send would read the one file as two array elements.
    expect(await argsOf('dbus-send')).toContain(
      'array:string:file:///tmp/bill%20$(reboot)%20%22a%22%2C%20b.csv',
    );
    await fakeProgram('dbus-send', 'exit 1');
    await showItem(awkward);
    expect(await argsOf('xdg-open')).toEqual(['/tmp']);
  });
});

// Runs on Linux because the fake powershell.exe is a shell script; only the reported platform is
// Windows.
describe.runIf(process.platform === 'linux')('on Windows', () => {
  // Vitest calls a function returned by this hook as cleanup, and a spy is a function, so void
  // discards it.
  beforeEach(() => void vi.spyOn(process, 'platform', 'get').mockReturnValue('win32'));
  afterEach(() => void vi.restoreAllMocks());

  // The name is the part before the first comma: "Counter,winspool,Ne00:" gives "Counter".
  // Printers that match VIRTUAL_PRINTER give null, and the OneNote row shows that the match
  // doesn't depend on the rest of a translated name.
  it.each([
    ['Counter,winspool,Ne00:', 'Counter'],
    ['Microsoft Print to PDF,winspool,Ne01:', null],
    ['Microsoft XPS Document Writer,winspool,Ne02:', null],
    ['An OneNote 16 senden,winspool,nul:', null],
    ['Fax,winspool,Ne03:', null],
    ['', null],
  ])('takes the default printer "%s" as %s', async (device, name) => {
    await fakeProgram('powershell.exe', `echo "${device}"`);
    expect(await defaultPrinterName()).toBe(name);
  });
});
