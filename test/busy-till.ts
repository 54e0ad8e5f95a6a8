// A till that sells and backs up without a pause. It is started to be killed; it tells its parent of each sale that was answered.
import { openShop, PINS, signIn } from './shop';
import { startTill } from './till';

// Left alone it would sell until the disk is full.
process.on('disconnect', () => process.exit());

const till = await startTill({ userData: process.argv[2] });
if (!(await till.ask('auth:count'))) await openShop(till);
const admin = await signIn(till, PINS.admin);

async function sell(): Promise<never> {
  for (;;) {
    const lines = [{ name: 'Tea', qty: 2, unitPrice: 5 }];
    const cart = { businessType: 'retail', mode: 'retail', lines } as const;
    const { id, total } = await till.ask('orders:save', cart, admin);
    await till.ask('orders:tender', { orderId: id, method: 'cash', amount: total }, admin);
    process.send?.(id);
    // Lets the backup have its turn.
    await new Promise(setImmediate);
  }
}

async function backUp(): Promise<never> {
  for (;;) await till.ask('sys:backup', null, admin);
}

await Promise.all([sell(), backUp()]);
