import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  accessSync,
  constants,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser } from './browser.mjs';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));

const run = (command, args) =>
  spawnSync(command, args, {
    cwd: root,
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    shell: process.platform === 'win32' && command === 'npm',
  }).status === 0;

/** Gives what a start as root has made to the owner of the folder, whose own next start could not change it. */
export const giveBack = (...paths) => {
  const { uid, gid } = statSync(root);
  const made = paths.filter((path) => existsSync(path));
  if (process.getuid?.() === 0 && uid !== 0) run('chown', ['-Rh', `${uid}:${gid}`, ...made]);
};

const isTaken = (path) => {
  try {
    accessSync(path, constants.W_OK);
    return false;
  } catch (error) {
    return error.code === 'EACCES';
  }
};

const endAsTaken = (folder) => {
  console.error(`${folder} can't be changed: it belongs to another user, as after a start as root.`);
  console.error(`This gives it back to you: sudo chown -R "$USER" "${folder}"`);
  process.exit(1);
};

/** Ends with a sentence where a folder that is about to change holds files of somebody else. */
export const endIfTaken = (folder) => {
  const inside = () => readdirSync(folder, { recursive: true }).map((name) => join(folder, name));
  if (existsSync(folder) && [folder, ...inside()].some(isTaken)) endAsTaken(folder);
};

/** Waits until no other process of this clone holds the lock, takes it, and gives the way to free it. */
export const takeLock = (name) => {
  // In this folder, whose owner may remove it, whoever left it.
  const lock = join(root, `.lock-${name}`);
  const holder = () => {
    try {
      return Number(readFileSync(lock, 'utf8'));
    } catch {
      return 0;
    }
  };
  const isAlive = (pid) => {
    try {
      return pid > 0 && process.kill(pid, 0);
    } catch (error) {
      // Another user's.
      return error.code === 'EPERM';
    }
  };
  for (;;) {
    try {
      writeFileSync(lock, String(process.pid), { flag: 'wx' });
      return () => rmSync(lock, { force: true });
    } catch (error) {
      if (error.code === 'EACCES') endAsTaken(root);
      if (error.code !== 'EEXIST') throw error;
      if (isAlive(holder())) Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 200);
      else rmSync(lock, { force: true });
    }
  }
};

const stamp = join(root, 'node_modules', '.installed-lock');
const lockHash = () =>
  createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
const isInstalled = () => existsSync(stamp) && readFileSync(stamp, 'utf8') === lockHash();

/** Installs the packages of the lock file when they are missing or older than it. */
export const ensurePackages = () => {
  if (isInstalled()) return;
  const modules = join(root, 'node_modules');
  const free = takeLock('install');
  try {
    if (isInstalled()) return;
    endIfTaken(modules);
    console.log('Installing packages (once, about a minute)...');
    // `npm ci` removes everything first, which would pull the packages from under a program that runs.
    const command = existsSync(modules) ? ['install', '--no-save'] : ['ci'];
    if (!run('npm', [...command, '--no-audit', '--no-fund', '--loglevel=error'])) {
      console.error('The packages could not be installed: see the lines above.');
      process.exit(1);
    }
    writeFileSync(stamp, lockHash());
    giveBack(modules);
  } finally {
    free();
  }
};

const onDebianAsRoot = () => process.getuid?.() === 0 && existsSync('/usr/bin/apt-get');

/** Installs Debian packages that hold the given commands; elsewhere says in one line what is missing. */
const ensureDebian = (missing, sentence, ...options) => {
  if (missing.length === 0) return true;
  if (onDebianAsRoot()) {
    console.log(`Installing ${missing.join(', ')}...`);
    if (run('apt-get', ['update', '-qq']) && run('apt-get', ['install', '-y', '-qq', ...options, ...missing]))
      return true;
  }
  console.error(sentence);
  return false;
};

/** On Windows and macOS the program itself finds the browser, or says what is missing. */
export const ensureBrowser = () =>
  ensureDebian(
    process.platform !== 'linux' || findBrowser() ? [] : ['chromium'],
    'Tavrel needs Google Chrome, Microsoft Edge or Chromium 138 or newer: README.md says how to install one.',
  );

/** Tools that tests read results back with, and programs that play other printers. */
export const ensureTestTools = () => {
  const tools = {
    pdftoppm: 'poppler-utils',
    qpdf: 'qpdf',
    zbarimg: 'zbar-tools',
    mosquitto_pub: 'mosquitto-clients',
    'dbus-daemon': 'dbus-daemon',
    'avahi-daemon': 'avahi-daemon',
    ippeveprinter: 'cups-ipp-utils',
    cupsd: 'cups-daemon',
    lpadmin: 'cups-client',
    '/usr/lib/cups/filter/pdftopdf': 'cups-filters-core-drivers',
  };
  const env = { ...process.env, PATH: `${process.env.PATH}:/usr/sbin` };
  const missing = Object.entries(tools)
    .filter(([command]) => spawnSync(command, ['--version'], { stdio: 'ignore', env }).error)
    .map(([, name]) => name);
  const sentence = `The tests need these tools: ${missing.join(', ')}. Please install them.`;
  return ensureDebian(missing, sentence, '--no-install-recommends') && ensurePortrait();
};

const portraitFolder = join(homedir(), '.cache/tavrel-tests');

/** A free one, from a package of Debian's that is only unpacked: installed, it would bring 500 MB with it. */
export const portrait = join(portraitFolder, 'usr/lib/python3/dist-packages/skimage/data/astronaut.png');

const ensurePortrait = () => {
  if (existsSync(portrait)) return true;
  mkdirSync(portraitFolder, { recursive: true });
  const unpack = `cd "${portraitFolder}" && apt-get download -qq python3-skimage && dpkg-deb -x python3-skimage_*.deb .`;
  const isThere =
    run('sh', ['-c', unpack]) || (run('apt-get', ['update', '-qq']) && run('sh', ['-c', unpack]));
  if (!isThere) console.error(`The tests need the portrait of Debian's python3-skimage as ${portrait}.`);
  return isThere;
};
