import { lazyModule } from '../lib/lazyModule';
import { joinPath } from '../lib/paths';
import type { Values } from '../lib/values';
import type { AppStateRecord } from '../model/records';
import { SCRIPT_KEY } from '../model/variableKinds';
import { formatDate, loadDates, parseToDate } from './dates';
import { getScriptContext } from './scriptContext';
import type { HostCalls } from './scriptEngine';
import { scriptHost } from './scriptHost';

const engine = lazyModule('scripts', () => import('./scriptEngine'));

/** Needed before scripts run, and quick once they have. */
export const loadScripts = async (): Promise<void> => {
  const [{ startEngines }] = await Promise.all([engine.load(), loadDates()]);
  await startEngines();
};

export interface ScriptResult {
  readonly result?: unknown;
  /** What the script wrote with `console.log`, a line each. */
  readonly logs: readonly string[];
  readonly [field: string]: unknown;
}

const STEP_LIMIT = 50_000_000;
/** In milliseconds; also ends what takes time without steps, such as filling the memory. */
const TIME_LIMIT = 5000;
const MAX_LOGGED_CHARACTERS = 1_000_000;

/** One user script with the context that it reads and answers in. Each run has a sandbox of its own. */
export class OrvInterpreter {
  /** After a failed run, the lines written before the failure. */
  logs: readonly string[] = [];

  readonly #engine = engine.get();
  readonly #context: Values;
  readonly #source: string;

  constructor(context: Values, source: string) {
    this.#context = context;
    this.#source = source;
  }

  /** Gives the context as the script left it, but for the data rows. Fails with the script's error. */
  runSync({ stepLimit = STEP_LIMIT, timeLimit = TIME_LIMIT } = {}): ScriptResult {
    const { data: rows = null, ...context } = this.#context;
    const logs: string[] = [];
    this.logs = logs;
    const left = this.#engine.runScript({
      source: this.#source,
      context,
      rows,
      calls: hostCalls(this.#context, logs),
      stepLimit,
      timeLimit,
    });
    this.logs = [];
    return { ...Object(left), logs };
  }
}

/** What a script variable prints. */
export const printedScript = (raw: string | null, config: Values, state: AppStateRecord): string | null => {
  if (!config[SCRIPT_KEY]) return raw;
  const interpreter = new OrvInterpreter(getScriptContext('Variable', state), config[SCRIPT_KEY]);
  try {
    return String(interpreter.runSync().result);
  } catch (error) {
    console.warn('interpreterError:', error);
    return 'Error';
  }
};

const hostCalls = ({ data, saved }: Values, logs: string[]): HostCalls => {
  let logged = 0;
  return {
    rows: (from, count) => JSON.stringify(data.slice(from, from + count)),
    log: (line) => {
      logged += line.length + 1;
      if (logged > MAX_LOGGED_CHARACTERS) throw new Error('console.log: too much text');
      console.log(`orv-interpreter console.log(${line})`);
      logs.push(line);
    },
    formatDate: (date, pattern) => formatDate(parseToDate(date ?? null) ?? new Date(), pattern),
    existsSync: (path) =>
      scriptHost().existsSync(path) || (saved ? scriptHost().existsSync(joinPath(saved.dir, path)) : false),
    localeText: (type, method, value, options) => {
      const subject = (type === 'Date' ? new Date(value) : value) as unknown as LocaleTexts;
      const [locales, style] = JSON.parse(options);
      return subject[method]!(locales ?? undefined, style ?? undefined);
    },
  };
};

type LocaleTexts = Readonly<Record<string, (locales?: string, options?: object) => string>>;
