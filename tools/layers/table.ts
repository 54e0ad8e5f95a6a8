// The layers of both processes. To add an area, put its folder in a row.

interface Stack {
  root: string;
  /** Lowest first. A module may import from its own row and from the rows before it. */
  layers: string[][];
}

/** Files directly in a root (start-up, the dispatcher) form the top layer. */
export const STACKS: Stack[] = [
  {
    root: 'src/main',
    layers: [
      ['platform', 'database'],
      ['services/core'],
      ['services/vendor'],
      ['services/accounts'],
      ['services/catalogue'],
      ['services/sales'],
      ['services/floor'],
      ['services/kitchen', 'services/hotel', 'services/documents'],
      ['mail', 'whatsapp', 'terminal', 'gateways', 'reports', 'setup'].map(
        (area) => `services/${area}`,
      ),
      ['services/online'],
      ['services/sync', 'services/system'],
    ],
  },
  {
    root: 'src/renderer/src',
    layers: [['lib'], ['ui'], ['state'], ['features'], ['screens'], ['app']],
  },
  { root: 'src/window-bridge', layers: [] },
  { root: 'src/shared', layers: [] },
];

/** Roots that both processes may import from. */
export const COMMON_ROOTS = ['src/shared', 'src/window-bridge'];

/** Packages that only `src/main/platform` may import. */
export const PLATFORM_PACKAGES = [
  'sharp',
  '@napi-rs/keyring',
  '@primno/dpapi',
  'node:child_process',
  'child_process',
  'playwright-core',
];
