/*
 * Shows one input for the value that the chosen test needs. The test picks a row of the parameters
 * table, which names the setting to write, the label and perhaps a check. Text that fails the
 * check never reaches change, so the input keeps its old value.
 */
import {
  HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD,
  HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD_PARAM,
  HIDE_ON_PRINT_CONDITION_IS_KEYWORD,
  HIDE_ON_PRINT_CONDITION_LENGTH_BETWEEN_INC,
  HIDE_ON_PRINT_CONDITION_LENGTH_GREATER_THAN,
  HIDE_ON_PRINT_CONDITION_LENGTH_LESS_THAN,
  HIDE_ON_PRINT_CONDITION_LENGTH_PARAM,
} from '../../render/hideOnPrint';
import { LabeledInput } from '../../widgets/LabeledInput';
import type { ObjectFormProps } from '../objectPanel';
import { conditionOf, isLengthText } from './condition';

interface Parameter {
  readonly setting: string;
  readonly label: string;
  readonly placeholder: string;
  /**
   * Sees the whole text at each keystroke, so unfinished input has to pass: "2-" is accepted on
   * the way to "2-8", "1234" is not.
   */
  readonly accepts?: (text: string) => boolean;
}

const keyword: Parameter = {
  setting: HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD_PARAM,
  label: 'Keyword',
  placeholder: 'Optional',
};
const length: Parameter = {
  setting: HIDE_ON_PRINT_CONDITION_LENGTH_PARAM,
  label: 'Length',
  placeholder: '0',
  accepts: isLengthText,
};

/**
 * Tests of one group share a setting, so a typed keyword or length stays when the test changes
 * within the group.
 */
const parameters: Readonly<Record<string, Parameter>> = {
  [HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD]: keyword,
  [HIDE_ON_PRINT_CONDITION_IS_KEYWORD]: keyword,
  [HIDE_ON_PRINT_CONDITION_LENGTH_GREATER_THAN]: length,
  [HIDE_ON_PRINT_CONDITION_LENGTH_LESS_THAN]: length,
  [HIDE_ON_PRINT_CONDITION_LENGTH_BETWEEN_INC]: { ...length, label: 'Range', placeholder: '1-5' },
};

/** What the test compares with. */
export const ConditionParameter = ({ config, change }: ObjectFormProps) => {
  const parameter = parameters[conditionOf(config).test];
  if (!parameter) return null;
  const { setting, label, placeholder, accepts } = parameter;
  return (
    <LabeledInput
      leftLabel={label}
      placeholder={placeholder}
      value={config[setting] ?? ''}
      onChange={({ currentTarget: { value } }) => (accepts?.(value) ?? true) && change(setting, value)}
    />
  );
};
