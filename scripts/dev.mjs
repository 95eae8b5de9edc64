import { spawn } from 'node:child_process';
import { watch } from 'node:fs';
import { join } from 'node:path';
import { buildMain, buildPage, ensureBuild, out } from './build.mjs';
import { ensureBrowser, ensurePackages, root } from './ensure.mjs';

// Runs the application and follows the sources: windows load again when their code changes, and the program starts
// again when its own does.

ensurePackages();
if (!ensureBrowser()) process.exit(1);
await ensureBuild();

let program;
let restarting = false;
const start = () => {
  restarting = false;
  program = spawn(
    process.execPath,
    ['--enable-source-maps', join(out, 'main/main.js'), ...process.argv.slice(2)],
    { stdio: 'inherit', env: { ...process.env, TAVREL_DEV: '1' } },
  );
  program.on('exit', (code) => (restarting ? start() : process.exit(code ?? 1)));
};
start();
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => program.kill(signal));

const changed = new Set();
let timer;
let building = Promise.resolve();

const isPageOnly = (file) =>
  /^(home|printpanel|dataentry|datatable|panels|editor|printjobs|actions|widgets|render)\b|\bwindow\b/.test(
    file,
  );
const isMainOnly = (file) => /^(printers|drivers)\b|\bmain\b/.test(file);

const rebuild = async () => {
  const files = [...changed];
  changed.clear();
  try {
    if (!files.every(isPageOnly)) {
      await buildMain();
      restarting = true;
      program.kill('SIGTERM');
    }
    if (!files.every(isMainOnly)) await buildPage();
  } catch {
    // The builder has printed what is wrong; the next change tries again.
  }
};

watch(join(root, 'src'), { recursive: true }, (_event, file) => {
  if (!file || /\.test\.tsx?$/.test(file)) return;
  changed.add(file.replaceAll('\\', '/'));
  clearTimeout(timer);
  timer = setTimeout(() => {
    building = building.then(rebuild);
  }, 100);
});
console.log('Following the sources. Ctrl+C ends.');
