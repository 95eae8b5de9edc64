import type { AppStateRecord, VariableRecord } from '../model/records';
import { SCALE_DEVICE_KEY, TYPED_ELSEWHERE_KEY } from '../model/variableKinds';
import { valuesLocale } from './valuesLocale';

// Somebody types into a design of another language: 04/06/2027 is the day that he means by it.

interface TypedElsewhere {
  readonly text: string;
  readonly locale: string;
}

/** The variable with a text that was typed here, and with the language of this computer where the design has another one. */
export const withTypedText = (variable: VariableRecord, state: AppStateRecord): VariableRecord => {
  const { value, config } = variable;
  const { [TYPED_ELSEWHERE_KEY]: before, ...others } = config;
  const { locale } = state.settings;
  const isOfTwo =
    typeof value === 'string' &&
    /\d[/.,-]\d/.test(value) &&
    !config[SCALE_DEVICE_KEY] &&
    Boolean(locale) &&
    locale !== valuesLocale(state);
  if (isOfTwo) return { ...variable, config: { ...others, [TYPED_ELSEWHERE_KEY]: { text: value, locale } } };
  return before ? { ...variable, config: others } : variable;
};

/** The variable with what is known of its text where that was typed, in an earlier version of the design. */
export const withTypedTextOf = (
  variable: VariableRecord,
  earlier: readonly VariableRecord[],
): VariableRecord => {
  const typed = earlier.find(({ name }) => name === variable.name)?.config[TYPED_ELSEWHERE_KEY];
  return typed && typed.text === variable.value
    ? { ...variable, config: { ...variable.config, [TYPED_ELSEWHERE_KEY]: typed } }
    : variable;
};

/** The language in which a variable's text was typed, where the design has another one. */
export const typedLocale = ({ value, config }: Pick<VariableRecord, 'value' | 'config'>): string | null => {
  const typed: TypedElsewhere | undefined = config[TYPED_ELSEWHERE_KEY];
  return typed && typed.text === value ? typed.locale : null;
};
