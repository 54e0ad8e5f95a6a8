// A long ticket's totals requested from the window, against an empty request.

import { routes } from '../../src/main/dispatcher';
import { toTotalsInput } from '../../src/renderer/src/lib/totals-input';
import { openShop } from '../../test/shop';
import { startTill } from '../../test/till';
import { lineOf } from './goods';
import { median, report } from './harness';

const ROUNDS = 100;
/** The page's clock has a resolution of 0.1 ms, so requests are timed in batches. */
const BATCH_SIZE = 10;

const till = await startTill({ window: true });
const { cashier } = await openShop(till);
routes.set('bench:nothing', { handler: () => null, minRole: 'cashier' });

const lines = Array.from({ length: 50 }, (_, i) => lineOf({ id: `p${i}`, name: `Product ${i}` }));
const { page } = till;
// The page clears any session token while it boots, so wait for its first screen.
await page.getByRole('button').first().waitFor();
// tsx wraps functions in a `__name` helper, which the page doesn't define.
await page.evaluate('globalThis.__name = (named) => named');

// Timed inside the page, to exclude the round trip from this process.
const [withTotals, baseline] = await page.evaluate(
  async ({ token, payload, rounds, batchSize }) => {
    window.api.setToken(token);
    const times: [number[], number[]] = [[], []];
    const ask = async (into: number[], route: string, sent: unknown) => {
      const start = performance.now();
      for (let i = 0; i < batchSize; i++) {
        const reply = await window.api.invoke(route, sent);
        if (!reply.ok) throw new Error(reply.error);
      }
      into.push((performance.now() - start) / batchSize);
    };
    for (let i = 0; i < rounds; i++) {
      await ask(times[0], 'orders:totals', payload);
      await ask(times[1], 'bench:nothing', null);
    }
    return times;
  },
  { token: cashier, payload: toTotalsInput({ lines }), rounds: ROUNDS, batchSize: BATCH_SIZE },
);
report({
  what: "totals of a 50-line cart, through the window's channel",
  till: median(withTotals.slice(ROUNDS / 5)),
  baseline: median(baseline.slice(ROUNDS / 5)),
  unit: 'ms',
  against: 'an empty request',
  target: 1.2,
});
await till.stop();
