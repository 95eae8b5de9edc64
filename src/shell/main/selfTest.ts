/*
 * Runs the checks one after another, prints a line for each and turns the counts into an exit
 * code. A check fails by throwing or rejecting; the runner catches that, so the later checks still
 * run. The last two checks share a list: loading the window page fills it with console errors, and
 * the next check fails if it holds any.
 */
import { fork } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { folders } from '../../desktop/main/folders';
import { type Shell, startShell } from '../../desktop/main/shell';
import { getVersionDevSafe } from '../../lib/identity';
import { wait } from '../../lib/promises';

// An installed build looks after itself, without opening the application: has it all that it needs?

const WORKER_MS = 3000;
/**
 * How long a page that is ready is still listened to, for errors that come late.
 */
const QUIET_MS = 2000;
const LOAD_SECONDS = 15;

/** Passes by returning; a failure's message is the reason. */
type Check = () => unknown;

/**
 * Paths start at the folder of the running module: the worker lies beside it, the page and the
 * fonts one level up.
 */
const here = import.meta.dirname;

/** Each module is named where it is loaded: the packed program has those that its files name. */
const modules: Readonly<Record<string, Check>> = {
  'native-module:usb': () => import('usb'),
  'runtime-dep:wasm-vips': () => import('wasm-vips'),
  'runtime-dep:pngjs': () => import('pngjs'),
  'runtime-dep:utif2': () => import('utif2'),
  'runtime-dep:@cantoo/pdf-lib': () => import('@cantoo/pdf-lib'),
  'runtime-dep:aedes': () => import('aedes'),
  'runtime-dep:hono': () => import('hono'),
  'runtime-dep:multicast-dns': () => import('multicast-dns'),
};

const checks: Readonly<Record<string, Check>> = {
  'app-version-and-data-folder': () => {
    if (!getVersionDevSafe()) throw new Error('the version is empty');
    if (!folders().userData) throw new Error('the data folder is empty');
  },
  ...modules,
  'pdf-writer': async () => {
    const { default: PDFDocument } = await import('pdfkit');
    const document = new PDFDocument({ autoFirstPage: false });
    // A listener makes the stream flow; the bytes themselves are dropped.
    document.on('data', () => {});
    document.end();
  },
  fonts: () => {
    const folder = join(here, '../fonts/google');
    // A missing folder fails as well, because reading it throws.
    if (readdirSync(folder).length === 0) throw new Error(`no font in ${folder}`);
  },
  'renderer-html': () => {
    const page = join(here, '../page/index.html');
    if (!existsSync(page)) throw new Error(`not found: ${page}`);
  },
  'usb-worker-launch': async () => {
    const program = join(here, 'usbWorker.js');
    if (!existsSync(program)) throw new Error(`not found: ${program}`);
    // The worker's output is piped, so it doesn't mix with the result lines.
    const worker = fork(program, { stdio: ['ignore', 'pipe', 'pipe', 'ipc'] });
    const ended = new Promise<number | null>((done, failed) => {
      worker.on('exit', done);
      worker.on('error', failed);
    });
    // A worker still running after 3 seconds leaves no code and passes, as does one that ended
    // with 0. Code 1 fails, and so does a program that can't be started, through the error event.
    const code = await Promise.race([ended, wait(WORKER_MS)]);
    worker.kill();
    if (code) throw new Error(`exited with code ${code}`);
  },
};

/** Prints a line for each check, and gives the exit code. */
export const runSelfTest = async (): Promise<number> => {
  let [passed, failed] = [0, 0];
  const run = async (label: string, check: Check): Promise<boolean> => {
    try {
      await check();
      passed++;
      console.log(`[SMOKE] PASS: ${label}`);
      return true;
    } catch (error) {
      failed++;
      console.log(`[SMOKE] FAIL: ${label} -- ${(error as Error).message}`);
      return false;
    }
  };
  for (const [label, check] of Object.entries(checks)) await run(label, check);
  if (!process.env.SMOKE_SKIP_WINDOW) {
    const faults: string[] = [];
    // The list is filled even when loading fails, so errors of a page that timed out are still
    // reported by the next check.
    const isLoaded = await run('browser-window-load', () => loadWindow(faults));
    // A page that never came has nothing to say.
    if (isLoaded || faults.length > 0)
      await run('renderer-console-errors', () => {
        if (faults.length > 0) throw new Error(faults.join(' | '));
      });
  }
  // With 12 checks passed and 1 failed this prints 12/13, and the exit code is 1.
  console.log(`[SMOKE] RESULT: ${passed}/${passed + failed} passed, ${failed} failed`);
  return failed > 0 ? 1 : 0;
};

/** Opens the window page out of sight, with nobody behind it, and gathers what it complains of. */
const loadWindow = async (faults: string[]): Promise<void> => {
  // A folder of its own keeps the run away from the user's data.
  const dataDir = mkdtempSync(join(tmpdir(), 'tavrel-smoke-'));
  let shell: Shell | undefined;
  try {
    shell = await startShell({
      dataDir,
      pages: join(here, '../page'),
      headless: true,
      // Never settles, since nobody is there to answer a message.
      message: () => new Promise(() => {}),
    });
    shell.on('console', (_, { level, text }) => level === 'error' && faults.push(text));
    // Listens before the window opens, so that an early event isn't missed.
    const ready = new Promise<boolean>((done) => shell!.on('ready', () => done(true)));
    await shell.openWindow('', { bounds: { x: 0, y: 0, width: 800, height: 600 } });
    // Only the ready event gives true; when the wait ends first, the result is empty and counts as
    // a timeout.
    if (!(await Promise.race([ready, wait(LOAD_SECONDS * 1000)])))
      throw new Error(`timed out after ${LOAD_SECONDS}s`);
    await wait(QUIET_MS);
  } finally {
    // Quits before the folder is removed, as a running shell may still use files in it. There is
    // no shell if starting it failed.
    await shell?.quit();
    rmSync(dataDir, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
  }
};
