import variant from '@jitl/quickjs-wasmfile-release-sync';
import {
  newQuickJSWASMModuleFromVariant,
  newVariant,
  type QuickJSContext,
  type QuickJSHandle,
  type QuickJSWASMModule,
  Scope,
} from 'quickjs-emscripten-core';
import { SCRIPT_PRELUDE } from './scriptPrelude';

// Large: import it through scripts.ts, which loads it when a script is first needed.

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
  /** Plain data of which the script sees a copy. */
  readonly context: object;
  /** The rows that the script sees as the context's `data`. */
  readonly rows: readonly unknown[] | null;
  readonly calls: HostCalls;
  /** How many loops and calls the script may make. */
  readonly stepLimit: number;
  /** In milliseconds. */
  readonly timeLimit: number;
}

const MAX_SEARCH_MS = 1000;
const MAX_STACK_BYTES = 256 * 1024;
/** 16 MB to begin with, 256 MB at most. */
const MEMORY_PAGES = { initial: 256, maximum: 4096 };
const MAX_KEPT_BYTES = 64 * 1024 * 1024;
const STEPS_BETWEEN_CHECKS = 10_000;

/** Runs the script to its end and gives its context back as plain data, without the rows it was given. */
export const runScript = (script: Script): unknown => {
  const engine = engines[0];
  if (!engine) throw new Error('Scripts start again after a failure');
  const scope = new Scope();
  try {
    const text = runIn(engine, scope, script);
    tidyUp(engine, scope);
    return text === undefined ? undefined : JSON.parse(text);
  } catch (error) {
    if (error instanceof ScriptError) {
      tidyUp(engine, scope);
      throw error;
    }
    // Data or source nested too deeply for the engine's own stack. It can't even tidy up after that.
    replaceEngine();
    throw new ScriptError('InternalError', 'stack overflow');
  }
};

const tidyUp = (engine: QuickJSWASMModule, scope: Scope) => {
  scope.dispose();
  // An engine never gives back the memory that it took.
  if (engines.length > 1 && engine.getWasmMemory().buffer.byteLength > MAX_KEPT_BYTES) replaceEngine();
};

const replaceEngine = () => {
  engines.shift();
  void startEngines();
};

/** The first one runs scripts; the next one takes its place when a script breaks it. */
const engines: QuickJSWASMModule[] = [];
let starting: Promise<void> | undefined;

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

// Node has it too, but its types don't say so.
declare const WebAssembly: { readonly Memory: new (pages: typeof MEMORY_PAGES) => never };

const startEngine = () =>
  newQuickJSWASMModuleFromVariant(
    newVariant(variant, { wasmMemory: async () => new WebAssembly.Memory(MEMORY_PAGES) }),
  );

class ScriptError extends Error {
  constructor(name: string, message: string) {
    super(message);
    this.name = name;
  }
}

const runIn = (engine: QuickJSWASMModule, scope: Scope, script: Script): string | undefined => {
  const runtime = scope.manage(engine.newRuntime());
  runtime.setMaxStackSize(MAX_STACK_BYTES);
  const vm = scope.manage(runtime.newContext());
  let reason: string | undefined;

  const checkLimits = () => {
    if (reason) throw new ScriptError('Error', reason);
  };
  const fail = (handle: QuickJSHandle): never => {
    const error = vm.dump(scope.manage(handle));
    checkLimits();
    throw new ScriptError(error?.name ?? 'Error', String(error?.message ?? error));
  };
  const value = (result: ReturnType<QuickJSContext['evalCode']>): QuickJSHandle =>
    result.error ? fail(result.error) : scope.manage(result.value);

  const calls = script.calls as unknown as Readonly<Record<string, (...args: unknown[]) => unknown>>;
  const call = vm.newFunction('call', (...handles) => {
    const [name, ...args] = handles.map((handle) => vm.dump(handle));
    const answer = calls[name]!(...args);
    if (typeof answer === 'string') return vm.newString(answer);
    return answer ? vm.true : vm.false;
  });
  const prelude = value(vm.evalCode(SCRIPT_PRELUDE));
  const tools = value(
    vm.callFunction(
      prelude,
      vm.undefined,
      scope.manage(call),
      scope.manage(vm.newString(JSON.stringify(script.context))),
      script.rows ? scope.manage(vm.newNumber(script.rows.length)) : vm.null,
    ),
  );
  const search = scope.manage(vm.getProp(tools, 'search'));
  const finish = scope.manage(vm.getProp(tools, 'finish'));

  const findReason = limits(vm, search, script);
  runtime.setInterruptHandler(() => {
    reason = findReason();
    return reason !== undefined;
  });
  value(vm.evalCode(script.source, 'script', { type: 'global' }));
  const jobs = runtime.executePendingJobs();
  if (jobs.error) fail(jobs.error);
  // A promise keeps to itself why it failed.
  checkLimits();
  return vm.dump(value(vm.callFunction(finish, vm.undefined, value(vm.evalCode('context')))));
};

/** Gives at every check why the script must stop, if it must. `search` tells of the running regular expression. */
const limits = (
  vm: QuickJSContext,
  search: QuickJSHandle,
  { stepLimit, timeLimit }: Script,
): (() => string | undefined) => {
  const start = performance.now();
  let steps = 0;
  let searchNumber = 0;
  let searchStart = start;
  return () => {
    const now = performance.now();
    const number = vm.getProp(search, 'number').consume(vm.getNumber);
    if (number !== searchNumber) {
      searchNumber = number;
      searchStart = now;
    }
    if (number === 0) steps += STEPS_BETWEEN_CHECKS;
    else if (now - searchStart > MAX_SEARCH_MS) {
      return `RegExp Timeout: ${vm.getProp(search, 'pattern').consume(vm.getString)}`;
    }
    if (steps > stepLimit) return `Script stopped after ${stepLimit} steps`;
    return now - start > timeLimit ? `Script stopped after ${timeLimit / 1000} seconds` : undefined;
  };
};
