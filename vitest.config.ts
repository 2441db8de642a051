import { defineConfig } from 'vitest/config';

/** These need a browser, the local AWS or a keyring: `npm test` has them ready. */
const real = ['**/*.real.test.{ts,tsx}', 'test/**/*.test.{ts,tsx}'];

export default defineConfig({
  test: {
    // Keeps the compiled files between runs, which halves a run's time.
    experimental: { fsModuleCache: true },
    // What a test prints is shown when it fails.
    silent: 'passed-only',
    projects: [
      {
        test: {
          name: 'unit',
          // A process for each file would take longer than most of them.
          isolate: false,
          include: ['{packages,scripts}/**/*.test.{ts,tsx}'],
          exclude: ['**/node_modules', ...real],
        },
      },
      {
        test: {
          name: 'real',
          include: real,
          exclude: ['**/node_modules'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
