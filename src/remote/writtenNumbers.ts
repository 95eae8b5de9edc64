import { quotedRuns } from './quotedRuns';

/**
 * Serials, batches and prices that JSON would change: 395212345678901238, 007, 1E5 and 12.50. Not 1.250: as a text, half of
 * Europe would read a thousand.
 */
const CHANGED_NUMBER =
  /(?<![\w$.+-])[+-]?(?![1-9]\d{0,2}\.\d\d0(?!\d))(?:0\d+|\d{16,}|\d+e\d+|0x[\da-f]+|\d+\.\d*0)(?![\w$.+-])(?!\s*:)/gi;

/** Some programs write whole numbers so. */
const WHOLE = /^[+-]?\d+\.0$/;

/** Of the command itself, not of a label: what stands before such a number. */
const COUNTED = /(?:copies|sets|skip|tuneX|tuneY)["']?\s{0,9}:\s{0,9}$/;
const LONGEST_NAME = 30;

/** JSON text in which such numbers are texts, so that labels show them as they were written. */
export const withWrittenNumbers = (text: string): string => {
  const quoted = (from: number, to?: number) =>
    text.slice(from, to).replace(CHANGED_NUMBER, (number, at: number) => {
      const before = text.slice(Math.max(0, from + at - LONGEST_NAME), from + at);
      return WHOLE.test(number) || COUNTED.test(before) ? number : `"${number}"`;
    });
  let written = '';
  let from = 0;
  for (const [start, end] of quotedRuns(text)) {
    written += quoted(from, start) + text.slice(start, end);
    from = end;
  }
  return written + quoted(from);
};
