import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

/** Starts a program with administrator rights, which Windows asks the user for. What it writes can't be read. */
export const runElevated = (program: string, args: readonly string[]) => {
  const env = { ...process.env, TAVREL_PROGRAM: program, TAVREL_ARGUMENTS: args.map(quoted).join(' ') };
  return promisify(execFile)('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', SCRIPT], {
    env,
  });
};

/** Reads the names from its environment: nothing in them is a command. */
const SCRIPT = `
$started = Start-Process $env:TAVREL_PROGRAM $env:TAVREL_ARGUMENTS -Verb RunAs -Wait -PassThru -ErrorAction Stop
exit $started.ExitCode`;

/** As Windows programs take their command line apart. */
const quoted = (argument: string): string =>
  `"${argument.replace(/(\\*)"/g, '$1$1\\"').replace(/\\+$/, (end) => end + end)}"`;
