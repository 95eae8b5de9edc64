import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { until } from './tavrel';

/** Servers stand where only some users look. */
export const PATH = `${process.env.PATH}:/usr/sbin`;

/** Only the administrator may lay folders over others. */
export const canMount = (): boolean => spawnSync('unshare', ['--mount', 'true']).status === 0;

/** Starts a program and waits until it says that it is ready. */
export const runProgram = async (
  command: string,
  args: readonly string[],
  readyText = '',
  env: NodeJS.ProcessEnv = {},
): Promise<ChildProcess> => {
  const child = spawn(command, args, {
    env: { ...process.env, PATH, ...env },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  let output = '';
  for (const stream of [child.stdout, child.stderr])
    stream.on('data', (text) => {
      output += text;
    });
  await until(
    async () => output.includes(readyText),
    `${command} does not start`,
    () => output,
  );
  return child;
};

/** The PDF files of a folder in the order of their names, once there are so many. */
export const printedFiles = (folder: string, count: number): Promise<string[]> =>
  until(async () => {
    const files = readdirSync(folder).filter((file) => file.endsWith('.pdf'));
    return files.length >= count && files.sort().map((file) => join(folder, file));
  }, `Not ${count} jobs printed`);
