// What scripts need to run, and what runs them.

/** What the script's globals ask of the host. */
export interface HostCalls {
  /** Some of the rows as JSON. */
  rows(from: number, count: number): string;
  log(line: string): void;
  formatDate(date: string | undefined, pattern: string | undefined): string;
  existsSync(path: string): boolean;
  /** A number's or a date's text by the method of that name; `options` is the JSON of its arguments. */
  localeText(type: string, method: string, value: number, options: string): string;
}

export interface Script {
  readonly source: string;
  /** What the script sees as its context, as JSON. */
  readonly context: string;
  /** How many rows the script sees as the context's `data`; null when it sees none. */
  readonly rowCount: number | null;
  readonly calls: HostCalls;
  /** How many loops and calls the script may make. */
  readonly stepLimit: number;
  /** In milliseconds. */
  readonly timeLimit: number;
}

/** One sandbox for scripts, which run in it one after another. */
export interface ScriptEngine {
  /** Runs the script to its end and gives its context back as JSON, without the rows it was given. */
  run(script: Script): string | undefined;
  /** The same while everything else goes on. Not every engine can. */
  runAside?(script: Script): Promise<string | undefined>;
  /** Ends the script that runs aside, and the engine with it. */
  stop?(): void;
  /** It can run no more scripts. */
  readonly isBroken: boolean;
  /** It holds much memory, which it never gives back. */
  readonly isLarge: boolean;
  /** Gives its memory back. */
  end(): void;
}

/** Names the failures of scripts that take more than they may. Engines call it so. */
export const OVER_LIMIT = 'InternalError';

export class ScriptError extends Error {
  constructor(
    name: string,
    message: string,
    /** Of the script, counted from 1; of some failures it isn't known. */
    readonly line?: number,
  ) {
    super(message);
    this.name = name;
  }
}
