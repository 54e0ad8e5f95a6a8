// Which browser the till chooses on Windows, where a fresh computer comes with an old Edge.
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { findBrowser } from './find-browser';

let folder: string;

/** On Linux the backslashes are part of the file's name, so its folder is the environment's. */
function install(variable: string, program: string, versions: string[]): string {
  const parent = join(folder, variable);
  for (const name of [...versions, 'Dictionaries'])
    mkdirSync(join(parent, name), { recursive: true });
  vi.stubEnv(variable, parent);
  writeFileSync(join(parent, program), '', { mode: 0o755 });
  return join(parent, program);
}

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'browsers-'));
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

it.skipIf(process.platform === 'win32')('prefers a browser that is new enough', () => {
  const edge = (...versions: string[]) =>
    install('ProgramFiles(x86)', 'Microsoft\\Edge\\Application\\msedge.exe', versions);
  const old = edge('92.0.902.67');
  expect(findBrowser(), 'the only one').toBe(old);
  const chrome = install('ProgramFiles', 'Google\\Chrome\\Application\\chrome.exe', ['131.0.1.2']);
  expect(findBrowser()).toBe(chrome);
  expect(edge('120.0.2210.61')).toBe(findBrowser());
});
