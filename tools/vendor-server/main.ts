// Runs the practice vendor server on its own: tsx tools/vendor-server/main.ts --port 4517 --data vendor.db
import { parseArgs } from 'node:util';
import { startVendorServer } from '.';

const { values } = parseArgs({ options: { port: { type: 'string' }, data: { type: 'string' } } });
const server = await startVendorServer({ port: Number(values.port ?? 0), dataFile: values.data });
console.log(`Practice vendor server: ${server.url}`);
for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => server.stop());
