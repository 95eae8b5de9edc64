import type { AppStateRecord, VariableRecord } from '../model/records';
import { variableRecordToCompoundName } from '../model/references';
import {
  ALIAS_INPUT_1_KEY,
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_CALC,
  KIND_PREFIX_LOOKUP,
  KIND_PREFIX_SCRIPT,
  KIND_PREFIX_SYS,
  KIND_PREFIX_WEIGHT,
} from '../model/variableKinds';
import { rawVariableValue, resolveVariableValue } from './variableValue';

/** Printed values by compound name; most kinds also give their raw value under the bare name. */
export type PrintedValues = Record<string, string | null>;

/** What every variable of the design prints; the variables already hold the values of the row to print. */
export const multipassVariableValueMap = (state: AppStateRecord): PrintedValues => {
  const values: PrintedValues = {};
  for (const { includes, bareValue } of passes) {
    for (const variable of state.canvasRecord.present.variables) {
      if (!includes(variable.kind ?? '')) continue;
      const bare = bareValue?.(variable);
      if (bare !== undefined) values[variable.name] = bare;
      if (variable.kind)
        values[variableRecordToCompoundName(variable)] = resolveVariableValue(variable, state, values);
    }
  }
  return values;
};

interface Pass {
  includes(kind: string): boolean;
  bareValue?(variable: VariableRecord): string | null | undefined;
}

const kinds = (...included: string[]) => ({ includes: (kind: string) => included.includes(kind) });

const readsOtherVariables = kinds(
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_WEIGHT,
  KIND_PREFIX_CALC,
  KIND_PREFIX_LOOKUP,
  KIND_PREFIX_SCRIPT,
);

const weights: Pass = { ...kinds(KIND_PREFIX_WEIGHT), bareValue: rawVariableValue };

/** Each pass reads what the ones before it wrote. */
const passes: readonly Pass[] = [
  {
    includes: (kind) => !readsOtherVariables.includes(kind),
    bareValue: (variable) => (variable.kind === KIND_PREFIX_SYS ? undefined : rawVariableValue(variable)),
  },
  {
    ...kinds(KIND_PREFIX_ALIAS),
    bareValue: (variable) => variable.config[ALIAS_INPUT_1_KEY] || rawVariableValue(variable),
  },
  weights,
  // Once more, so that a weight finds the tare that stands after it.
  weights,
  kinds(KIND_PREFIX_CALC, KIND_PREFIX_LOOKUP),
  kinds(KIND_PREFIX_SCRIPT),
];
