// npm test: runs the set-up, then the static checks, unit tests, build and window tests.
import { giveUp, run, setUp, setUpTests } from './setup.mjs';

const SCRIPTS = {
  check: 'Types, lint and layers',
  unit: 'Tests',
  build: 'Build',
  window: 'The real window',
};

await setUp();
setUpTests();
for (const [script, title] of Object.entries(SCRIPTS)) {
  console.log(`\n— ${title}`);
  if (!run('npm', ['run', '--silent', script])) giveUp(`\n${title}: failed.`);
}
console.log('\nAll checks passed.');
