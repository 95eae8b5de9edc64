/*
 * Runs a user script in a QuickJS sandbox on WebAssembly and gives back the context it leaves, as
 * JSON text. One module serves all runs of an engine, while a run gets its own runtime and
 * context, held by a scope that frees them. The prelude goes first: it takes `call`, the script's
 * way to the host, and returns `search`, which the interrupt handler watches, and `finish`, which
 * writes the text. A `ScriptError` leaves the engine usable; any other error marks it broken, and
 * the caller must replace it.
 */
import variant from '@jitl/quickjs-wasmfile-release-sync';
import {
  newQuickJSWASMModuleFromVariant,
  newVariant,
  type QuickJSContext,
  type QuickJSHandle,
  type QuickJSWASMModule,
  Scope,
} from 'quickjs-emscripten-core';
import { OVER_LIMIT, type Script, type ScriptEngine, ScriptError } from './script';
import { SCRIPT_PRELUDE, SCRIPT_WITH_ENDS } from './scriptPrelude';

// Large: import it through scriptPool.ts, which loads it when a script is first needed.

const MAX_SEARCH_MS = 1000;
const MAX_STACK_BYTES = 256 * 1024;
/** 16 MB to begin with, 192 MB at most: more rows than fit into that can't be read in the time of a script. */
const MEMORY_PAGES = { initial: 256, maximum: 3072 };
/**
 * WebAssembly memory grows but never shrinks, so one greedy script leaves its engine large for
 * good.
 */
const MAX_KEPT_BYTES = 64 * 1024 * 1024;
/**
 * Each check outside a search counts as this many steps, so a limit of 50,000,000 is passed at
 * check 5,001.
 */
const STEPS_BETWEEN_CHECKS = 10_000;

// Node has it too, but its types don't say so.
declare const WebAssembly: { readonly Memory: new (pages: typeof MEMORY_PAGES) => never };

export const startEngine = async (): Promise<ScriptEngine> => {
  const wasm = await newQuickJSWASMModuleFromVariant(
    newVariant(variant, { wasmMemory: async () => new WebAssembly.Memory(MEMORY_PAGES) }),
  );
  let isBroken = false;
  return {
    get isBroken() {
      return isBroken;
    },
    get isLarge() {
      return wasm.getWasmMemory().buffer.byteLength > MAX_KEPT_BYTES;
    },
    end: () => {},
    run: (script) => {
      const scope = new Scope();
      try {
        const left = runIn(wasm, scope, script);
        scope.dispose();
        return left;
      } catch (error) {
        if (error instanceof ScriptError) {
          scope.dispose();
          throw error;
        }
        // Data or source nested too deeply for the engine's own stack. It can't even tidy up after that.
        isBroken = true;
        throw new ScriptError(OVER_LIMIT, 'stack overflow');
      }
    },
  };
};

/**
 * The scope frees in reverse order, so handles go before their context and the context before its
 * runtime.
 */
const runIn = (engine: QuickJSWASMModule, scope: Scope, script: Script): string | undefined => {
  const runtime = scope.manage(engine.newRuntime());
  runtime.setMaxStackSize(MAX_STACK_BYTES);
  const vm = scope.manage(runtime.newContext());
  let reason: string | undefined;

  // An interrupted script reports just that it was interrupted; the reason kept by the handler
  // says why, so it takes precedence.
  const checkLimits = () => {
    if (reason) throw new ScriptError(OVER_LIMIT, reason);
  };
  const fail = (handle: QuickJSHandle): never => {
    const error = vm.dump(scope.manage(handle));
    checkLimits();
    const line = /\bscript:(\d+)/.exec(error?.stack)?.[1];
    throw new ScriptError(
      error?.name ?? 'Error',
      String(error?.message ?? error),
      line === undefined ? undefined : Number(line),
    );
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
      scope.manage(vm.newString(script.context)),
      script.rowCount === null ? vm.null : scope.manage(vm.newNumber(script.rowCount)),
    ),
  );
  const search = scope.manage(vm.getProp(tools, 'search'));
  const finish = scope.manage(vm.getProp(tools, 'finish'));

  const findReason = limits(vm, search, script);
  // Set after the prelude, which supplies `search`, so the prelude's own work doesn't count
  // towards the limits.
  runtime.setInterruptHandler(() => {
    reason = findReason();
    return reason !== undefined;
  });
  value(vm.evalCode(script.source, 'script', { type: 'global' }));
  // What follows an `await` runs only when the host asks for it; without this, a result set there
  // would be missing.
  const jobs = runtime.executePendingJobs();
  if (jobs.error) fail(jobs.error);
  // A promise keeps to itself why it failed.
  checkLimits();
  const left = value(vm.evalCode('context'));
  // A failure here isn't final: the second try below can write a context that holds itself.
  const text = vm.callFunction(finish, vm.undefined, left);
  if (!text.error) return vm.dump(value(text));
  text.error.dispose();
  checkLimits();
  return vm.dump(value(vm.callFunction(finish, vm.undefined, left, value(vm.evalCode(SCRIPT_WITH_ENDS)))));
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
    // A running search has a number above 0 and is bound by its own time instead of by steps.
    if (number === 0) steps += STEPS_BETWEEN_CHECKS;
    else if (now - searchStart > MAX_SEARCH_MS) {
      return `RegExp Timeout: ${vm.getProp(search, 'pattern').consume(vm.getString)}`;
    }
    if (steps > stepLimit) return `Script stopped after ${stepLimit} steps`;
    return now - start > timeLimit ? `Script stopped after ${timeLimit / 1000} seconds` : undefined;
  };
};
