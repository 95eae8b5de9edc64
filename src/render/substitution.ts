import type { Values } from '../lib/values';
import { ELEMENT_BARCODE, ELEMENT_TEXT, UI_TAB_DESIGN } from '../model/constants';
import type { AppStateRecord, CanvasObjectRecord } from '../model/records';
import { replaceVariablesWithMatches, variableNamesFromString } from '../model/references';
import { HIDE_ON_PRINT_KEY_PRINTED_VALUE } from './hideOnPrint';
import { hasRightToLeft } from './text/readingOrder';
import { withoutMarksInTags, withValueMarks } from './valueMarks';

/** An object's texts with the values of its variables in them. A text that refers to none is as the object has it. */
export interface Substitution {
  readonly text: string;
  /** The same with marks around the values, where letters from right to left would change their order. */
  readonly markedText?: string;
  readonly fillKey: unknown;
  readonly strokeKey: unknown;
  /** What the object's hide-on-print condition tests. */
  readonly hideText: string | undefined;
}

export const isDesignTab = ({ ui }: AppStateRecord): boolean => ui.tabIndex === UI_TAB_DESIGN;

/** Null for an object without variables. */
export const substituteVariables = (
  { type, config, editing }: CanvasObjectRecord,
  values: Values,
  showsEmptyReferences: boolean,
): Substitution | null => {
  const { text, fillKey, strokeKey, hideOnPrintKey } = config;
  const refers = (value: unknown): boolean => variableNamesFromString(value).length > 0;
  if (![text, fillKey, strokeKey, hideOnPrintKey].some(refers)) return null;

  const isText = type === ELEMENT_TEXT;
  const substituted =
    isText && editing
      ? (text ?? '')
      : printedText(
          text ?? '',
          type === ELEMENT_BARCODE ? withoutStyles(text, values) : values,
          isText && showsEmptyReferences,
        );
  const hideText = hideOnPrintKey === HIDE_ON_PRINT_KEY_PRINTED_VALUE ? substituted : hideOnPrintKey;
  return {
    text: substituted,
    ...(isText &&
      !editing &&
      hasRightToLeft(substituted) && {
        markedText: withoutMarksInTags(printedText(text ?? '', withValueMarks(values), showsEmptyReferences)),
      }),
    fillKey: inKey(fillKey, values),
    strokeKey: inKey(strokeKey, values),
    hideText: inKey(hideText, values) as string | undefined,
  };
};

/** With the empty values of a text shown as their references, so that the object can still be seen and picked. */
const printedText = (text: string, values: Values, showsEmptyReferences: boolean): string => {
  const names = variableNamesFromString(text);
  const printed = replaceVariablesWithMatches(text, values, names);
  if (!showsEmptyReferences || names.length === 0 || !WITHOUT_WORDS.test(printed)) return printed;
  return printed === '' ? `{${names.at(-1)}}` : text;
};

/** Styles, line breaks and the blanks between them. Blanks alone count as a text. */
const WITHOUT_WORDS = /^(?! +$)(?:<[^<>]*>|\s)*$/;

/** Kinds of variables that set bold, underlined and raised letters by themselves. A scanner would read their marks. */
const STYLED = /^(?:STRESS|FORMAT|CALC|TV|ALIAS):/;

const withoutStyles = (text: unknown, values: Values): Values =>
  Object.fromEntries(
    variableNamesFromString(text).map((name) => {
      const value = values[name];
      const isStyled = STYLED.test(name) && typeof value === 'string';
      return [name, isStyled ? value.replace(/<\/?[biu^]>/g, '') : value];
    }),
  );

const inKey = (key: unknown, values: Values): unknown =>
  typeof key === 'string'
    ? replaceVariablesWithMatches(key, values, variableNamesFromString(key), false)
    : key;
