// Child process of the start benchmark: starts the till and reports when sign-in is painted.
import { onBeforeQuit, quit } from '../../src/main/platform/app';
import { currentWindow, start } from '../../src/main/start';
import { shownAt } from './shown';

const [, , userData] = process.argv;
await start({ userData, headless: true, keyFile: true });
const window = currentWindow();
if (!window) throw new Error('The till started without its window.');
const at = await shownAt(window.session, 'Sam Silva');
// Skip the backup at quit: copying a year of sales would only slow the benchmark down.
onBeforeQuit(() => window.close());
await quit();
process.send?.(at);
