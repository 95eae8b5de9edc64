import { readCount } from '../../lib/readNumber';
import type { CanvasRecord, VariableRecord } from '../../model/records';
import {
  HIDE_ON_FORM_KEY,
  isCounter,
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_CALC,
  KIND_PREFIX_KV,
  KIND_PREFIX_LIST,
  KIND_PREFIX_LOOKUP,
  KIND_PREFIX_PATH,
  KIND_PREFIX_SCRIPT,
  KIND_PREFIX_SYS,
} from '../../model/variableKinds';

// Which variables somebody types who only fills in a form.

const computedKinds: ReadonlySet<string | null> = new Set([
  KIND_PREFIX_SYS,
  KIND_PREFIX_PATH,
  KIND_PREFIX_SCRIPT,
  KIND_PREFIX_LOOKUP,
  KIND_PREFIX_KV,
  KIND_PREFIX_ALIAS,
]);

const isTypedInForm = (variable: VariableRecord): boolean =>
  variable.inUse &&
  !computedKinds.has(variable.kind) &&
  (variable.kind !== KIND_PREFIX_CALC || isCounter(variable)) &&
  !variable.config[HIDE_ON_FORM_KEY];

/** Whether the variable's value comes from outside: typed, of a data row, or from a scale that the form hides. */
export const isGiven = ({ kind }: VariableRecord): boolean =>
  kind !== KIND_PREFIX_CALC && !computedKinds.has(kind);

/** In the user's order. */
export const filteredVariables = ({ variablesCached }: CanvasRecord): readonly VariableRecord[] =>
  variablesCached.filter(isTypedInForm);

/** What the next label has of its own. */
export const clearableVariables = (shown: readonly VariableRecord[]): readonly VariableRecord[] =>
  shown.filter(
    (variable) => variable.kind !== KIND_PREFIX_LIST && !variable.dataBacked && !isCounter(variable),
  );

/** The number of copies or sets that a variable holds, as far as it can be told before the print. */
export const amountIn = (variables: readonly VariableRecord[], name: string, locale: string): string => {
  const variable = variables.find((entry) => entry.name === name);
  const number = variable && !variable.kind ? readCount(variable.value, locale).value : null;
  return String(number ?? 'TBD');
};
