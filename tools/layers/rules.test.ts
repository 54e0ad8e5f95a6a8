/*
 * Tests findViolations on small projects that exist only as a map from path to text. Each case
 * adds its files to a fixed set of empty ones, which break no rule themselves and give the imports
 * something to resolve to. One table holds files that must give a single violation, the next holds
 * files that must give none, and the last test joins three modules into a ring.
 */
import { expect, it } from 'vitest';
import { findViolations } from './rules';

const MAIN = 'src/main/services';
const PAGE = 'src/renderer/src';
const EXISTING = [
  `${MAIN}/core/ids.ts`,
  `${MAIN}/sales/orders.ts`,
  `${MAIN}/sales/routes.ts`,
  `${PAGE}/state/index.ts`,
  `${PAGE}/state/toasts.ts`,
  `${PAGE}/screens/register/index.ts`,
  `${PAGE}/screens/register/Ticket.tsx`,
  'src/shared/tax.ts',
];

/**
 * A case's file replaces an existing one with the same path, because later entries win in a Map.
 */
const check = (files: Record<string, string>) =>
  findViolations(
    new Map([...EXISTING.map((file) => [file, ''] as const), ...Object.entries(files)]),
  );

it.each([
  [`${MAIN}/core/a.ts`, "import { a } from '../sales/orders';", 'higher layer'],
  [`${MAIN}/core/a.ts`, "export type {\n  A,\n} from '../sales/orders';", 'higher layer'],
  [`${MAIN}/core/a.ts`, "await import('../sales/orders');", 'higher layer'],
  [`${PAGE}/ui/A.tsx`, "import { a } from '../state';", 'higher layer'],
  [`${MAIN}/hotel/a.ts`, "import '../sales/routes';", 'only start-up loads route files'],
  [`${PAGE}/screens/stock/A.tsx`, "import { A } from '../register/Ticket';", 'register/index.ts'],
  [`${PAGE}/lib/a.ts`, "import { a } from '../../../main/services/core/ids';", 'Use a route'],
  ['src/shared/a.ts', "import { a } from '../renderer/src/state';", 'must not depend on'],
  ['src/shared/a.ts', "import { join } from 'node:path';", 'no Node'],
  [`${MAIN}/sales/a.ts`, "import sharp from 'sharp';", 'only src/main/platform'],
  [`${MAIN}/sales/a.ts`, "import { a } from '../../../../test/till';", 'not part of the product'],
  [`${MAIN}/loyalty/a.ts`, '', 'is in no layer'],
  [`${PAGE}/state/Toasts.tsx`, '', 'differ only by case'],
  [`${PAGE}/screens/Register/a.ts`, '', 'differ only by case'],
])('rejects %s containing %j', (file, text, advice) => {
  // The array has one element, so a case also fails when a second rule reports the same file.
  expect(check({ [file]: text })).toEqual([expect.stringContaining(advice)]);
});

// `core/routes.ts` may import upwards because it is a route file, and `a.test.ts` because tests
// aren't production code.
it.each([
  [`${MAIN}/sales/a.ts`, "import { a } from '../core/ids';\nimport { b } from '@shared/tax';"],
  [`${MAIN}/core/routes.ts`, "import { a } from '../sales/orders';"],
  [`${MAIN}/core/a.test.ts`, "import { a } from '../sales/orders';\nimport sharp from 'sharp';"],
  [`${PAGE}/screens/stock/A.tsx`, "import { A } from '../register';"],
  ['src/main/platform/a.ts', "import sharp from 'sharp';"],
])('accepts %s containing %j', (file, text) => {
  expect(check({ [file]: text })).toEqual([]);
});

it('reports an import cycle, unless it is closed by a type-only import', () => {
  const cycle = (lastImport: string) =>
    check({
      'src/shared/a.ts': "import { b } from './b';",
      'src/shared/b.ts': "export * from '@shared/c';",
      'src/shared/c.ts': `${lastImport} from './a';`,
    });
  // The ring is reported once: the walk from a.ts marks b.ts and c.ts as visited, so they start no
  // walk of their own.
  expect(cycle('import { a }')).toEqual([expect.stringMatching(/a\.ts → .*b\.ts → .*c\.ts → /)]);
  expect(cycle('import type { A }')).toEqual([]);
});
