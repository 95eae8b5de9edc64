import type { AppStateRecord } from '../../../model/records';
import { loadDates } from '../../../variables/dates';
import { OVER_LIMIT, type ScriptError } from '../../../variables/script';
import { getScriptContext, type ScriptContextLocation } from '../../../variables/scriptContext';
import { ScriptReplaced } from '../../../variables/scriptPool';
import { OrvInterpreter, restScript } from '../../../variables/scripts';
import { valuesLocale } from '../../../variables/valuesLocale';

export interface ScriptOutcome {
  readonly result?: unknown;
  readonly error?: { readonly message: string; readonly line?: number };
  /** What the script wrote with `console.log`, a line each. */
  readonly logs: readonly string[];
}

interface LiveRun {
  readonly source: string;
  /** Null when a newer run has taken its place. */
  readonly outcome: Promise<ScriptOutcome | null>;
}

let newest: LiveRun | undefined;

/** Runs a script on the window's state while the window goes on. A newer run ends the one before. */
export const runLive = (
  location: ScriptContextLocation,
  state: AppStateRecord,
  source: string,
): Promise<ScriptOutcome | null> => {
  const outcome = run(location, state, source);
  newest = { source, outcome };
  return outcome;
};

const run = async (
  location: ScriptContextLocation,
  state: AppStateRecord,
  source: string,
): Promise<ScriptOutcome | null> => {
  await loadDates();
  const interpreter = new OrvInterpreter(getScriptContext(location, state), source, valuesLocale(state));
  try {
    return await interpreter.runAside();
  } catch (error) {
    if (error instanceof ScriptReplaced) return null;
    const { name, message, line } = error as ScriptError;
    // The label would wait for it as long again.
    if (name === OVER_LIMIT) restScript(source);
    return { error: { message, line }, logs: interpreter.logs };
  }
};

/**
 * Settles when it is known whether the script finds an end, so that the label doesn't have to find out. Resolves with
 * false when a newer text took its place before that.
 */
export const isTried = async (state: AppStateRecord, source: string): Promise<boolean> => {
  if (newest?.source !== source) runLive('Variable', state, source);
  while (newest?.source === source) if (await newest.outcome) return true;
  return false;
};
