// npm run package: runs the set-up and the build, then builds the Windows installer and its feed.
import { build, setUp, setUpPackaging, spawnAndExit } from '../setup.mjs';

await setUp();
setUpPackaging();
build();
const args = ['--import', 'tsx', 'tools/package/main.ts', ...process.argv.slice(2)];
await spawnAndExit(process.execPath, args);
