import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  accessSync,
  constants,
  createWriteStream,
  existsSync,
  readdirSync,
  readlinkSync,
  realpathSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
} from 'node:fs';
import { mkdtemp, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { Readable, Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { promisify } from 'node:util';
import { UPDATE_KEY } from '../../../lib/identity';
import { compareVersions, isVersion, type Release } from './release';

// An installed program is a folder that holds each release in a folder of its own:
//
//   tavrel                start script
//   current -> 4.14.2     what it starts; changing this link is the whole update
//   previous -> 4.14.1    after an update, until the new release has started
//
// Several people may start it. Whoever has not ended the release before still works with that one, so its folder stays
// until the next update.

const run = promisify(execFile);

export interface Installation {
  readonly folder: string;
  /** With it the maker signs releases. */
  readonly key: string;
}

/** Whether a release lies there whole. It may have been fetched long ago, or by somebody else. */
export const isFetched = ({ folder }: Installation, version: string): boolean =>
  existsSync(join(folder, version));

/** The start script of the installation that this program runs from; null for any other start. */
export const findStartScript = (): string | null => {
  try {
    const own = realpathSync(join(import.meta.dirname, '../..'));
    const folder = dirname(own);
    return realpathSync(join(folder, 'current')) === own ? join(folder, 'tavrel') : null;
  } catch {
    return null;
  }
};

/** The installation that this program runs from, if it may be changed. */
export const findInstallation = (): Installation | null => {
  const script = findStartScript();
  if (!script) return null;
  const folder = dirname(script);
  try {
    accessSync(folder, constants.W_OK);
    return UPDATE_KEY
      ? { folder, key: `-----BEGIN PUBLIC KEY-----\n${UPDATE_KEY}\n-----END PUBLIC KEY-----` }
      : null;
  } catch {
    return null;
  }
};

/** Puts a release beside the running one once it is whole, and has shown that it runs on this computer. */
export const fetchRelease = async (
  installation: Installation,
  release: Release,
  address: string,
  signal: AbortSignal,
  onProgress: (percent: number) => void,
): Promise<void> => {
  if (isFetched(installation, release.version)) return;
  const { folder } = installation;
  await removeAbandoned(folder);
  const place = await mkdtemp(join(folder, FETCHING));
  const archive = join(place, 'archive');
  try {
    const sha512 = await download(new URL(release.file, address), archive, signal, onProgress);
    if (sha512 !== release.sha512) throw new Error('The download is damaged.');
    await run('tar', ['-xzf', archive, '-C', place, '--strip-components=1'], { signal }).catch((error) => {
      throw /No space left|Wrote only/.test(error.stderr) ? Object.assign(error, { code: 'ENOSPC' }) : error;
    });
    const unpacked = join(place, release.version);
    await run(join(unpacked, 'node'), [join(unpacked, 'app/main/main.js'), '--smoke-test'], {
      env: { ...process.env, TAVREL_DATA: join(place, 'data'), SMOKE_SKIP_WINDOW: '1' },
      signal,
    }).catch((error) => {
      throw new Error(`Version ${release.version} does not run on this computer.`, { cause: error });
    });
    await rename(unpacked, join(folder, release.version)).catch((error) => {
      // Somebody else has fetched it meanwhile, and may run it already.
      if (!isFetched(installation, release.version)) throw error;
    });
  } finally {
    await rm(place, { recursive: true, force: true });
  }
};

const FETCHING = '.new-';
const DAY_MS = 24 * 60 * 60 * 1000;

/** Removes what a program left that ended while it fetched. Somebody else may be fetching now. */
const removeAbandoned = async (folder: string): Promise<void> => {
  for (const name of readdirSync(folder).filter((entry) => entry.startsWith(FETCHING))) {
    const place = join(folder, name);
    if (Date.now() - statSync(place).mtimeMs > DAY_MS) await rm(place, { recursive: true, force: true });
  }
};

/** Answers the hash of what came. */
const download = async (
  url: URL,
  path: string,
  signal: AbortSignal,
  onProgress: (percent: number) => void,
): Promise<string> => {
  const response = await fetch(url, { signal });
  if (!response.ok || !response.body) throw new Error(`${url.host} answered ${response.status}.`);
  const size = Number(response.headers.get('content-length')) || Number.POSITIVE_INFINITY;
  const hash = createHash('sha512');
  let received = 0;
  const count = new Transform({
    transform(chunk: Buffer, _encoding, done) {
      hash.update(chunk);
      received += chunk.length;
      onProgress((received / size) * 100);
      done(null, chunk);
    },
  });
  await pipeline(Readable.from(response.body), count, createWriteStream(path), { signal });
  return hash.digest('hex');
};

/** From now on the start script starts this release. The one before stays until that has worked. */
export const switchRelease = ({ folder }: Installation, version: string): void => {
  const before = readlinkSync(join(folder, 'current'));
  if (before === version) return;
  link(folder, 'previous', before);
  link(folder, 'current', version);
};

const link = (folder: string, name: string, version: string): void => {
  const beside = join(folder, `${name}.new`);
  rmSync(beside, { force: true });
  symlinkSync(version, beside);
  renameSync(beside, join(folder, name));
};

export const startInstalled = ({ folder }: Installation, args: readonly string[]): ChildProcess => {
  const program = spawn(join(folder, 'tavrel'), args, { detached: true, stdio: 'ignore', cwd: folder });
  program.unref();
  return program;
};

/** The new release has started: nobody goes back, and what is older than the one before is no longer needed. */
export const removePrevious = async ({ folder }: Installation): Promise<void> => {
  const way = join(folder, 'previous');
  if (!existsSync(way)) return;
  const previous = readlinkSync(way);
  rmSync(way);
  const older = readdirSync(folder).filter((name) => isVersion(name) && compareVersions(name, previous) < 0);
  for (const release of older) await rm(join(folder, release), { recursive: true, force: true });
};
