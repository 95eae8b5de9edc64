import { SSF } from '@e965/xlsx';
import { roundToPrecision } from '../../lib/numbers';

/** The system's signs in numbers. */
export interface NumberSigns {
  readonly decimal: string;
  readonly group: string;
  /** How many digits stand in the last group, and in those before it. */
  readonly groupSizes: readonly [last: number, others: number];
}

/** Writes numbers as a spreadsheet does. The library knows the American signs only. */
export const numberWriter = (code: string, signs: NumberSigns): ((value: number) => string) => {
  if (/^(?:general|@)$/i.test(code)) return (value) => writeGeneral(value, signs);
  const plain = withQuotedTexts(code);
  const places = plain.replace(/"[^"]*"/g, '');
  if (!/[0#?]/.test(places))
    return (value) => {
      const general = quoted(writeGeneral(value, signs));
      return withShownTexts(SSF.format(plain.replace(/general|@/i, general), value));
    };
  const decimals = (/\.([0#?]+)/.exec(places)?.[1]?.length ?? 0) + (places.includes('%') ? 2 : 0);
  const isScaled = /E[+-]|\//i.test(places);
  const [last, others] = signs.groupSizes;
  const groupEnd = new RegExp(`\\B(?=(?:\\d{${others}})*\\d{${last}}$)`, 'g');
  return (value) => {
    // 2.9749999999999996 is 2.975 to people.
    const text: string = SSF.format(plain, isScaled ? value : roundToPrecision(value, decimals) || value);
    return withShownTexts(
      text.replace(/\d+(?:,\d{3})+|\./g, (part) =>
        part === '.' ? signs.decimal : part.replaceAll(',', '').replace(groupEnd, signs.group),
      ),
    );
  };
};

/** Whole numbers are shown whole: an article number is no 4.00638E+12. */
export const writeGeneral = (value: number, { decimal }: NumberSigns): string =>
  Number.isInteger(value) && Math.abs(value) < 1e15
    ? String(value)
    : SSF.format('General', value).replace('.', decimal);

/** "kg", \k, [$€-407], and signs that the library takes for others. */
const TEXT = /"([^"]*)"|\\(.)|\[\$([^\]-]*)[^\]]*\]|(上午\/下午|[_*].)|([^\0-\x7f]|(?<=[0#?])-)/gs;

/** The code with all its texts in quotes. Their points and commas aren't those of a number. */
export const withQuotedTexts = (code: string): string =>
  code.replace(TEXT, (_, given, escaped, currency, sign, letter) =>
    sign ? sign : quoted(given ?? escaped ?? currency ?? letter),
  );

export const quoted = (text: string): string =>
  text && `"${text.replaceAll('.', POINT).replaceAll(',', COMMA)}"`;

export const withShownTexts = (text: string): string => text.replaceAll(POINT, '.').replaceAll(COMMA, ',');

const POINT = '\ue000';
const COMMA = '\ue001';
