// Builds the designs in examples/ with the program's own object makers, in the browser that it runs in.
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'esbuild';
import { register } from 'tsx/esm/api';
import { root } from './ensure.mjs';

register();
const { startShell } = await import('../src/desktop/main/shell.ts');

const pictures = process.argv[2];
const work = await mkdtemp(join(tmpdir(), 'tavrel-examples-'));
const pages = join(work, 'page');
await build({
  entryPoints: { index: join(root, 'scripts/designExamples/page.ts') },
  outdir: pages,
  bundle: true,
  format: 'esm',
  define: { 'import.meta.env.DEV': 'true' },
});
await writeFile(join(pages, 'index.html'), '<!doctype html><script type="module" src="/index.js"></script>');
if (pictures) await mkdir(pictures, { recursive: true });

let finish;
const finished = new Promise((resolve) => {
  finish = resolve;
});
const messages = {
  plan: () => ({
    fonts: {
      'tq-font-ab2ecef61315536cba6e59dcda0de2bd': join(
        root,
        'node_modules/@expo-google-fonts/source-sans-pro/SourceSansPro_400Regular.ttf',
      ),
    },
  }),
  example: async ({ name, text, picture }) => {
    await writeFile(join(root, 'examples', `${name}.tqc`), text);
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
const failure = await finished;
await shell.quit();
await rm(work, { recursive: true, force: true });
if (failure) {
  console.error(failure);
  process.exitCode = 1;
}
