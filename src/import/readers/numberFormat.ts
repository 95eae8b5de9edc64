import { roundToPrecision, toFixedText } from '../../lib/numbers';
import type { Part, Section } from './formatCode';

/** The system's signs in numbers. */
export interface NumberSigns {
  readonly decimal: string;
  readonly group: string;
  /** How many digits stand in the last group, and in those before it. */
  readonly groupSizes: readonly [last: number, others: number];
}

/** Writes numbers as a spreadsheet does. They are given without their sign. */
export const numberWriter = ({ parts }: Section, signs: NumberSigns): ((value: number) => string) => {
  const layout = layoutOf(parts);
  const { decimals, percents, thousands } = layout;
  const powerLayout = { whole: layout.power, isGrouped: false };
  const point = parts.findIndex(({ kind, text }) => kind === 'sign' && text === '.');
  return (value) => {
    const scaled = percents + thousands > 0 ? rounded15(value * 100 ** percents) / 1000 ** thousands : value;
    const { mantissa, exponent } = layout.hasExponent
      ? scientific(scaled, layout.whole.length, decimals.length)
      : { mantissa: scaled, exponent: 0 };
    const [whole = '', fraction = ''] = toFixedText(
      roundToPrecision(mantissa, decimals.length),
      decimals.length,
    ).split('.');
    const shown = whole === '0' ? '' : whole;
    const digits = [
      ...wholeDigits(shown, layout, signs),
      ...decimalDigits(fraction, decimals),
      ...(layout.hasExponent ? wholeDigits(String(Math.abs(exponent)), powerLayout, signs) : []),
    ];
    let next = 0;
    let text = '';
    for (const [index, part] of parts.entries()) {
      if (part.kind === 'digit') text += digits[next++];
      else if (part.kind !== 'sign') text += part.text;
      // Without a place before the point, all digits stand there.
      else if (index === point) text += (layout.whole.length > 0 ? '' : shown) + signs.decimal;
      else if (part.text.startsWith('E')) text += exponentSign(part.text, exponent);
      else if (part.text !== ',') text += part.text;
    }
    return text;
  };
};

const rounded15 = (value: number): number => Number(value.toPrecision(15));

const exponentSign = (sign: string, exponent: number): string => {
  if (exponent < 0) return 'E-';
  return sign === 'E+' ? sign : 'E';
};

interface Layout {
  /** The places for digits before the point, after it, and in the power of ten. */
  readonly whole: readonly string[];
  readonly decimals: readonly string[];
  readonly power: readonly string[];
  readonly isGrouped: boolean;
  /** Commas behind the digits: each leaves out three of them. */
  readonly thousands: number;
  readonly percents: number;
  readonly hasExponent: boolean;
}

const layoutOf = (parts: readonly Part[]): Layout => {
  const code = parts
    .filter(({ kind }) => kind === 'digit' || kind === 'sign')
    .map(({ text }) => text)
    .join('');
  const [, number = '', power] = /^(.*?)(?:E[+-](.*))?$/.exec(code) ?? [];
  const point = number.includes('.') ? number.indexOf('.') : number.length;
  const places = (text: string) => text.match(/[0#?]/g) ?? [];
  return {
    whole: places(number.slice(0, point)),
    decimals: places(number.slice(point)),
    power: places(power ?? ''),
    isGrouped: /[0#?],+[0#?]/.test(number.slice(0, point)),
    thousands: (/[0#?](,+)(?=[^,0#?]*$)/.exec(number)?.[1] ?? '').length,
    percents: number.split('%').length - 1,
    hasExponent: power !== undefined,
  };
};

/** With several places before the point, the power is a multiple of their number: 12.3E+06. */
const scientific = (value: number, places: number, decimals: number) => {
  if (value === 0) return { mantissa: 0, exponent: 0 };
  const step = Math.max(1, places);
  const digits = value.toExponential(Math.min(decimals + step - 1, 14));
  const exponent = Math.floor(Number(digits.split('e')[1]) / step) * step;
  return { mantissa: rounded15(value / 10 ** exponent), exponent };
};

/** What stands at each place. The first one takes the digits that have none. */
const wholeDigits = (
  digits: string,
  { whole: places, isGrouped }: Pick<Layout, 'whole' | 'isGrouped'>,
  { group, groupSizes: [last, others] }: NumberSigns,
): string[] => {
  const at = (fromRight: number, place = '#'): string => {
    const digit = fromRight < digits.length ? digits.at(-1 - fromRight)! : EMPTY[place]!;
    const endsGroup = fromRight >= last && (fromRight - last) % others === 0;
    return isGrouped && endsGroup && digit.trim() ? digit + group : digit;
  };
  return places.map((place, index) => {
    const fromRight = places.length - 1 - index;
    let text = at(fromRight, place);
    if (index === 0) for (let more = fromRight + 1; more < digits.length; more++) text = at(more) + text;
    return text;
  });
};

/** What a place shows without a digit. */
const EMPTY: Readonly<Record<string, string>> = { '0': '0', '#': '', '?': ' ' };

const decimalDigits = (digits: string, places: readonly string[]): string[] => {
  const used = digits.replace(/0+$/, '').length;
  return places.map((place, index) => (index < used ? digits[index]! : EMPTY[place]!));
};
