import type { Values } from '../../lib/values';
import {
  conditionLength,
  HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD,
  HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD_PARAM,
  HIDE_ON_PRINT_CONDITION_IS_KEYWORD,
  HIDE_ON_PRINT_CONDITION_KEY,
  HIDE_ON_PRINT_CONDITION_LENGTH_BETWEEN_INC,
  HIDE_ON_PRINT_CONDITION_LENGTH_GREATER_THAN,
  HIDE_ON_PRINT_CONDITION_LENGTH_LESS_THAN,
  HIDE_ON_PRINT_KEY,
  HideOnPrintConditionKeyToHideShowDescriptions,
  HideOnPrintKeyToText,
} from '../../render/hideOnPrint';

/** When an object is printed, as its settings say it. */
export interface VisibilityCondition {
  /** The text that is tested: a variable's reference, or the object's own. */
  readonly subject: string;
  readonly hidesWhenMet: boolean;
  readonly test: string;
  readonly keyword: string;
  readonly length: string;
}

/** In the order in which they are offered. */
export const tests: readonly string[] = [
  HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD,
  HIDE_ON_PRINT_CONDITION_IS_KEYWORD,
  HIDE_ON_PRINT_CONDITION_LENGTH_GREATER_THAN,
  HIDE_ON_PRINT_CONDITION_LENGTH_LESS_THAN,
  HIDE_ON_PRINT_CONDITION_LENGTH_BETWEEN_INC,
];

export const conditionOf = (config: Values): VisibilityCondition => ({
  subject: config[HIDE_ON_PRINT_KEY] ?? '',
  hidesWhenMet: config.hideOnPrintWhen === true,
  test: config[HIDE_ON_PRINT_CONDITION_KEY] ?? HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD,
  keyword: config[HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD_PARAM] ?? '',
  length: conditionLength(config),
});

/** As in "Shown when {NAME} contains "x"". */
export const sentencesOf = (condition: VisibilityCondition): { shown: string; hidden: string } => {
  const { subject, test, hidesWhenMet, keyword, length } = condition;
  const [show, hide] = HideOnPrintConditionKeyToHideShowDescriptions(test, hidesWhenMet, keyword, length);
  const words = HideOnPrintKeyToText(subject);
  return { shown: `Shown when ${words} ${show}`, hidden: `Hidden when ${words} ${hide}` };
};

/** Whether the length or range of a test may be typed so, such as "12" or "2-8". */
export const isLengthText = (text: string): boolean => /^(\d{1,3}(-\d{0,3})?)?$/.test(text);
