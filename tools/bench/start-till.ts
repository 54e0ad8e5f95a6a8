// One start of the till as the program starts it, up to the moment at which somebody can sign in.
import { onBeforeQuit, quit } from '../../src/main/platform/app';
import { currentWindow, start } from '../../src/main/start';
import { shownAt } from './shown';

const [, , userData] = process.argv;
await start({ userData, headless: true, keyFile: true });
const window = currentWindow();
if (!window) throw new Error('The till started without its window.');
const at = await shownAt(window.session, 'Sam Silva');
// Without the last backup: copying a year of sales is no part of the start.
onBeforeQuit(() => window.close());
await quit();
process.send?.(at);
