// npm run bench: times the till's work against a minimal baseline for the same work.
import { fork } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { giveUp, run, setUp } from '../setup.mjs';

/** Each row is a file in this folder and runs in its own process, so none warms up another. */
const ROWS = [
  'sale',
  'search',
  'totals',
  'start',
  'tap',
  'memory',
  'import',
  'inventory',
  'lists',
  'dealers',
  'reports',
  'sync',
  'vision',
];

const chosen = process.argv.slice(2);
const unknown = chosen.find((name) => !ROWS.includes(name));
if (unknown) giveUp(`There is no row "${unknown}". The rows are: ${ROWS.join(', ')}.`);

const measure = (row) =>
  new Promise((resolve) => {
    const results = [];
    const script = fileURLToPath(new URL(`${row}.ts`, import.meta.url));
    const child = fork(script, [], {
      execArgv: ['--import', 'tsx', '--expose-gc'],
      stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
    });
    child.on('message', (result) => results.push({ row, ...result }));
    child.on('exit', () => resolve(results));
  });

await setUp();
if (!run('npm', ['run', '--silent', 'build'])) {
  giveUp('The build failed; see the output above.');
}

const table = [];
let failed = false;
for (const row of chosen.length > 0 ? chosen : ROWS) {
  console.error(`Measuring: ${row} …`);
  const results = await measure(row);
  failed ||= results.length === 0;
  table.push(...results);
}

const format = (value, unit) =>
  `${value.toLocaleString('en', { maximumSignificantDigits: 3 })} ${unit}`;
console.table(
  table.map(({ row, what, till, baseline, unit, against, target }) => ({
    row,
    what,
    till: format(till, unit),
    baseline: format(baseline, unit),
    against,
    ratio: (till / baseline).toFixed(2),
    target,
  })),
);
// Only a row that produced no result fails the run; a slow result does not.
process.exit(failed ? 1 : 0);
