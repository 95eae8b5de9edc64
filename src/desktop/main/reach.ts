import { readFileSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import { parse } from 'node:path';
import { wait } from '../../lib/promises';

// A folder on the network can hang: what is asked of it then never ends, and keeps one of the few threads that serve all
// files of this program. So little is asked of each folder at a time, and nothing of one that doesn't answer.

/** How long it may take to say whether the file is there. */
const ANSWER_MS = 5000;
/** How long all of one file may take. */
const TRANSFER_MS = 60_000;
/** Of the threads, one folder gets no more than a quarter. The start script sets their number. */
const MOST_AT_ONCE = Math.max(1, Math.floor((Number(process.env.UV_THREADPOOL_SIZE) || 4) / 4));

/** The folder of this file doesn't answer. */
export class NoAnswer extends Error {
  constructor(path: string) {
    super(`${path} can not be reached: its folder does not answer.`);
  }
}

/** Files that hang together. */
interface Place {
  running: number;
  /** Calls that nobody waits for any more, and that have not ended. */
  silent: number;
  readonly next: (() => void)[];
}

const places = new Map<string, Place>();

/**
 * Works on a user's file; fails within seconds when its folder hangs. Work that goes on after that learns it by the
 * signal, and must not change the file any more.
 */
export const reach = async <T>(path: string, work: (signal: AbortSignal) => Promise<T>): Promise<T> => {
  await inTime(path, ANSWER_MS, () => stat(path).catch(() => null));
  return inTime(path, TRANSFER_MS, work);
};

const inTime = async <T>(
  path: string,
  patience: number,
  work: (signal: AbortSignal) => Promise<T>,
): Promise<T> => {
  const key = placeOf(path);
  const place = places.get(key) ?? { running: 0, silent: 0, next: [] };
  if (place.silent > 0) throw new NoAnswer(path);
  places.set(key, place);
  const givenUp = new AbortController();
  let timer: NodeJS.Timeout | undefined;
  const silence = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      givenUp.abort(new NoAnswer(path));
      reject(givenUp.signal.reason);
    }, patience);
  });
  try {
    return await Promise.race([run(key, place, givenUp.signal, work), silence]);
  } finally {
    clearTimeout(timer);
  }
};

const run = async <T>(
  key: string,
  place: Place,
  givenUp: AbortSignal,
  work: (signal: AbortSignal) => Promise<T>,
): Promise<T> => {
  if (place.running >= MOST_AT_ONCE) await new Promise<void>((go) => place.next.push(go));
  else place.running++;
  let isSilent = false;
  const fallSilent = () => {
    isSilent = true;
    if (place.silent++ === 0) console.warn(`reach: ${key} does not answer`);
  };
  try {
    givenUp.throwIfAborted();
    givenUp.addEventListener('abort', fallSilent, { once: true });
    return await work(givenUp);
  } finally {
    givenUp.removeEventListener('abort', fallSilent);
    if (isSilent && --place.silent === 0) console.info(`reach: ${key} answers again`);
    const next = place.next.shift();
    if (next) next();
    else if (--place.running === 0) places.delete(key);
  }
};

/** The mounted disk or share that holds the file. On the system's own disk only a link can hang, and each by itself. */
export const placeOf = (path: string, mounts = mountPoints()): string => {
  const { root } = parse(path);
  if (process.platform === 'win32') return /^c:/i.test(root) ? path : root.toLowerCase();
  if (process.platform === 'darwin') return /^\/Volumes\/[^/]+/.exec(path)?.[0] ?? path;
  const holds = (mount: string) => mount !== '/' && (path === mount || path.startsWith(`${mount}/`));
  return mounts.filter(holds).sort((a, b) => b.length - a.length)[0] ?? path;
};

/** So long what is mounted counts as the same: orders of other programs follow each other within milliseconds. */
const KNOWN_MS = 1000;
let known = { readAt: Number.NEGATIVE_INFINITY, points: [] as string[] };

const mountPoints = (): readonly string[] => {
  if (process.platform !== 'linux') return [];
  const now = performance.now();
  if (now - known.readAt > KNOWN_MS) known = { readAt: now, points: readMountPoints() };
  return known.points;
};

const readMountPoints = (): string[] => {
  // Asks no disk.
  const lines = readFileSync('/proc/self/mountinfo', 'utf8').split('\n');
  const written = (text: string) =>
    text.replace(/\\([0-7]{3})/g, (_, code) => String.fromCharCode(Number.parseInt(code, 8)));
  return lines.flatMap((line) => written(line.split(' ')[4] ?? '') || []);
};

const END_MS = 1000;

/** Ends the program, also where a file never answers: an ordinary end would wait for it. */
export const endProgram = async (status = 0): Promise<never> => {
  const waitsForFiles = () => process.getActiveResourcesInfo().some((name) => name.startsWith('FSReq'));
  for (let waited = 0; waited < END_MS && waitsForFiles(); waited += 50) await wait(50);
  if (waitsForFiles())
    // The last of all that happens at the end. Supervisors take the first signal for an ordinary end.
    process.once('exit', () => {
      process.removeAllListeners('SIGTERM');
      process.kill(process.pid, status === 0 ? 'SIGTERM' : 'SIGKILL');
    });
  return process.exit(status);
};
