// The entry point: parses the command line, starts the till and exits when it quits.
import { parseArgs } from 'node:util';
import { onQuitDone, quit, reportFatalError } from './platform/app';
import { failureText } from './services/core/failure';
import { start } from './start';

const { values } = parseArgs({
  strict: false,
  options: {
    'user-data-dir': { type: 'string' },
    headless: { type: 'boolean' },
    'key-file': { type: 'boolean' },
  },
});

onQuitDone(() => process.exit());
// Node would exit at once, closing the window in the middle of a sale.
process.on('unhandledRejection', (error) => console.error('Unhandled rejection:', error));
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
  process.on(signal, () => void quit());
}

try {
  const started = await start({
    userData: values['user-data-dir'] as string | undefined,
    headless: values.headless === true,
    keyFile: values['key-file'] === true,
  });
  if (!started) process.exit();
} catch (error) {
  reportFatalError(failureText(error));
  process.exit(1);
}
