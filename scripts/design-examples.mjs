// Builds the designs in examples/ with the program's own object makers, in the browser that it runs in.
// With a folder as argument, also puts a picture of each label there.
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { register } from 'tsx/esm/api';
import { build } from 'vite';
import { out } from './build.mjs';
import { root } from './ensure.mjs';

// Node can load the TypeScript modules below only after this call, which is why they are imported
// dynamically.
register();
const { startShell } = await import('../src/desktop/main/shell.ts');
const { fontGlob } = await import('../src/shell/main/fontCatalogue.ts');

const pictures = process.argv[2];
if (pictures) await mkdir(pictures, { recursive: true });
const work = await mkdtemp(join(tmpdir(), 'tavrel-examples-'));
const pages = join(work, 'page');
await build({
  configFile: false,
  root: join(root, 'scripts/designExamples'),
  logLevel: 'warn',
  build: { outDir: pages, target: 'esnext', minify: false, chunkSizeWarningLimit: 10_000 },
});

/**
 * Taken out of the promise so that the page's `done` message can settle it; an empty payload means
 * success.
 */
let finish;
const finished = new Promise((resolve) => {
  finish = resolve;
});
/**
 * The page calls these by name: it asks for the fonts, sends each finished design, and reports the
 * end.
 */
const messages = {
  fonts: () => fontGlob(join(out, 'fonts/google')),
  example: async ({ name, text, picture }) => {
    await writeFile(join(root, 'examples', name), text);
    // The picture arrives as a data URL, of which only the part after the comma is base64.
    if (pictures) await writeFile(join(pictures, `${name}.png`), picture.split(',')[1], 'base64');
    console.log(name);
  },
  done: (failure) => finish(failure),
};
const shell = await startShell({
  dataDir: join(work, 'browser'),
  pages,
  headless: true,
  message: async (name, payload) => messages[name](payload),
});
shell.on('console', (_, line) => console.error(line.text));
await shell.openWindow();
/**
 * The browser has to quit before its data folder, which lies inside `work`, is removed.
 */
const failure = await finished;
await shell.quit();
await rm(work, { recursive: true, force: true });
if (failure) {
  console.error(failure);
  process.exitCode = 1;
}
