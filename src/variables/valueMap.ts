import type { AppStateRecord, VariableRecord } from '../model/records';
import { variableMetaForCompoundName, variableRecordToCompoundName } from '../model/references';
import {
  ALIAS_INPUT_1_KEY,
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_CALC,
  KIND_PREFIX_LOOKUP,
  KIND_PREFIX_SCRIPT,
  KIND_PREFIX_SYS,
  KIND_PREFIX_WEIGHT,
  WEIGHT_TARE_KEY,
} from '../model/variableKinds';
import { withoutStyles } from './format';
import { rawVariableValue, resolveVariableValue } from './variableValue';

/** Printed values by compound name; most kinds also give their raw value under the bare name. */
export type PrintedValues = Record<string, string | null>;

/** What every variable of the design prints; the variables already hold the values of the row to print. */
export const multipassVariableValueMap = (state: AppStateRecord): PrintedValues => {
  const { variables } = state.canvasRecord.present;
  const values: PrintedValues = {};
  /** The same as calculations and weights read them. */
  const numbers: PrintedValues = {};
  for (const { includes, bareValue } of passes(variables)) {
    for (const variable of variables) {
      if (!includes(variable.kind ?? '')) continue;
      const bare = bareValue?.(variable);
      if (bare !== undefined) values[variable.name] = numbers[variable.name] = bare;
      if (!variable.kind) continue;
      const name = variableRecordToCompoundName(variable);
      values[name] = resolveVariableValue(
        variable,
        state,
        readsTexts.includes(variable.kind) ? values : numbers,
      );
      numbers[name] = numberValue(variable, values[name], state, numbers);
    }
  }
  return values;
};

/** The value before it got another decimal mark, raised cents or a prefix. */
const numberValue = (
  variable: VariableRecord,
  printed: string | null,
  state: AppStateRecord,
  numbers: PrintedValues,
): string | null => {
  const config = withoutStyles(variable.config);
  const isSame = config === variable.config && variable.kind !== KIND_PREFIX_ALIAS;
  return isSame ? printed : resolveVariableValue({ ...variable, config }, state, numbers);
};

const readsTexts: readonly string[] = [KIND_PREFIX_ALIAS, KIND_PREFIX_LOOKUP];

/** A weight may have its tare from a table or a script, which otherwise come after it. */
const computedTares = (variables: readonly VariableRecord[]): string[] =>
  variables
    .filter(({ kind }) => kind === KIND_PREFIX_WEIGHT)
    .map(({ config }) => variableMetaForCompoundName(config[WEIGHT_TARE_KEY])?.kind ?? '')
    .filter((kind) => [...calculated, KIND_PREFIX_SCRIPT].includes(kind));

interface Pass {
  includes(kind: string): boolean;
  bareValue?(variable: VariableRecord): string | null | undefined;
}

const kinds = (...included: string[]): Pass => ({ includes: (kind: string) => included.includes(kind) });

const calculated = [KIND_PREFIX_CALC, KIND_PREFIX_LOOKUP];
const readOthers = kinds(...calculated, KIND_PREFIX_ALIAS, KIND_PREFIX_WEIGHT, KIND_PREFIX_SCRIPT);

/**
 * Each pass reads what the ones before it wrote. Weights come twice, so that one finds the tare that stands after it, and
 * aliases after each kind that they can name.
 */
const passes = (variables: readonly VariableRecord[]): readonly Pass[] => {
  const computed = kinds(...computedTares(variables));
  return [
    ...[plain, aliases, computed, weights, weights],
    ...[aliases, calculations, aliases, scripts, aliases],
  ];
};

const plain: Pass = {
  includes: (kind) => !readOthers.includes(kind),
  bareValue: (variable) => (variable.kind === KIND_PREFIX_SYS ? undefined : rawVariableValue(variable)),
};
const aliases: Pass = {
  ...kinds(KIND_PREFIX_ALIAS),
  bareValue: (variable) => variable.config[ALIAS_INPUT_1_KEY] || rawVariableValue(variable),
};
const weights: Pass = { ...kinds(KIND_PREFIX_WEIGHT), bareValue: rawVariableValue };
const calculations: Pass = kinds(...calculated);
const scripts: Pass = kinds(KIND_PREFIX_SCRIPT);
