// Two test projects: `unit` beside the code, and `window` for the runs through the real window.
import { defineConfig } from 'vitest/config';

export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    silent: 'passed-only',
    // These only end a test that hangs: a busy machine can be ten times slower.
    testTimeout: 180_000,
    hookTimeout: 180_000,
    expect: { poll: { timeout: 60_000 } },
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
          testTimeout: 600_000,
        },
      },
    ],
  },
});
