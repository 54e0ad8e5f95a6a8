// Part of `npm run check`: applies the structure rules to the project's files.
import { readdirSync, readFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { findViolations } from './rules';

const root = join(import.meta.dirname, '../..');

const sources = new Map<string, string>();
for (const folder of ['src', 'test', 'tools']) {
  for (const entry of readdirSync(join(root, folder), { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    const path = join(entry.parentPath, entry.name);
    // Files that aren't scripts are kept with empty text: findViolations compares the spelling of
    // their paths too, but never searches them for imports.
    const text = /\.tsx?$/.test(path) ? readFileSync(path, 'utf8') : '';
    sources.set(relative(root, path).replaceAll('\\', '/'), text);
  }
}

const violations = findViolations(sources);
for (const violation of violations) console.error(violation);
// Setting the code, rather than calling process.exit, lets the messages above finish printing
// first.
process.exitCode = violations.length > 0 ? 1 : 0;
