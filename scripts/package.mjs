/*
 * Packs the program for the system it runs on, step by step as the module loads. It empties the
 * target folder, builds into it, follows the imports of the built main scripts to copy the
 * packages they need, adds Node and the files for starting, and hands the folder to tar. The order
 * counts: the packages are found by reading the build's output, so the build must be complete
 * before they are copied.
 */
import { spawnSync } from 'node:child_process';
import {
  chmodSync,
  copyFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { builtinModules } from 'node:module';
import { basename, dirname, join, relative } from 'node:path';
import { ensurePackages, root } from './ensure.mjs';
import { fontLicense } from './thirdParty.mjs';

// Makes one archive that runs on a computer of this system's kind without this folder: the built program, the packages
// that it loads, and Node itself.

ensurePackages();
const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
const system = { win32: 'windows', darwin: 'macos' }[process.platform] ?? process.platform;
/**
 * release.mjs reads version, system and processor back out of this name, as in
 * Tavrel-1.2.0-macos-arm64, so the parts must keep their order.
 */
const name = `Tavrel-${version}-${system}-${process.arch}`;
const target = join(root, 'packaged');
const isWindows = process.platform === 'win32';
const installed = join(target, name);
/** Updates put further releases beside this one. */
const folder = isWindows ? installed : join(installed, version);
const app = join(folder, 'app');
rmSync(target, { recursive: true, force: true });
mkdirSync(app, { recursive: true });

// Both are set before build.mjs is imported, so that they also hold for what it reads while
// loading.
process.env.TAVREL_OUT = app;
process.env.NODE_ENV = 'production';
const { ensureBuild } = await import('./build.mjs');
await ensureBuild();
// `type` makes Node run the built .js files as ES modules, away from the project's own
// package.json.
writeFileSync(join(app, 'package.json'), JSON.stringify({ name: 'tavrel', version, type: 'module' }));

/** What only development needs. */
const isLeftOut = (path) =>
  /\.(map|d\.[cm]?ts|ts|tsbuildinfo|flow|md|markdown|yml|yaml|gypi?|c|cc|h|hpp)$/i.test(path) ||
  /^(test|tests|docs?|examples?|benchmarks?|libusb|deps|bin|\..*)$/i.test(basename(path)) ||
  isForeignBinary(path);

/** Their folders are named as in "linux-x64" or "darwin-x64+arm64". */
const isForeignBinary = (path) => {
  if (!/[\\/]prebuilds[\\/][^\\/]+$/.test(path)) return false;
  // "darwin-x64+arm64" gives the system darwin and the processors x64 and arm64, so it is kept on
  // both kinds of Mac and left out on Linux.
  const [system, ...processors] = basename(path).split(/[-+]/);
  return system !== process.platform || !processors.includes(process.arch);
};

for (const file of readdirSync(app, { recursive: true })) if (file.endsWith('.map')) rmSync(join(app, file));
rmSync(join(app, 'built-from'), { force: true });

/** The packages that the program's files name, and those that these name. */
const copied = new Set();
/**
 * Climbs from `from` through the parent folders as Node does, so a package nested in another is
 * found before one further out.
 */
const copyPackage = (packageName, from) => {
  let at = from;
  while (!existsSync(join(at, 'node_modules', packageName))) {
    // `dirname` gives the top folder back unchanged, which ends the climb. A package that is not
    // found is passed over, as optional ones for other systems may not be installed.
    if (at === dirname(at)) return;
    at = dirname(at);
  }
  const source = join(at, 'node_modules', packageName);
  // Also ends the recursion where packages depend on each other in a circle.
  if (copied.has(source)) return;
  copied.add(source);
  // The place relative to the project is kept, so nested versions stay nested and Node finds from
  // `app` the same ones as here.
  cpSync(source, join(folder, relative(root, source)), {
    recursive: true,
    // Nested node_modules are skipped, as the calls below bring what is needed of them. The name
    // patterns see only the path within the package, so the folders above it can't exclude it.
    filter: (path) =>
      path === source || (basename(path) !== 'node_modules' && !isLeftOut(path.slice(source.length))),
  });
  const { dependencies = {}, optionalDependencies = {} } = JSON.parse(
    readFileSync(join(source, 'package.json'), 'utf8'),
  );
  for (const needed of Object.keys({ ...dependencies, ...optionalDependencies })) copyPackage(needed, source);
};
for (const file of readdirSync(join(app, 'main')).filter((entry) => entry.endsWith('.js'))) {
  const text = readFileSync(join(app, 'main', file), 'utf8');
  for (const [, specifier] of text.matchAll(/(?:from|import)\s*\(?\s*"([^."][^"]*)"/g)) {
    if (specifier.startsWith('node:') || builtinModules.includes(specifier)) continue;
    copyPackage(specifier.split('/', specifier.startsWith('@') ? 2 : 1).join('/'), root);
  }
}

const node = isWindows ? 'node.exe' : 'node';
// The Node that runs this script goes along, so it fits the system and processor in the archive's
// name.
copyFileSync(process.execPath, join(folder, node));
chmodSync(join(folder, node), 0o755);
// Node comes with its licence, in one place or another.
const nodeLicense = ['LICENSE', '../LICENSE', '../share/doc/nodejs/LICENSE', '../share/doc/nodejs/copyright']
  .map((file) => join(dirname(process.execPath), file))
  .find((file) => existsSync(file));
if (!nodeLicense)
  throw new Error('Without its licence Node may not be given on. Package with one from nodejs.org.');
copyFileSync(nodeLicense, join(folder, 'LICENSE.node'));
writeFileSync(join(app, 'fonts/OFL.txt'), fontLicense());

/** What lies at the top of the archive: how to start the program, and what to read first. */
const programs = isWindows ? ['Tavrel.cmd'] : ['tavrel', 'Tavrel.desktop'];
for (const file of [...programs, 'README.txt', 'settings.mjs'])
  copyFileSync(join(root, 'scripts/archive', file), join(installed, file));
for (const file of programs) chmodSync(join(installed, file), 0o755);
copyFileSync(join(root, 'docs/service.md'), join(installed, 'SERVICE.md'));
cpSync(join(root, 'examples'), join(installed, 'examples'), { recursive: true });
// The link is relative, so it still holds wherever the archive is unpacked.
if (!isWindows) symlinkSync(version, join(installed, 'current'));

const archive = `${name}.${isWindows ? 'zip' : 'tar.gz'}`;
/**
 * With `-a` tar chooses the zip format by the file's ending. Run inside `target`, it stores paths
 * that begin with the archive's name.
 */
const packed = spawnSync('tar', [isWindows ? '-acf' : '-czf', archive, name], {
  cwd: target,
  stdio: 'inherit',
  // Without it macOS adds a second file for each that was downloaded.
  env: { ...process.env, COPYFILE_DISABLE: '1' },
});
if (packed.status !== 0) process.exit(1);
const megabytes = (path) => Math.round(statSync(path).size / 1024 ** 2);
console.log(`${join('packaged', archive)}: ${megabytes(join(target, archive))} MB`);
const { variables } = process.config;
// `test` turns each value into text, so true and "true" both count.
if (Object.keys(variables).some((key) => /^node_shared/.test(key) && /true/.test(variables[key])))
  console.warn(
    'This Node needs libraries of this computer. For other computers, package with one from nodejs.org.',
  );
