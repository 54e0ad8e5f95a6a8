// A child process that sells and backs up non-stop until it is killed. It sends the id of each
// confirmed sale to its parent.
import { openShop, PINS, signIn } from './shop';
import { startTill } from './till';

// An orphaned process would sell until the disk is full.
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
    // Yields to the backup loop.
    await new Promise(setImmediate);
  }
}

async function backUp(): Promise<never> {
  for (;;) await till.ask('sys:backup', null, admin);
}

await Promise.all([sell(), backUp()]);
