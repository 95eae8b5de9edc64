/** The last digit of article numbers and of all others that the same agencies give out. */
export const checkDigit = (digits: string): number => {
  const weighted = [...digits].reverse().map((digit, at) => Number(digit) * (at % 2 ? 1 : 3));
  return (10 - (weighted.reduce((sum, value) => sum + value, 0) % 10)) % 10;
};

/** How many digits a whole number has. */
const lengths: Readonly<Record<string, number>> = { upca: 12, upce: 8, ean8: 8, ean13: 13, itf14: 14 };

/**
 * Tables leave out the zero at a number's beginning, and people the check digit at its end. Tells of a number that may lack
 * either how it can be read: one of the two is another product.
 */
export const twoReadings = ({
  bcid,
  text,
}: {
  readonly bcid: string;
  readonly text: string;
}): string | null => {
  const [, digits = ''] = /^([1-9]\d*)(?: \d+)?$/.exec(text.trim()) ?? [];
  const length = lengths[bcid];
  if (!length || digits.length !== length - 1) return null;
  const withCheck = (number: string) => number + checkDigit(bcid === 'upce' ? expandedUpc(number) : number);
  const withZero = `0${digits}`;
  if (withCheck(withZero.slice(0, -1)) !== withZero) return null;
  return `"${digits}" can be read in two ways. Please write all ${length} digits, "${withZero}" or "${withCheck(digits)}".`;
};

/** The number that a short one stands for, without its check digit. */
const expandedUpc = (digits: string): string => {
  const [system, one, two, three, four, five, last] = digits;
  if (Number(last) < 3) return `${system}${one}${two}${last}0000${three}${four}${five}`;
  if (last === '3') return `${system}${one}${two}${three}00000${four}${five}`;
  if (last === '4') return `${system}${one}${two}${three}${four}00000${five}`;
  return `${system}${one}${two}${three}${four}${five}0000${last}`;
};
