import { readNumber } from '../lib/readNumber';
import type { AppStateRecord, VariableRecord } from '../model/records';
import { variableRecordToCompoundName } from '../model/references';
import { KIND_PREFIX_DATE, SCALE_DEVICE_KEY, TYPED_ELSEWHERE_KEY } from '../model/variableKinds';
import { columnOf } from './columnDates';
import { readDate } from './dates';
import { valuesLocale } from './valuesLocale';

// Somebody types into a design of another language. Whether he writes as he always does, or as he sees it in the design,
// nobody knows: 04/06/2027 is refused where one of the two reads another day.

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

/** Why a typed text can't be read for certain; null where both languages read it alike. */
export const doubtOfTyped = (variable: VariableRecord, state: AppStateRecord): string | null => {
  const { text, locale }: Partial<TypedElsewhere> = variable.config[TYPED_ELSEWHERE_KEY] ?? {};
  const { data, selectedRow } = state.dataImport;
  if (!text || !locale || text !== variable.value) return null;
  if (columnOf(text, variableRecordToCompoundName(variable), data[selectedRow])) return null;
  const own = valuesLocale(state);
  if (variable.kind === KIND_PREFIX_DATE) {
    const now = new Date();
    const [here, there] = [locale, own].map((one) => readDate(text, one, now).value?.getTime());
    return here === there
      ? null
      : `"${text}" can be two days. Please write the year first, or the month as a word.`;
  }
  const [here, there] = [locale, own].map((one) => readNumber(text, one).value);
  if (here === there || here === undefined || there === undefined) return null;
  const [less, more] = [here, there].sort((a, b) => Math.abs(a) - Math.abs(b));
  return `"${text}" is not clear. Please write ${more} or ${less!.toFixed(4)}.`;
};
