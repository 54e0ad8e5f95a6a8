// Renaming a file that a virus scanner has open, which only Windows refuses.
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { renameFile, renameFileSync } from './rename';

const scanner = vi.hoisted(() => {
  const state = { refusals: 0 };
  /** Wraps a rename so that it fails as often as `refusals` says. */
  const scan =
    <Args extends unknown[], Result>(rename: (...args: Args) => Result) =>
    (...args: Args): Result => {
      if (state.refusals-- > 0) throw Object.assign(new Error('held'), { code: 'EBUSY' });
      return rename(...args);
    };
  return { state, scan };
});
vi.mock('node:fs', async (original) => {
  const fs = await original<typeof import('node:fs')>();
  return { ...fs, renameSync: scanner.scan(fs.renameSync) };
});
vi.mock('node:fs/promises', async (original) => {
  const fs = await original<typeof import('node:fs/promises')>();
  return { ...fs, rename: scanner.scan(fs.rename) };
});

it.each([renameFile, renameFileSync])('waits until the file is free: %o', async (rename) => {
  const folder = mkdtempSync(join(tmpdir(), 'rename-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const [draft, file] = [join(folder, 'draft'), join(folder, 'file')];
  writeFileSync(draft, 'new');
  scanner.state.refusals = 3;
  await rename(draft, file);
  expect(readFileSync(file, 'utf8')).toBe('new');
  await expect(async () => rename(draft, file)).rejects.toThrow('ENOENT');
});
