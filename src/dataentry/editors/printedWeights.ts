/*
 * Finds what a weight variable prints for the shown row, and how the same weight would read in
 * each other unit. The printed text is taken from the values already worked out; the alternatives
 * come from resolving a copy of the variable once for each unit.
 */
import type { Values } from '../../lib/values';
import type { VariableRecord } from '../../model/records';
import { variableRecordToCompoundName } from '../../model/references';
import { WEIGHT_SHOW_UNIT_KEY, WEIGHT_TO_UNIT_KEY, WEIGHT_UNITS } from '../../model/variableKinds';
import { resolveVariableValue } from '../../variables/variableValue';
import { INVALID_WEIGHT, NEGATIVE_WEIGHT } from '../../variables/weight';
import { useAppStore } from '../../widgets/appStore';
import { usePrintedValues } from '../usePrintedValues';

interface PrintedWeights {
  readonly printed: string;
  /** The same weight as it would print in each unit; none when it is no weight. */
  readonly inUnits: readonly { readonly key: string; readonly text: string }[];
}

/** What a weight prints for the shown row, without its tare. */
export const usePrintedWeights = (variable: VariableRecord, config: Values): PrintedWeights => {
  const { getState } = useAppStore();
  const values = usePrintedValues();
  const printed = values?.[variableRecordToCompoundName(variable)] ?? '';
  // An empty text and the two marker texts are no weight that could be converted.
  const isWeight = printed !== '' && printed !== INVALID_WEIGHT && printed !== NEGATIVE_WEIGHT;
  if (!values || !isWeight || !config[WEIGHT_TO_UNIT_KEY]) return { printed, inUnits: [] };
  const inUnits = WEIGHT_UNITS.flatMap((key) => {
    // Only the target unit differs in the copy, so the other print settings apply to the examples
    // too.
    const inUnit = { ...variable, config: { ...config, [WEIGHT_TO_UNIT_KEY]: key } };
    const text = resolveVariableValue(inUnit, getState(), values);
    if (!text) return [];
    // When the unit isn't printed, it is added for the menu: "5" becomes "5 (lb)".
    return [{ key, text: config[WEIGHT_SHOW_UNIT_KEY] ? text : `${text} (${key})` }];
  });
  return { printed, inUnits };
};
