import { joinPath } from '../lib/paths';
import type { Values } from '../lib/values';
import type { AppStateRecord } from '../model/records';
import { SCRIPT_KEY } from '../model/variableKinds';
import { formatDate, loadDates, parseToDate } from './dates';
import { type HostCalls, OVER_LIMIT, type Script } from './script';
import { getScriptContext } from './scriptContext';
import { scriptHost } from './scriptHost';
import { runScript, runScriptAside, startEngines } from './scriptPool';
import { valuesLocale } from './valuesLocale';

/** Needed before scripts run, and quick once they have. */
export const loadScripts = async (): Promise<void> => {
  await Promise.all([startEngines(), loadDates()]);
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

  readonly #context: Values;
  readonly #source: string;
  readonly #locale: string | undefined;

  /** The locale is the one in which the texts of dates were typed. */
  constructor(context: Values, source: string, locale?: string) {
    this.#context = context;
    this.#source = source;
    this.#locale = locale;
  }

  /** Gives the context as the script left it, but for the data rows. Fails with the script's error. */
  runSync(limits?: Partial<Limits>): ScriptResult {
    return this.#finish(runScript(this.#begin(limits)));
  }

  /** The same while the window goes on. Fails with `ScriptReplaced` when another script is run so meanwhile. */
  async runAside(limits?: Partial<Limits>): Promise<ScriptResult> {
    return this.#finish(await runScriptAside(this.#begin(limits)));
  }

  #begin({ stepLimit = STEP_LIMIT, timeLimit = TIME_LIMIT }: Partial<Limits> = {}): Script {
    const { data: rows = null, ...context } = this.#context;
    const logs: string[] = [];
    this.logs = logs;
    return {
      source: this.#source,
      context: JSON.stringify(context),
      rowCount: rows?.length ?? null,
      calls: hostCalls(this.#context, logs, this.#locale),
      stepLimit,
      timeLimit,
    };
  }

  #finish(left: string | undefined): ScriptResult {
    const { logs } = this;
    this.logs = [];
    return { ...(left && JSON.parse(left)), logs };
  }
}

type Limits = Pick<Script, 'stepLimit' | 'timeLimit'>;

/** Scripts that took more than they may, and until when they aren't tried again: each label would wait for them. */
const resting = new Map<string, number>();
const REST_MS = 60_000;

/** Spares the window a script that is known to find no end. */
export const restScript = (source: string): void => {
  resting.set(source, performance.now() + REST_MS);
};

/** What a script variable prints. */
export const printedScript = (raw: string | null, config: Values, state: AppStateRecord): string | null => {
  const source: string = config[SCRIPT_KEY];
  if (!source) return raw;
  if (performance.now() < (resting.get(source) ?? 0)) return 'Error';
  const interpreter = new OrvInterpreter(getScriptContext('Variable', state), source, valuesLocale(state));
  try {
    return String(interpreter.runSync().result);
  } catch (error) {
    console.warn('interpreterError:', error);
    if ((error as Error).name === OVER_LIMIT) restScript(source);
    return 'Error';
  }
};

const hostCalls = ({ data, saved }: Values, logs: string[], locale?: string): HostCalls => {
  let logged = 0;
  return {
    rows: (from, count) => JSON.stringify(data.slice(from, from + count)),
    log: (line) => {
      logged += line.length + 1;
      if (logged > MAX_LOGGED_CHARACTERS) throw new Error('console.log: too much text');
      console.log(`orv-interpreter console.log(${line})`);
      logs.push(line);
    },
    formatDate: (date, pattern) => formatDate(parseToDate(date ?? null, locale) ?? new Date(), pattern),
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
