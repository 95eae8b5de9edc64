import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';

/** Whether a process of that number runs, whoever started it. */
export const isAlive = (pid: number): boolean => {
  if (!pid) return false;
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
};

/** The moment at which a process began, in the system's words: numbers are given again to other processes. */
export const beginOf = (pid: number): string => {
  try {
    if (process.platform !== 'linux')
      return execFileSync('ps', ['-o', 'lstart=', '-p', String(pid)], { encoding: 'utf8' }).trim();
    const status = readFileSync(`/proc/${pid}/stat`, 'latin1');
    // Its name, which may hold anything, ends with the last bracket.
    const ticks = status.slice(status.lastIndexOf(')')).split(' ')[20];
    return `${ticks} ${readFileSync('/proc/sys/kernel/random/boot_id', 'utf8').trim()}`;
  } catch {
    return '';
  }
};
