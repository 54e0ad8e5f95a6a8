// Runs a TypeScript tool after the set-up and a build: node tools/run.mjs <script> [arguments]
import { build, setUp, spawnAndExit } from './setup.mjs';

await setUp();
build();
await spawnAndExit(process.execPath, ['--import', 'tsx', ...process.argv.slice(2)]);
