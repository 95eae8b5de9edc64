import { createHash, randomUUID } from 'node:crypto';
import {
  access,
  constants,
  type FileHandle,
  open,
  readdir,
  readlink,
  realpath,
  rename,
  rm,
  stat,
  writeFile,
} from 'node:fs/promises';
import { hostname } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { retryOperation } from '../../lib/promises';
import { isAlive } from './processes';

/**
 * Writes a whole file or leaves the old one as it was: beside it first, flushed, then in its place. What was given up
 * meanwhile doesn't take its place any more: a newer one may be there.
 */
export const replaceFile = async (
  path: string,
  data: string | Uint8Array,
  givenUp?: AbortSignal,
): Promise<void> => {
  // A link keeps pointing at the file that it points at now.
  const target = await realpath(path).catch(() => goalOf(path));
  const old = await stat(path).catch(() => null);
  // Nothing takes the place of a device, or of a program that listens there.
  if (old && !old.isFile()) return writeFile(path, data);
  // Who may write in the folder could replace a file that its owner protects.
  if (old) await access(target, constants.W_OK);
  const folder = dirname(target);
  // Short: the name itself may be as long as the system takes.
  const beside = join(folder, `.tavrel-${thisComputer}-${process.pid}-${randomUUID().slice(0, 8)}.tmp`);
  try {
    // Until it has the old one's rights, nobody else may look into it.
    const file = await open(beside, 'wx', old ? 0o600 : undefined);
    try {
      await file.writeFile(data);
      if (old) await takeRights(file, old);
      await file.sync();
    } finally {
      await file.close();
    }
    givenUp?.throwIfAborted();
    // On Windows a virus scanner may hold the old file for a moment.
    await retryOperation(() => rename(beside, target), 50, process.platform === 'win32' ? 10 : 1, 'rename');
  } catch (error) {
    await rm(beside, { force: true });
    throw error;
  }
  removeLeftBehind(folder).catch((error: Error) => console.warn(`replaceFile: ${error.message}`));
};

/** Where a link leads that leads to no file yet. */
const goalOf = async (path: string): Promise<string> =>
  resolve(dirname(path), await readlink(path).catch(() => path));

/** The file stays its owner's and its group's, as far as the system allows that. */
const takeRights = async (
  file: FileHandle,
  { uid, gid, mode }: { uid: number; gid: number; mode: number },
): Promise<void> => {
  if (process.platform !== 'win32')
    await file.chown(uid, gid).catch(() => file.chown(process.getuid!(), gid).catch(() => {}));
  await file.chmod(mode & 0o777);
};

export const thisComputer = createHash('sha256').update(hostname()).digest('hex').slice(0, 8);
const besideName = /^\.tavrel-([0-9a-f]{8})-(\d+)-[0-9a-f]{8}\.tmp$/;
const DAY_MS = 24 * 60 * 60 * 1000;

/** Removes what programs that were killed while they wrote have left in the folder. */
const removeLeftBehind = async (folder: string): Promise<void> => {
  for (const name of await readdir(folder)) {
    const [, computer, pid] = besideName.exec(name) ?? [];
    if (!computer || (computer === thisComputer && isAlive(Number(pid)))) continue;
    const path = join(folder, name);
    // Nobody knows from here which programs run on another computer.
    const isOld = async () => (await stat(path)).mtimeMs < Date.now() - DAY_MS;
    if (computer === thisComputer || (await isOld())) await rm(path, { force: true });
  }
};
