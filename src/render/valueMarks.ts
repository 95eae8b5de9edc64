import type { Values } from '../lib/values';

// Tell where the value of a variable begins and ends in a text. No text holds these characters, and none is printed.

export const VALUE_BEGIN = '\uFDD0';
export const VALUE_END = '\uFDD1';
export const VALUE_MARKS = /[\uFDD0\uFDD1]/g;

export const withValueMarks = (values: Values): Values =>
  Object.fromEntries(
    Object.entries(values).map(([name, value]) => [
      name,
      value === null || value === undefined || value === '' ? value : `${VALUE_BEGIN}${value}${VALUE_END}`,
    ]),
  );

/** A size or colour may be a variable, too. */
export const withoutMarksInTags = (text: string): string =>
  text.replace(/<[^<>]*>/g, (tag) => tag.replace(VALUE_MARKS, ''));
