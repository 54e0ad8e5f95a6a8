// What the till hands to the computer's own programs, seen from stand-ins for them on the PATH.
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { saveFile } from './dialogs';
import { openExternal, showItem } from './links';

let folder: string;

/** A program that notes its arguments, one a line, and then does as told. */
const standIn = (name: string, then = '') =>
  writeFile(
    join(folder, name),
    `#!/bin/sh\nprintf '%s\\n' "$@" > '${folder}/${name}.asked'\n${then}\n`,
    { mode: 0o755 },
  );
const asked = async (name: string) =>
  (await readFile(join(folder, `${name}.asked`), 'utf8')).trimEnd().split('\n');

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'programs-'));
  vi.stubEnv('PATH', folder);
});

afterEach(async () => {
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true, force: true });
});

describe.runIf(process.platform === 'linux')('on Linux', () => {
  const awkward = '/tmp/bill $(reboot) "a", b.csv';

  it('asks where to save, and takes a cancelled dialog for no answer', async () => {
    const save = () => saveFile({ defaultPath: awkward, window: null });
    await expect(save()).rejects.toThrow('install "zenity" or "kdialog"');
    await standIn('kdialog', 'exit 1');
    expect(await save()).toBeNull();
    await standIn('zenity', "echo '/home/anna/été.csv'");
    expect(await save()).toBe('/home/anna/été.csv');
    expect(await asked('zenity')).toContain(`--filename=${awkward}`);
    await standIn('zenity', 'echo "cannot open display" >&2; exit 1');
    await expect(save()).rejects.toThrow('cannot open display');
  });

  it('opens a link, and says when nothing can', async () => {
    await expect(openExternal('https://example.test')).rejects.toThrow('xdg-open');
    await standIn('xdg-open');
    await openExternal('https://example.test/a b?c=$(reboot)&d="');
    expect(await asked('xdg-open')).toEqual(['https://example.test/a%20b?c=$(reboot)&d=%22']);
    await standIn('xdg-open', 'exit 3');
    await expect(openExternal('https://example.test')).rejects.toThrow('could not open');
  });

  it('selects a file in the file manager, or opens its folder where that is all it can', async () => {
    await standIn('xdg-open');
    await standIn('dbus-send');
    await showItem(awkward);
    expect(await asked('dbus-send')).toContain(
      'array:string:file:///tmp/bill%20$(reboot)%20%22a%22%2C%20b.csv',
    );
    await standIn('dbus-send', 'exit 1');
    await showItem(awkward);
    expect(await asked('xdg-open')).toEqual(['/tmp']);
  });
});
