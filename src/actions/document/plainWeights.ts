import { clearNumbers } from '../../lib/readNumber';
import type { AppSavedRecord, CanvasRecord, VariableRecord } from '../../model/records';
import { KIND_PREFIX_WEIGHT, WEIGHT_PLAIN_VALUE } from '../../model/variableKinds';
import { mapVariables } from '../../model/variableUpkeep';

/** Weights that were typed before designs had a language keep their meaning: "1.234 kg" is no ton in German. */
export const withPlainWeights = ({ canvasRecord, labelConfig }: AppSavedRecord): CanvasRecord =>
  labelConfig.valuesLocale ? canvasRecord : mapVariables(canvasRecord, plain);

const plain = (variable: VariableRecord): VariableRecord => {
  const { kind, value, dataBacked, config } = variable;
  const isUnclear = typeof value === 'string' && clearNumbers(value) !== value;
  return kind === KIND_PREFIX_WEIGHT && !dataBacked && isUnclear
    ? { ...variable, config: { ...config, [WEIGHT_PLAIN_VALUE]: value } }
    : variable;
};
