// npm test: sets the machine up, then checks types, style, behaviour, the build, and the real window.
import { spawnSync } from 'node:child_process';
import { setUp, setUpTests } from './setup.mjs';

const STEPS = [
  ['Types', 'tsc', ['--noEmit']],
  ['Lint and format', 'biome', ['check', '--error-on-warnings', '.']],
  ['Tests', 'vitest', ['run', '--project', 'unit']],
  ['Build', 'npm', ['run', '--silent', 'build']],
  ['The real window', 'vitest', ['run', '--project', 'window', '--no-file-parallelism']],
];

await setUp();
setUpTests();
for (const [name, command, args] of STEPS) {
  console.log(`\n— ${name}`);
  const [program, ...rest] = command === 'npm' ? ['npm', ...args] : ['npx', command, ...args];
  const { status } = spawnSync(program, rest, {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (status !== 0) {
    console.error(`\n${name}: failed.`);
    process.exit(1);
  }
}
console.log('\nAll checks passed.');
