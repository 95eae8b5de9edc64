/*
 * Serves the repository through Vite and has Chromium import one module from it, so TypeScript
 * needs no build beforehand. The import waits for the module's run(), after which browser and
 * server are closed, even if it failed.
 */
import { resolve } from 'node:path';
import { chromium } from 'playwright';
import { createServer } from 'vite';
import { findBrowser } from '../scripts/browser.mjs';

const root = resolve(import.meta.dirname, '..');

/** Runs a module of bench/page in an empty page of the real browser and prints what it logs. */
export const runInPage = async (module: string): Promise<void> => {
  const server = await createServer({
    root,
    configFile: false,
    cacheDir: resolve(root, 'node_modules/.vite-bench'),
    logLevel: 'error',
    server: { port: 0, hmr: false, watch: null },
  });
  // Port 0 lets the system choose a free port, so the address is known only once the server
  // listens.
  await server.listen();
  const address = server.resolvedUrls!.local[0]!;
  const browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });
  try {
    const page = await browser.newPage();
    page.on('console', (line) => line.type() === 'log' && console.log(line.text()));
    await page.route(`${address}empty`, (route) =>
      route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }),
    );
    await page.goto(`${address}empty`);
    await page.evaluate(`import('/bench/page/${module}').then(({ run }) => run())`);
  } finally {
    await browser.close();
    await server.close();
  }
};
