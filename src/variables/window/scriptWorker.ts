import type { HostCalls, ScriptError } from '../script';
import { startEngine } from '../scriptEngine';
import type { HostAnswer, ScriptMessage, ScriptTask } from './scriptThread';
import { Turns, WORKER } from './turns';

// Runs scripts for a page, which waits for them and can end this worker when one takes too long.

addEventListener(
  'message',
  async ({ data }: MessageEvent<SharedArrayBuffer>) => {
    const turns = new Turns(data, WORKER);
    const engine = await startEngine();
    const say = (message: ScriptMessage) => turns.say(JSON.stringify(message), turns.sleep);
    const hear = <T>(): T => JSON.parse(turns.hear(turns.sleep));

    const call = (name: string, args: unknown[]): unknown => {
      say({ call: name, args });
      const { answer, error } = hear<HostAnswer>();
      if (error !== undefined) throw new Error(error);
      return answer;
    };
    const calls = new Proxy({} as HostCalls, {
      get:
        (_, name: string) =>
        (...args: unknown[]) =>
          call(name, args),
    });

    const run = (task: ScriptTask): ScriptMessage => {
      const outcome = () => {
        const { isBroken, isLarge } = engine;
        return { isBroken, isLarge };
      };
      try {
        const left = engine.run({ ...task, calls });
        return { left, ...outcome() };
      } catch (error) {
        const { name, message, line } = error as ScriptError;
        return { error: { name, message, line }, ...outcome() };
      }
    };

    postMessage('ready');
    // It never returns: what the page has to say comes through the shared memory.
    for (;;) say(run(hear<ScriptTask>()));
  },
  { once: true },
);
