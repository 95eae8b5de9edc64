import type { Script, ScriptEngine } from './script';

/** The first one runs scripts; the next one takes its place when a script breaks it. */
const engines: ScriptEngine[] = [];
let starting: Promise<void> | undefined;

let startEngine = async (): Promise<ScriptEngine> => (await import('./scriptEngine')).startEngine();

/** Pages run scripts beside themselves. Called once when a process starts. */
export const setEngineStarter = (start: typeof startEngine): void => {
  startEngine = start;
};

/** Settles when scripts can run. */
export const startEngines = (): Promise<void> => {
  starting ??= fillEngines().finally(() => {
    starting = undefined;
  });
  return starting;
};

const fillEngines = async () => {
  while (engines.length < 2) engines.push(await startEngine());
};

/** Gives what the script left, as JSON. */
export const runScript = (script: Script): string | undefined => {
  const [engine] = engines;
  if (!engine) throw new Error('Scripts start again after a failure');
  try {
    return engine.run(script);
  } finally {
    if (engine.isBroken || (engine.isLarge && engines.length > 1)) {
      engines.shift();
      engine.end();
      void startEngines();
    }
  }
};

/** A newer script has taken the place of one that ran aside. */
export class ScriptReplaced extends Error {}

let aside: Promise<ScriptEngine> | undefined;
let running: ScriptEngine | undefined;
let newest: Script | undefined;

/** Runs a script while everything else goes on: one at a time, of which a newer one ends the one before. */
export const runScriptAside = async (script: Script): Promise<string | undefined> => {
  newest = script;
  if (running) {
    running.stop?.();
    running = aside = undefined;
  }
  aside ??= startEngine();
  const started = aside;
  const engine = await started;
  if (script !== newest) throw new ScriptReplaced();
  running = engine;
  try {
    return await (engine.runAside ?? engine.run)(script);
  } catch (error) {
    throw script === newest ? error : new ScriptReplaced();
  } finally {
    if (running === engine) running = undefined;
    if (engine.isBroken || engine.isLarge) {
      engine.end();
      if (aside === started) aside = undefined;
    }
  }
};
