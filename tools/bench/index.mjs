// npm run bench: how long the till's work takes, against the least that anything could need for it.
import { fork } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { giveUp, run, setUp } from '../setup.mjs';

/** Each is a file of this folder and runs in a process of its own, so none is warmed up by another. */
const ROWS = ['sale', 'search', 'totals', 'start', 'tap', 'memory'];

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
  giveUp('The build failed; its reason stands above.');
}

const table = [];
let failed = false;
for (const row of chosen.length > 0 ? chosen : ROWS) {
  console.error(`Measuring: ${row} …`);
  const results = await measure(row);
  failed ||= results.length === 0;
  table.push(...results);
}

const figure = (value, unit) =>
  `${value.toLocaleString('en', { maximumSignificantDigits: 3 })} ${unit}`;
console.table(
  table.map(({ row, what, till, least, unit, against, reach }) => ({
    row,
    what,
    till: figure(till, unit),
    least: figure(least, unit),
    against,
    ratio: (till / least).toFixed(2),
    reach,
  })),
);
// A slow till is no failure; a row that could not be measured is.
process.exit(failed ? 1 : 0);
