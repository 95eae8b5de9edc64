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
  const sections = withQuotedTexts(code).split(/;(?=(?:[^"]*"[^"]*")*[^"]*$)/);
  const writers = sections.map((section) => sectionWriter(section, signs));
  if (writers.length === 1) return writers[0]!;
  const conditions = sections.map((section) => /\[[<>=][^\]]*\]/.exec(section)?.[0] ?? '');
  const numbered = sections
    .map((section, at) => `${conditions[at]}"${at}"${section.includes('@') ? '@' : ''}`)
    .join(';');
  /** All others keep the minus. */
  const isForNegatives = (at: number) =>
    conditions[at] ? /^\[<=?0/.test(conditions[at]) : at === 1 && (sections.length > 2 || !conditions[0]);
  return (value) => {
    const at = Number(SSF.format(numbered, value));
    return writers[at]!(isForNegatives(at) ? Math.abs(value) : value);
  };
};

const sectionWriter = (section: string, signs: NumberSigns): ((value: number) => string) => {
  if (/^(?:general|@)$/i.test(section)) return (value) => writeGeneral(value, signs);
  const places = section.replace(/"[^"]*"|\[[^\]]*\]/g, '');
  if (!/[0#?]/.test(places))
    return (value) => {
      const general = quoted(writeGeneral(value, signs));
      return withShownTexts(SSF.format(section.replace(/general|@/i, general), value));
    };
  const decimals = (/\.([0#?]+)/.exec(places)?.[1]?.length ?? 0) + (places.includes('%') ? 2 : 0);
  const isScaled = /E[+-]|\//i.test(places);
  // The library doesn't know "#,##0.##": the last places get zeros, and lose them again.
  const [optional = '', least = ''] = /\.(0*)[#?][0#?]*/.exec(section) ?? [];
  const filled = section.replace(optional, optional.replace(/[#?]/g, '0'));
  const lastZeros = new RegExp(`(\\.\\d{${least.length}}\\d*?)0+(?!\\d)`);
  const [last, others] = signs.groupSizes;
  const groupEnd = new RegExp(`\\B(?=(?:\\d{${others}})*\\d{${last}}$)`, 'g');
  return (value) => {
    // 2.9749999999999996 is 2.975 to people.
    const text: string = SSF.format(filled, isScaled ? value : roundToPrecision(value, decimals) || value);
    return withShownTexts(
      (optional ? text.replace(lastZeros, '$1') : text).replace(/\d+(?:,\d{3})+|\./g, (part) =>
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
