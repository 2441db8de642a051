import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';
import { findBrowser } from './packages/shell/browser/findBrowser.ts';
import { browserCache } from './test/support/browserCache.ts';
import { importedPackages } from './test/support/importedPackages.ts';
import { packagesWithoutMaps } from './test/support/packagesWithoutMaps.ts';

/** These need a browser, the local AWS or a keyring: `npm test` has them ready. */
const real = ['**/*.real.test.{ts,tsx}', 'test/**/*.test.{ts,tsx}'];

/** A test waits as long for what must come true as Playwright does for what it clicks: it may be a busy machine. */
const patient = { poll: { timeout: 30_000 } };

/** These run in a page of a real browser, with the interface's styles. */
const inPage = ['packages/renderer/**/*.page.test.tsx'];

/** The journeys take longest, so none is left for the end, when it would run alone. */
class JourneysFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const isJourney = ({ moduleId }: TestSpecification) => moduleId.includes('/test/journeys/');
    return (await super.sort(files)).sort((one, other) => +isJourney(other) - +isJourney(one));
  }
}

/** Only these need it. */
const browser = process.argv.includes('--project=unit') ? '' : findBrowser();

export default defineConfig({
  test: {
    // Keeps the compiled files between runs, which halves a run's time.
    experimental: { fsModuleCache: true },
    // What a test prints is shown when it fails.
    silent: 'passed-only',
    sequence: { sequencer: JourneysFirst },
    projects: [
      {
        test: {
          name: 'unit',
          // A process for each file would take longer than most of them.
          isolate: false,
          // This limit only ends a test that hangs. One that starts a process takes over 5 seconds when 40 others want to run.
          testTimeout: 60_000,
          expect: patient,
          include: ['{packages,scripts}/**/*.test.{ts,tsx}'],
          exclude: ['**/node_modules', ...real, ...inPage],
        },
      },
      {
        plugins: [react(), tailwindcss(), browserCache, packagesWithoutMaps],
        optimizeDeps: { include: importedPackages(), noDiscovery: true },
        test: {
          name: 'page',
          include: inPage,
          testTimeout: 60_000,
          expect: patient,
          setupFiles: ['packages/renderer/testSetUp.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            // Until all pages are open. While several such runs start at once, that takes a minute.
            connectTimeout: 240_000,
            // A click misses what is only about to slide in; without motion everything stands in its place at once.
            provider: playwright({
              launchOptions: { executablePath: browser },
              contextOptions: { reducedMotion: 'reduce' },
            }),
            instances: [{ browser: 'chromium', viewport: { width: 1200, height: 800 } }],
          },
        },
      },
      {
        test: {
          name: 'real',
          include: real,
          expect: patient,
          // A journey that starts the program twice takes over two minutes on a very busy machine. What it waits for has
          // limits of its own.
          testTimeout: 240_000,
          hookTimeout: 60_000,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
