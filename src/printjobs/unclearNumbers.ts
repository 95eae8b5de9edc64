import { PLAIN, readNumber } from '../lib/readNumber';
import type { Values } from '../lib/values';
import type { CanvasRecord, VariableRecord } from '../model/records';
import { variableMeantBy, variableNamesFromString } from '../model/references';
import { KIND_PREFIX_CALC, KIND_PREFIX_WEIGHT, SETTINGS_NAMING_VARIABLES } from '../model/variableKinds';

/**
 * Why a program's label can't be worked out; null when it can. The language of the design is that of whoever typed its
 * values. A program may write 1.250 in it, or one and a quarter: as a text that is the same, but not as a weight or price.
 */
export const unclearNumber = (design: CanvasRecord, given: Values, locale: string): string | null => {
  for (const { name } of calculatedWith(design)) {
    const text = given[name];
    if (typeof text !== 'string' || !/^[^.,]*[1-9]\d{0,2}\.\d{3}(?![\d.,])/.test(text)) continue;
    const [written] = /\d+\.\d+/.exec(text)!;
    if (readNumber(text, locale).value === readNumber(text, PLAIN).value) continue;
    return `${name}: "${text}" is not clear. Please send ${written.replace('.', '')} or ${written}0.`;
  }
  return null;
};

/** Weights that the label shows, and what goes into its calculations. */
const calculatedWith = ({ objects, variables }: CanvasRecord): Set<VariableRecord> => {
  const calculated = new Set<VariableRecord>();
  const seen = new Set<VariableRecord>();
  const visit = (name: string, isNumber: boolean): void => {
    const variable = variableMeantBy(name, variables);
    if (!variable) return;
    if (isNumber || variable.kind === KIND_PREFIX_WEIGHT) calculated.add(variable);
    if (seen.has(variable)) return;
    seen.add(variable);
    const counts = variable.kind === KIND_PREFIX_CALC || variable.kind === KIND_PREFIX_WEIGHT;
    for (const key of SETTINGS_NAMING_VARIABLES)
      if (variable.config[key]) visit(variable.config[key], counts);
  };
  for (const { config } of objects)
    for (const name of variableNamesFromString(config.text)) visit(name, false);
  return calculated;
};
