// A child process that sends a sale to the card terminal from its window, and is then killed.
import { button, page, startWindow, tile, unlockAsOwner } from './window';

// An orphaned process would keep the till's folder locked.
process.on('disconnect', () => process.exit());

await startWindow(process.argv[2]);
await unlockAsOwner();
await tile('Green Tea').click();
await button(/^Place Order/).click();
await page.getByRole('dialog').getByRole('button', { name: /^Card/ }).click();
