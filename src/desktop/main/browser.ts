import { type ChildProcess, spawn } from 'node:child_process';
import { accessSync, constants, readFileSync, readlinkSync, realpathSync, rmSync, statSync } from 'node:fs';
import { homedir, hostname, tmpdir } from 'node:os';
import { delimiter, join, relative } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { promiseWithTimeout, wait } from '../../lib/promises';
import type { Bounds } from '../types';
import { Connection } from './connection';
import { dressEmptyPage, EMPTY_PAGE, placeFirstWindow } from './firstWindow';
import { folders } from './folders';
import { lentFonts } from './lentFonts';

/** The oldest browser whose windows, hidden pages and permissions work as this program needs them. */
const OLDEST_VERSION = 138;

const NEEDED = `Google Chrome, Microsoft Edge or Chromium ${OLDEST_VERSION} or newer`;

export interface Browser {
  readonly command: string;
  readonly process: ChildProcess;
  readonly connection: Connection;
  /** The window that the browser came with. */
  readonly first?: FirstWindow;
}

interface FirstWindow {
  readonly sessionId: string;
  readonly place: Bounds;
  /** The part of its display that windows may take. */
  readonly workArea?: Bounds;
}

interface BrowserOptions {
  readonly headless: boolean;
  readonly use: keyof typeof usesOf;
  /** Where the first window will stand, if that is known. */
  readonly firstPlace?: Bounds | null;
}

/**
 * Starts the first installed browser that can carry the windows, with a first, empty one. A failure's message tells the user
 * what to do.
 */
export const startBrowser = async (dataDir: string, options: BrowserOptions): Promise<Browser> => {
  if (!options.headless) placeFirstWindow(dataDir, options.firstPlace);
  const commands = installedBrowsers();
  if (commands.length === 0)
    throw new Error(`Tavrel needs ${NEEDED}. Please install one of them and start Tavrel again.`);
  const reasons: string[] = [];
  for (const command of commands) {
    const started =
      isSnap(command) && isClosedToSnaps(dataDir)
        ? 'is a snap, which may not write where Tavrel keeps its windows'
        : await tryBrowser(command, dataDir, options);
    if (typeof started !== 'string') return started;
    reasons.push(`${command} ${started}`);
  }
  throw new Error(`Tavrel needs ${NEEDED}, but ${reasons.join('; ')}.`);
};

/** Windows stay unseen where no display is, and on demand. */
export const isHeadless = (argv: readonly string[]): boolean =>
  argv.includes('--headless') ||
  (process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY);

/** Flags that every start of the browser needs, also one that only hands an address to the running one. */
export const commonFlags = (dataDir: string): string[] => [
  `--user-data-dir=${dataDir}`,
  ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
];

const unwanted = [
  'Translate',
  'MediaRouter',
  'CalculateNativeWinOcclusion',
  // Without a display, windows have an address bar that nobody sees. The lists below it take 10 MB for each window.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
];

const startFlags = [
  // Desktops that know the program by its class show its name and icon.
  '--class=tavrel',
  '--remote-debugging-pipe',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-breakpad',
  '--disable-crash-reporter',
  '--disable-sync',
  '--disable-background-networking',
  '--disable-component-update',
  // This program answers all requests of its pages. The browser's own ones, to its maker, find nobody: nothing
  // listens there. Rules for names would do it, too, but each start would begin with the browser's warning of them.
  '--proxy-server=http://127.0.0.1:1',
  '--proxy-bypass-list=<-loopback>',
  '--password-store=basic',
  '--use-mock-keychain',
  '--disable-background-timer-throttling',
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
  '--enable-unsafe-swiftshader',
  ...(process.platform === 'win32' ? ['--touch-events=disabled'] : []),
];

/** What the browser of the windows has, and one that only draws documents. */
const usesOf = {
  windows: {
    // Pages share memory with their workers. Nothing foreign runs beside them.
    features: ['SharedArrayBuffer'],
    unwanted,
    flags: [],
  },
  // It takes a third less memory with fewer processes.
  documents: {
    features: ['NetworkServiceInProcess2'],
    unwanted: [...unwanted, 'SpareRendererForSitePerProcess', 'StorageServiceOutOfProcess'],
    flags: [
      '--js-flags=--max-semi-space-size=2',
      ...(process.platform === 'linux'
        ? ['--in-process-gpu', '--disable-gpu', '--disable-software-rasterizer']
        : []),
    ],
  },
};

/** A slow computer needs its time; on Windows nothing but silence tells that a policy forbids windows. */
const [PATIENCE_MS, SILENT] = process.platform === 'win32' ? [30_000, null] : [180_000, 'does not answer'];

const FORBIDDEN = 'does not let this program open windows: a company policy forbids it';

/** The running browser, or why this one cannot be used. */
const tryBrowser = async (
  command: string,
  dataDir: string,
  { headless, use }: BrowserOptions,
): Promise<Browser | string> => {
  const window = headless ? ['--headless=new', '--no-startup-window'] : [`--app=${EMPTY_PAGE}`];
  const { features, unwanted, flags: own } = usesOf[use];
  const switches = [`--enable-features=${features}`, `--disable-features=${unwanted}`];
  const flags = [...commonFlags(dataDir), ...startFlags, ...switches, ...own, ...window];
  const dumps = join(dataDir, 'Dumps');
  const env = { ...letters(), ...lentFonts(dataDir), BREAKPAD_DUMP_LOCATION: dumps };
  freeProfile(dataDir);
  // The browser of a program that was killed needs up to two seconds to end; its profile is taken until then.
  for (let attempt = 0; ; attempt++) {
    const { child, connection, exitCode, forbidden, output } = launch(command, flags, env);
    const checked = await promiseWithTimeout(PATIENCE_MS, () =>
      Promise.race([check(connection, headless), forbidden]).catch(() => null),
    ).catch(() => SILENT);
    if (checked && typeof checked !== 'string') {
      // The memory of a page that dies holds what stood on its label. The browser doesn't start without a folder for it,
      // which would lie in the user's home, and writes nothing once that is gone.
      rmSync(dumps, { recursive: true, force: true });
      return { command, process: child, connection, ...checked };
    }
    if (checked) {
      child.kill('SIGKILL');
      return checked;
    }
    const code = await Promise.race([forbidden, exitCode, wait(1000).then(() => null)]);
    child.kill('SIGKILL');
    if (code === null) return `${FORBIDDEN} (RemoteDebuggingAllowed)`;
    const profileTaken = code === 0 || code === 21;
    // Its last words may still be on their way.
    await wait(200);
    if (!profileTaken || attempt >= 20)
      return `could not be started${ownReason(output()) || ` (exit code ${code})`}`;
  }
};

/** Where a system knows English letters only, the browser can't say where a dropped file lies whose name has others. */
const letters = (): NodeJS.ProcessEnv => {
  const { LC_ALL, LC_CTYPE, LANG = '' } = process.env;
  return /utf-?8/i.test(LC_ALL || LC_CTYPE || LANG) ? {} : { LC_ALL: 'C.UTF-8' };
};

/** What the browser wrote before it ended, without its complaints about other programs that it misses. */
const ownReason = (output: string): string => {
  const lines = output.split('\n').filter((line) => line && !/crashpad|dbus/.test(line));
  const fatal = lines.filter((line) => line.includes(':FATAL:'));
  const texts = (fatal.length > 0 ? fatal : lines.slice(-3)).map((line) => line.replace(/^\[[^\]]*\] /, ''));
  return texts.length > 0 ? `: ${texts.join(' ')}` : '';
};

const launch = (command: string, flags: readonly string[], env: NodeJS.ProcessEnv) => {
  const child = spawn(command, flags, {
    env: { ...process.env, ...temporaryPlace(), ...env },
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    // Ctrl+C in a terminal reaches this program alone, which then ends in order.
    detached: process.platform !== 'win32',
  });
  let written = '';
  // With a window open, a browser that may not speak with this program keeps silent instead of ending.
  const forbidden = new Promise<null>((resolve) => {
    child.stderr?.on('data', (text) => {
      if (String(text).includes('disallowed by the system admin')) resolve(null);
      written = `${written}${text}`.slice(-10_000);
    });
  });
  const exitCode = new Promise<number>((resolve) => {
    child.once('error', () => resolve(-1));
    child.once('exit', (code) => resolve(code ?? -1));
  });
  const connection = new Connection(child.stdio[3] as Writable, child.stdio[4] as Readable);
  return { child, connection, exitCode, forbidden, output: () => written };
};

/** The browser can't start without a place for temporary files. A service may write into its own folder only. */
const temporaryPlace = (): NodeJS.ProcessEnv => {
  try {
    accessSync(tmpdir(), constants.W_OK);
    return {};
  } catch {
    return { TMPDIR: folders().temp };
  }
};

/** Whether the browser does what windows need, else why not. Fails when it speaks with nobody. */
const check = async (connection: Connection, headless: boolean): Promise<Pick<Browser, 'first'> | string> => {
  const appeared = new Promise<string>((resolve) => {
    connection.on('Target.targetCreated', ({ targetInfo }) => {
      if (targetInfo.type === 'page') resolve(targetInfo.targetId);
    });
  });
  // Without waiting for one another: the window is in sight already, without its title.
  const [{ product }] = await Promise.all([
    connection.send('Browser.getVersion'),
    headless || connection.send('Target.setDiscoverTargets', { discover: true }),
  ]);
  const version = Number(/\/(\d+)/.exec(product)?.[1]);
  if (version < OLDEST_VERSION) return `is version ${version}`;
  if (headless) return {};
  const targetId = await appeared;
  try {
    const { sessionId } = await connection.send('Target.attachToTarget', { targetId, flatten: true });
    const expression = `${dressEmptyPage} ({ x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight })`;
    const [, { result }, { bounds }] = await Promise.all([
      connection.send('Page.addScriptToEvaluateOnNewDocument', { source: dressEmptyPage }, sessionId),
      connection.send('Runtime.evaluate', { expression, returnByValue: true }, sessionId),
      connection.send('Browser.getWindowForTarget', { targetId }),
    ]);
    const { left: x = 0, top: y = 0, width = 0, height = 0 } = bounds;
    return { first: { sessionId, place: { x, y, width, height }, workArea: result.value } };
  } catch {
    return `${FORBIDDEN} (DeveloperToolsAvailability)`;
  }
};

/** Removes the profile's lock when this computer had another name: the browser would ask the user about it. */
const freeProfile = (dataDir: string): void => {
  try {
    if (readlinkSync(join(dataDir, 'SingletonLock')).startsWith(`${hostname()}-`)) return;
  } catch {
    return;
  }
  for (const name of ['SingletonLock', 'SingletonSocket', 'SingletonCookie'])
    rmSync(join(dataDir, name), { force: true });
};

const installedBrowsers = (): string[] => {
  const chosen = process.env.TAVREL_BROWSER;
  if (chosen) return [chosen];
  const found = candidates().filter(canRun);
  // Many a Linux has all programs of /usr/bin in /bin, too.
  const files = found.map((file) => realpathSync(file));
  return found.filter((_, i) => files.indexOf(files[i]!) === i);
};

const canRun = (file: string): boolean => {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
};

/** As Ubuntu's own Chromium is, which a short script starts. */
const isSnap = (command: string): boolean => {
  try {
    const file = realpathSync(command);
    return (
      file === '/usr/bin/snap' ||
      (statSync(file).size < 10_000 && /\/snap\/bin\//.test(readFileSync(file, 'utf8')))
    );
  } catch {
    return false;
  }
};

/** A snap sees what lies in the user's home and isn't hidden there. */
const isClosedToSnaps = (folder: string): boolean => relative(homedir(), folder).startsWith('.');

const candidates = (): string[] => {
  if (process.platform === 'win32') {
    const roots = ['ProgramFiles', 'ProgramFiles(x86)', 'LocalAppData'].map((name) => process.env[name]);
    const programs = [
      ['Google', 'Chrome', 'Application', 'chrome.exe'],
      ['Microsoft', 'Edge', 'Application', 'msedge.exe'],
      ['Chromium', 'Application', 'chrome.exe'],
    ];
    return programs.flatMap((parts) => roots.flatMap((root) => (root ? [join(root, ...parts)] : [])));
  }
  if (process.platform === 'darwin') {
    return ['Google Chrome', 'Microsoft Edge', 'Chromium'].flatMap((name) =>
      ['/Applications', join(homedir(), 'Applications')].map((folder) =>
        join(folder, `${name}.app`, 'Contents', 'MacOS', name),
      ),
    );
  }
  const folders = (process.env.PATH ?? '').split(delimiter);
  return ['google-chrome-stable', 'microsoft-edge-stable', 'chromium', 'chromium-browser'].flatMap((name) =>
    folders.map((folder) => join(folder, name)),
  );
};
