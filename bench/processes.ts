import { readdirSync, readFileSync } from 'node:fs';

// What the processes of a started program cost, as Linux tells it.

const read = (path: string): string => {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    // It has ended meanwhile.
    return '';
  }
};

/** The process and all that it has started. */
export const processTree = (root: number): number[] => {
  const parents = new Map(
    readdirSync('/proc')
      .filter((name) => /^\d+$/.test(name))
      .map((name) => [Number(name), Number(read(`/proc/${name}/stat`).split(') ')[1]?.split(' ')[1])]),
  );
  const isOurs = (pid: number | undefined): boolean =>
    pid !== undefined && (pid === root || isOurs(parents.get(pid)));
  return [...parents.keys()].filter(isOurs);
};

/** Their memory in MB, shared pages counted once. */
export const memoryOf = (pids: readonly number[]): number =>
  pids.reduce(
    (sum, pid) => sum + Number(/^Pss:\s+(\d+)/m.exec(read(`/proc/${pid}/smaps_rollup`))?.[1] ?? 0),
    0,
  ) / 1024;

/** Milliseconds that each of their threads has worked. */
export const threadTimes = (pids: readonly number[]): Map<string, number> => {
  const times = new Map<string, number>();
  for (const pid of pids) {
    const threads = read(`/proc/${pid}/stat`) && readdirSync(`/proc/${pid}/task`);
    for (const thread of threads) {
      const [user, system] =
        read(`/proc/${pid}/task/${thread}/stat`).split(') ')[1]?.split(' ').slice(11) ?? [];
      times.set(`${pid} ${thread}`, (Number(user) + Number(system)) * 10 || 0);
    }
  }
  return times;
};
