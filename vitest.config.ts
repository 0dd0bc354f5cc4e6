import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { jsx } from './vite.config.ts';

const browserPath = process.env.ORVANDEL_BROWSER;

/** Packages that browser tests meet; listed, so that the first run does not reload itself half-way. */
const packages = [
  'preact',
  'preact/hooks',
  'preact/jsx-runtime',
  'preact/jsx-dev-runtime',
  'preact-render-to-string',
  'mutative',
  'fflate',
  'polygon-clipping',
  'lucide',
];

/** Enough for a machine that is far slower, or busy with other things; what hangs is still found. */
const patience = { testTimeout: 300_000, hookTimeout: 300_000, expect: { poll: { timeout: 100_000 } } };

/**
 * When all tests run, each process loads the whole program once and runs one file after the other. Loading it is too slow
 * for a few files.
 */
const runsAll = process.env.ORVANDEL_TESTS === 'all';

/** Tests that replace modules, or that must not meet the whole program: each has a process of its own. */
const ALONE = '**/*.alone.test.*';

export default defineConfig({
  test: {
    // The second run on the same files starts in half the time.
    experimental: { fsModuleCache: true },
    reporters: ['default', './scripts/closing-line.mjs'],
    // What a test provokes may be logged; it is printed when the test fails.
    silent: 'passed-only',
    retry: process.env.CI ? 2 : 0,
    // On a busy machine the browser's pages come late.
    browser: { connectTimeout: 300_000 },
    projects: [
      {
        oxc: { jsx },
        test: {
          name: 'code',
          include: ['{src,host,scripts}/**/*.test.{ts,tsx,mjs}'],
          exclude: ['**/*.browser.test.*', ALONE],
          environment: 'node',
          isolate: !runsAll,
          setupFiles: runsAll ? ['tests/whole-program.ts'] : [],
          ...patience,
        },
      },
      {
        oxc: { jsx },
        test: {
          name: 'alone',
          include: [ALONE],
          environment: 'node',
          ...patience,
        },
      },
      {
        oxc: { jsx },
        optimizeDeps: { include: packages },
        // Each file has a page of its own, which would ask for a thousand modules anew.
        server: runsAll ? { headers: { 'Cache-Control': 'max-age=3600' } } : {},
        test: {
          name: 'browser',
          include: ['src/**/*.browser.test.{ts,tsx}'],
          setupFiles: ['src/app/core/testing/empty-storage.ts', 'src/app/core/testing/fonts.ts'],
          ...patience,
          // A press on what isn't there waits as long.
          testTimeout: 120_000,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: browserPath } }),
            instances: [{ browser: 'chromium', viewport: { width: 1280, height: 800 } }],
          },
        },
      },
      {
        test: {
          name: 'journeys',
          include: ['tests/journeys/**/*.test.ts'],
          environment: 'node',
          ...patience,
          // After the others, and few at once: each starts a browser of its own, which takes two cores and more.
          sequence: { groupOrder: 1 },
          maxWorkers: 3,
        },
      },
    ],
  },
});
