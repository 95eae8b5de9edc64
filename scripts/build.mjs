import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { basename, join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { endIfTaken, ensurePackages, giveBack, root, takeLock } from './ensure.mjs';
import { buildGuide } from './guide.mjs';
import { makerInMain } from './maker.mjs';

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
  for (const path of [
    'src',
    'scripts',
    'docs/guide.md',
    'docs/guide',
    'package.json',
    'package-lock.json',
    'maker.json',
    'vite.config.ts',
  ])
    visit(join(root, path));
  return `${newest} ${count}`;
};

/** Programs that Node runs: the main process, and each program that it starts beside itself. */
const nodeEntries = {
  main: 'src/shell/main/main.ts',
  usbWorker: 'src/drivers/usbWorker.ts',
  tiffReader: 'src/desktop/main/tiffReader.ts',
  settings: 'scripts/settingsCommand.ts',
};

/** Removes parts of earlier builds. A program that still runs may yet load those of today. */
const removeOldParts = (folder) => {
  const yesterday = Date.now() - 24 * 60 * 60 * 1000;
  for (const name of existsSync(folder) ? readdirSync(folder) : [])
    if (statSync(join(folder, name)).mtimeMs < yesterday) rmSync(join(folder, name), { recursive: true });
};

export const buildMain = async () => {
  removeOldParts(join(out, 'main'));
  const { build } = await import('esbuild');
  const entries = Object.fromEntries(
    Object.entries(nodeEntries).filter(([, file]) => statSync(join(root, file), { throwIfNoEntry: false })),
  );
  const common = {
    absWorkingDir: root,
    bundle: true,
    format: 'esm',
    sourcemap: true,
    logLevel: 'warning',
    plugins: [makerInMain],
  };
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

/** Designs know the application's fonts by these file names, so they may never change. */
const fontName = (file) =>
  basename(file).replace(/^(\w+?)_\d+([A-Za-z]+?)(_Italic)?\.ttf$/, (_, family, weight, italic) => {
    const style = italic ? `${weight === 'Regular' ? '' : weight}Italic` : weight;
    return `${family}-${style}.ttf`;
  });

/** Puts the fonts that come with the application where its font catalogue looks: one folder for each family. */
const copyFonts = () => {
  const packages = join(root, 'node_modules/@expo-google-fonts');
  const sans = join(packages, 'source-sans-pro');
  const files = [
    ...readdirSync(sans)
      .filter((name) => name.endsWith('.ttf'))
      .map((name) => join(sans, name)),
    join(packages, 'noto-sans-sc/400Regular/NotoSansSC_400Regular.ttf'),
    join(packages, 'noto-sans-jp/400Regular/NotoSansJP_400Regular.ttf'),
    join(packages, 'noto-sans-kr/400Regular/NotoSansKR_400Regular.ttf'),
  ];
  for (const file of files) {
    const name = fontName(file);
    const folder = join(out, 'fonts/google', name.split('-')[0]);
    mkdirSync(folder, { recursive: true });
    if (!existsSync(join(folder, name))) copyFileSync(file, join(folder, name));
  }
};

const isBuilt = (stamp) => existsSync(stampFile) && readFileSync(stampFile, 'utf8') === stamp;

/** Builds what changed since the last build. */
export const ensureBuild = async () => {
  if (isBuilt(sourceStamp())) return;
  const free = takeLock(`build${out.replace(/\W+/g, '-')}`);
  try {
    const stamp = sourceStamp();
    if (isBuilt(stamp)) return;
    endIfTaken(out);
    console.log('Building Tavrel...');
    copyFonts();
    await buildGuide(join(out, 'guide'));
    await Promise.all([buildMain(), buildPage()]);
    writeFileSync(stampFile, stamp);
    giveBack(out);
  } finally {
    free();
  }
};

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  ensurePackages();
  await ensureBuild();
}
