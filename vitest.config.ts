import { availableParallelism } from 'node:os';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findBrowser } from './scripts/browser.mjs';

// name.test.ts runs in Node, name.page.test.ts in the real browser, e2e/name.test.ts starts the program.
export default defineConfig({
  test: {
    // What a passing test logs would bury the failures.
    silent: 'passed-only',
    projects: [
      {
        test: {
          name: 'node',
          include: ['src/**/*.test.ts', 'scripts/**/*.test.ts'],
          exclude: ['**/*.page.test.ts'],
          environment: 'node',
        },
      },
      {
        plugins: [react()],
        test: {
          name: 'page',
          include: ['src/**/*.page.test.{ts,tsx}'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: {
                executablePath: findBrowser() ?? undefined,
                args: ['--enable-unsafe-swiftshader'],
              },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        test: {
          name: 'e2e',
          include: ['e2e/**/*.test.ts'],
          environment: 'node',
          testTimeout: 120_000,
          hookTimeout: 60_000,
          // Each starts the program with its browser.
          maxWorkers: Math.max(3, availableParallelism() >> 1),
          // Projects with different numbers of workers can't run at the same time.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
