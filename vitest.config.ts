// Two test projects: `unit` beside the code, and `window` for the runs through the real window.
import { defineConfig } from 'vitest/config';

export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    testTimeout: 30_000,
    silent: 'passed-only',
    hookTimeout: 30_000,
    // The default of one second is too short on a busy machine.
    expect: { poll: { timeout: 15_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['src/**/*.test.{ts,tsx}', 'tools/**/*.test.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'window',
          include: ['test/runs/*.test.ts'],
          // One test walks through many screens.
          testTimeout: 300_000,
          hookTimeout: 120_000,
        },
      },
    ],
  },
});
