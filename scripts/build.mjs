import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { ensurePackages, root } from './ensure.mjs';

/** Where the build goes; several engineers on one tree give each their own folder. */
export const out = resolve(root, process.env.TAVREL_OUT ?? 'dist');

const stampFile = join(out, 'built-from');

/** The newest change and the number of files that a build is made of. */
const sourceStamp = () => {
  let newest = 0;
  let count = 0;
  const visit = (path) => {
    const stat = statSync(path);
    if (stat.isDirectory()) for (const name of readdirSync(path)) visit(join(path, name));
    else {
      newest = Math.max(newest, stat.mtimeMs);
      count++;
    }
  };
  for (const path of ['src', 'scripts', 'package-lock.json', 'vite.config.ts']) visit(join(root, path));
  return `${newest} ${count}`;
};

/** Programs that Node runs: the main process, and each program that it starts beside itself. */
const nodeEntries = {
  main: 'src/shell/main/main.ts',
  usbWorker: 'src/drivers/usbWorker.ts',
};

export const buildMain = async () => {
  const { build } = await import('esbuild');
  const entries = Object.fromEntries(
    Object.entries(nodeEntries).filter(([, file]) => statSync(join(root, file), { throwIfNoEntry: false })),
  );
  const common = { absWorkingDir: root, bundle: true, format: 'esm', sourcemap: true, logLevel: 'warning' };
  await Promise.all([
    build({
      ...common,
      entryPoints: entries,
      outdir: join(out, 'main'),
      splitting: true,
      platform: 'node',
      target: 'node20',
      packages: 'external',
    }),
    // The page of a message that appears while no window is there to show it.
    build({
      ...common,
      entryPoints: ['src/desktop/window/message.ts'],
      outfile: join(out, 'main/message.js'),
      sourcemap: false,
      minify: true,
      target: 'chrome138',
    }),
  ]);
};

export const buildPage = async (options = {}) => {
  const { build } = await import('vite');
  return build({
    configFile: join(root, 'vite.config.ts'),
    logLevel: 'warn',
    build: { outDir: join(out, 'page') },
    ...options,
  });
};

/** Builds what changed since the last build. */
export const ensureBuild = async () => {
  const stamp = sourceStamp();
  try {
    if (readFileSync(stampFile, 'utf8') === stamp) return;
  } catch {
    // Never built.
  }
  await Promise.all([buildMain(), buildPage()]);
  writeFileSync(stampFile, stamp);
};

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  ensurePackages();
  await ensureBuild();
}
