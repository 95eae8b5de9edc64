import { OVER_LIMIT, type Script, type ScriptEngine, ScriptError } from '../script';
import { newTurns, PAGE, Turns } from './turns';

/** What the page gives its worker to run. */
export type ScriptTask = Omit<Script, 'calls'>;

/** What the worker says: what it needs of the page, or how the script ended. */
export type ScriptMessage =
  | { readonly call: string; readonly args: readonly unknown[] }
  | {
      readonly left?: string;
      readonly error?: { readonly name: string; readonly message: string; readonly line?: number };
      readonly isBroken: boolean;
      readonly isLarge: boolean;
    };

export interface HostAnswer {
  readonly answer?: unknown;
  readonly error?: string;
}

/** The engine ends most scripts itself in time and knows why. Some of its own steps take minutes. */
const GRACE_MS = 500;

/**
 * Starts an engine in a worker. The page waits for each script as if it ran it itself, but no longer than the script
 * may take: then the worker ends, whatever it does.
 */
export const startScriptThread = async (): Promise<ScriptEngine> => {
  const memory = newTurns();
  const turns = new Turns(memory, PAGE);
  const worker = new Worker(new URL('./scriptWorker.ts', import.meta.url), { type: 'module' });
  await new Promise<void>((ready, failed) => {
    worker.onmessage = () => ready();
    worker.onerror = ({ message }) => failed(new Error(`scriptWorker: ${message}`));
    worker.postMessage(memory);
  });
  let state = { isBroken: false, isLarge: false };
  /** The page waits for pieces of a long text, but not for ever. */
  const spinUntil = (end: number, task: ScriptTask) => (isMine: () => boolean) => {
    while (!isMine()) if (performance.now() > end) throw new ScriptError(OVER_LIMIT, tooLong(task));
  };

  const run = ({ calls, ...task }: Script): string | undefined => {
    const wait = spinUntil(performance.now() + task.timeLimit + GRACE_MS, task);
    const ask = (value: ScriptTask | HostAnswer): ScriptMessage => {
      turns.say(JSON.stringify(value), wait);
      return JSON.parse(turns.hear(wait));
    };
    let message = ask(task);
    while ('call' in message) message = ask(answerOf(calls, message.call, message.args));
    return conclude(message);
  };

  const runAside = async ({ calls, ...task }: Script): Promise<string | undefined> => {
    const end = performance.now() + task.timeLimit + GRACE_MS;
    const wait = spinUntil(end, task);
    const ask = async (value: ScriptTask | HostAnswer): Promise<ScriptMessage> => {
      turns.say(JSON.stringify(value), wait);
      const isMine = await Promise.race([turns.whenMine(end - performance.now()), stopped]);
      if (!isMine) throw new ScriptError(OVER_LIMIT, tooLong(task));
      return JSON.parse(turns.hear(wait));
    };
    let message = await ask(task);
    while ('call' in message) message = await ask(answerOf(calls, message.call, message.args));
    return conclude(message);
  };

  const conclude = (message: Exclude<ScriptMessage, { readonly call: string }>): string | undefined => {
    state = message;
    const { error } = message;
    if (error) throw new ScriptError(error.name, error.message, error.line);
    return message.left;
  };

  let stop = () => {};
  const stopped = new Promise<false>((resolve) => {
    stop = () => resolve(false);
  });
  /** A worker that has not answered will not answer the next time either. */
  const unanswered = { isBroken: true, isLarge: true };

  return {
    get isBroken() {
      return state.isBroken;
    },
    get isLarge() {
      return state.isLarge;
    },
    run: (script) => {
      state = unanswered;
      return run(script);
    },
    runAside: (script) => {
      state = unanswered;
      return runAside(script);
    },
    stop,
    end: () => worker.terminate(),
  };
};

const tooLong = ({ timeLimit }: ScriptTask): string => `Script stopped after ${timeLimit / 1000} seconds`;

const answerOf = (calls: Script['calls'], name: string, args: readonly unknown[]): HostAnswer => {
  try {
    const call = calls[name as keyof typeof calls] as (...values: readonly unknown[]) => unknown;
    return { answer: call(...args) };
  } catch (error) {
    return { error: (error as Error).message };
  }
};
