// The codes in which spreadsheets keep how a cell shows its value: '#,##0.00 "€";[Red]-0', 'dd/mm/yyyy'.

export type PartKind =
  /** Shown as it is. */
  | 'text'
  /** A place for a digit: 0, # or ?. */
  | 'digit'
  /** A part of a date or a time, in small letters: "yyyy", "[h]", "am/pm". */
  | 'date'
  /** Signs with a meaning of their own: . , % / : E+ E- @ */
  | 'sign'
  | 'general';

export interface Part {
  readonly kind: PartKind;
  readonly text: string;
}

/** A code may have one for positive numbers, one for negative ones, one for zero and one for texts. */
export interface Section {
  readonly parts: readonly Part[];
  /** Such as "<100". */
  readonly condition?: string;
  /** The language and calendar that the code asks for, as a hexadecimal number or as a name such as "de-DE". */
  readonly language?: string;
}

const PART =
  /"([^"]*)"?|\\(.)|_(.)|\*.|\[([^\]]*)\]|(general)|(am\/pm|a\/p|上午\/下午|yy*|m+|d+|h+|s+|g+|a{3,4}|b{2,4}|ee?(?![+-]))|(e[+-]|[.,%@/:])|([0#?])|(;)|(.)/gisu;

export const readFormatCode = (code: string): readonly Section[] => {
  const sections: { parts: Part[]; condition?: string; language?: string }[] = [{ parts: [] }];
  for (const found of code.matchAll(PART)) {
    const [, quoted, escaped, gap, inBrackets, general, date, sign, digit, end, other] = found;
    const section = sections.at(-1)!;
    const add = (kind: PartKind, text: string) => section.parts.push({ kind, text });
    if (end) sections.push({ parts: [] });
    else if (general) add('general', '');
    else if (date) add('date', date.toLowerCase());
    else if (sign) add('sign', sign.toUpperCase());
    else if (digit) add('digit', digit);
    // As wide as that character.
    else if (gap) add('text', ' ');
    else if (inBrackets !== undefined) {
      const [, symbol, language] = /^\$([^-]*)(?:-(.*))?$/s.exec(inBrackets) ?? [];
      if (symbol) add('text', symbol);
      if (language) section.language ??= language;
      if (/^(h+|m+|s+)$/i.test(inBrackets)) add('date', `[${inBrackets.toLowerCase()}]`);
      if (/^[<>=]/.test(inBrackets)) section.condition = inBrackets;
    } else add('text', quoted ?? escaped ?? other ?? '');
  }
  return sections;
};

export const isDateSection = ({ parts }: Section): boolean => parts.some(({ kind }) => kind === 'date');

/** The section that shows a number, and whether a negative one keeps its sign there. */
export const sectionFor = (
  sections: readonly Section[],
  value: number,
): { readonly section: Section; readonly isSigned: boolean } => {
  const numeric = sections.slice(0, 3);
  const [first, second, third] = numeric;
  if (numeric.some(({ condition }) => condition)) {
    const index = numeric.findIndex(({ condition }) => !condition || holds(condition, value));
    const section = numeric[index] ?? numeric.at(-1)!;
    return { section, isSigned: value < 0 && !/^<=?-?0*$/.test(section.condition ?? '') };
  }
  if (value < 0 && second) return { section: second, isSigned: false };
  return { section: value === 0 && third ? third : first!, isSigned: value < 0 };
};

const holds = (condition: string, value: number): boolean => {
  const [, sign, limit] = /^([<>=]+)(.*)$/.exec(condition) ?? [];
  const distance = value - Number(limit);
  if (sign === '<>') return distance !== 0;
  return (
    (sign!.includes('=') && distance === 0) ||
    (sign!.includes('<') && distance < 0) ||
    (sign!.includes('>') && distance > 0)
  );
};
