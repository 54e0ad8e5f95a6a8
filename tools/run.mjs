// Runs Node after the set-up, and so the version that the database library needs:
// node tools/run.mjs <arguments for Node>
import { setUp, spawnAndExit } from './setup.mjs';

await setUp();
await spawnAndExit(process.execPath, process.argv.slice(2));
