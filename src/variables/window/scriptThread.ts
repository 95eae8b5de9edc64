import { type Script, type ScriptEngine, ScriptError } from '../script';
import { newTurns, PAGE, Turns } from './turns';

/** What the page gives its worker to run. */
export type ScriptTask = Omit<Script, 'calls'>;

/** What the worker says: what it needs of the page, or how the script ended. */
export type ScriptMessage =
  | { readonly call: string; readonly args: readonly unknown[] }
  | {
      readonly left?: string;
      readonly error?: { readonly name: string; readonly message: string };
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

  const run = ({ calls, ...task }: Script): string | undefined => {
    const end = performance.now() + task.timeLimit + GRACE_MS;
    const wait = (isMine: () => boolean): void => {
      while (!isMine()) if (performance.now() > end) throw new ScriptError('Error', stopped(task));
    };
    const ask = (value: ScriptTask | HostAnswer): ScriptMessage => {
      turns.say(JSON.stringify(value), wait);
      return JSON.parse(turns.hear(wait));
    };
    let message = ask(task);
    while ('call' in message) message = ask(answerOf(calls, message.call, message.args));
    state = message;
    if (message.error) throw new ScriptError(message.error.name, message.error.message);
    return message.left;
  };

  return {
    get isBroken() {
      return state.isBroken;
    },
    get isLarge() {
      return state.isLarge;
    },
    run: (script) => {
      state = { isBroken: true, isLarge: true };
      try {
        return run(script);
      } finally {
        if (state.isBroken) worker.terminate();
      }
    },
  };
};

const stopped = ({ timeLimit }: ScriptTask): string => `Script stopped after ${timeLimit / 1000} seconds`;

const answerOf = (calls: Script['calls'], name: string, args: readonly unknown[]): HostAnswer => {
  try {
    const call = calls[name as keyof typeof calls] as (...values: readonly unknown[]) => unknown;
    return { answer: call(...args) };
  } catch (error) {
    return { error: (error as Error).message };
  }
};
