import { availableParallelism } from 'node:os';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findBrowser } from './scripts/browser.mjs';
import { testFonts } from './scripts/testFonts.mjs';

// Tests show nothing on anybody's display, and have none of his folders and settings.
for (const name of Object.keys(process.env))
  if (/^(DISPLAY|WAYLAND_DISPLAY|DBUS_SESSION_BUS_ADDRESS|XDG_\w+|TAVREL_(DATA|\w+_PORT))$/.test(name))
    delete process.env[name];

// All projects have the same number of workers, since only then do they run side by side: the end-to-end tests come
// first, and the short ones fill the end. With fewer than one for each processor, processors stand idle.
const maxWorkers = Math.max(3, availableParallelism());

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
          // Libraries take seconds to load on a busy machine.
          testTimeout: 30_000,
          maxWorkers,
        },
      },
      {
        plugins: [react()],
        test: {
          name: 'page',
          include: ['src/**/*.page.test.{ts,tsx}'],
          maxWorkers,
          browser: {
            enabled: true,
            headless: true,
            // One after another, beside the end-to-end tests.
            fileParallelism: false,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: {
                executablePath: findBrowser() ?? undefined,
                args: ['--enable-unsafe-swiftshader'],
                env: { ...process.env, ...testFonts() } as Record<string, string>,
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
          // As long as a test waits for what it wants to see; the second that is usual is short on a busy machine.
          expect: { poll: { timeout: 30_000 } },
          maxWorkers,
        },
      },
    ],
  },
});
