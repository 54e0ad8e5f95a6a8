// The totals of a long ticket, asked for by the window, against a request that carries nothing.

import { routes } from '../../src/main/dispatcher';
import { figuresOf } from '../../src/renderer/src/lib/figures';
import { openShop } from '../../test/shop';
import { startTill } from '../../test/till';
import { lineOf } from './goods';
import { median, report } from './harness';

const ROUNDS = 100;
/** The page's clock goes in steps of 0.1 ms, so it times several requests in a row. */
const IN_A_ROW = 10;

const till = await startTill({ window: true });
const { cashier } = await openShop(till);
routes.set('bench:nothing', { handler: () => null, minRole: 'cashier' });

const lines = Array.from({ length: 50 }, (_, i) => lineOf({ id: `p${i}`, name: `Product ${i}` }));
const { page } = till;
// Until its first screen stands there, the page still lets go of every session.
await page.getByRole('button').first().waitFor();
// The compiler gives functions a helper that the page doesn't have.
await page.evaluate('globalThis.__name = (named) => named');

// The page times itself: the way from this process into it is no part of a request.
const [own, least] = await page.evaluate(
  async ({ token, payload, rounds, inARow }) => {
    window.api.setToken(token);
    const times: [number[], number[]] = [[], []];
    const ask = async (into: number[], route: string, sent: unknown) => {
      const start = performance.now();
      for (let i = 0; i < inARow; i++) {
        const reply = await window.api.invoke(route, sent);
        if (!reply.ok) throw new Error(reply.error);
      }
      into.push((performance.now() - start) / inARow);
    };
    for (let i = 0; i < rounds; i++) {
      await ask(times[0], 'orders:totals', payload);
      await ask(times[1], 'bench:nothing', null);
    }
    return times;
  },
  { token: cashier, payload: figuresOf({ lines }), rounds: ROUNDS, inARow: IN_A_ROW },
);
report({
  what: "totals of a 50-line cart, through the window's channel",
  till: median(own.slice(ROUNDS / 5)),
  least: median(least.slice(ROUNDS / 5)),
  unit: 'ms',
  against: 'an empty request',
  reach: 1.2,
});
await till.stop();
