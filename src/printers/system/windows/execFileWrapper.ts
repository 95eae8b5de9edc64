import { type ExecFileException, execFile } from 'node:child_process';
import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { runElevated } from './runElevated';

interface RunOptions {
  /** In milliseconds. */
  readonly timeout?: number;
  readonly cwd?: string;
  readonly env?: NodeJS.ProcessEnv;
  /** Asks the user for administrator rights. */
  readonly useSudo?: boolean;
  /** The most that the program may write, in bytes. */
  readonly maxBuffer?: number;
  /** A failure of which the program writes nothing is none. */
  readonly ignoreEmptyError?: boolean;
}

export interface RunResult {
  readonly stdout: string;
  readonly stderr: string;
}

/** A program that prints for us. Its arguments reach it as they are: no command interpreter reads them. */
export class ExecFileWrapper {
  constructor(private readonly path: string) {}

  getExecutablePath(): string {
    return this.path;
  }

  async checkExists(): Promise<boolean> {
    try {
      return (await stat(this.path)).isFile();
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT')
        console.warn(`ExecFileWrapper could not check if executable exists: ${this.path}`, error);
      return false;
    }
  }

  execute(args: readonly string[], options: RunOptions = {}): Promise<RunResult> {
    const { useSudo, ignoreEmptyError, ...others } = options;
    if (useSudo) return this.executeWithSudo(args);
    console.info('ExecFileWrapper executing command:', basename(this.path), args, options);
    return new Promise((resolve, reject) => {
      execFile(this.path, args, others, (error, stdout, stderr) => {
        if (!error || (ignoreEmptyError && stderr.trim() === '')) return resolve({ stdout, stderr });
        this.logFailure(error, { stdout, stderr }, args);
        reject(error);
      });
    });
  }

  async executeWithSudo(args: readonly string[]): Promise<RunResult> {
    console.info('ExecFileWrapper executing with SUDO (elevated privileges):', basename(this.path), args);
    return runElevated(this.path, args);
  }

  private logFailure(error: ExecFileException, output: RunResult, args: readonly string[]): void {
    console.error(`ExecFileWrapper error executing ${this.path}: ${error.message}`, args, output, error.code);
  }
}
