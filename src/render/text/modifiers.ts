import type { Values } from '../../lib/values';
import { pickedPlaces } from '../../variables/format';
import { VALUE_BEGIN, VALUE_END, VALUE_MARKS } from '../valueMarks';
import { type InlineStyle, type InlineTextDocument, parseTavrelMarkup, type StyledRange } from './markup';
import type { Span } from './readingOrder';

// What a text object shows for a text, by the object's settings. Pure.

/** What prints of a text whose variables are replaced. Capitals are the same whatever the computer's language. */
export const printedDocument = (text: string, config: Values): InlineTextDocument => {
  const written = parseTavrelMarkup(config.capitalize ? text.toUpperCase() : text);
  const document = withoutValueMarks(written);
  const printed = withoutEmptyLines(pickCharacters(document, config), config);
  return printed.text === document.text ? { ...printed, values: document.values } : printed;
};

/** Without private-use characters and pictographs, which fonts draw as boxes. */
export const safeText = (text: string): string =>
  text.replace(/[\u{E000}-\u{F8FF}\u{1F300}-\u{1F5FF}]/gu, '');

export const NBSP = '\u00A0';

export const convertToNonBreaking = <Text extends string | null>(text: Text) =>
  (text?.replaceAll(' ', NBSP) ?? null) as Text;

export const convertToBreaking = <Text extends string | null>(text: Text) =>
  (text?.replaceAll(NBSP, ' ') ?? null) as Text;

/** Those that can be seen are counted: the tags of a bold text are none of them. */
const pickCharacters = (document: InlineTextDocument, { substring }: Values): InlineTextDocument => {
  if (!substring) return document;
  const places = pickedPlaces(document.text, substring);
  const styles = new Array<InlineStyle | undefined>(document.text.length);
  for (const { start, end, style } of document.ranges) styles.fill(style, start, end);
  return {
    text: places.map((place) => document.text[place]).join(''),
    ranges: places.flatMap((place, start): StyledRange[] => {
      const style = styles[place];
      return style ? [{ start, end: start + 1, style }] : [];
    }),
  };
};

const withoutValueMarks = (document: InlineTextDocument): InlineTextDocument => {
  if (!document.text.includes(VALUE_BEGIN) && !document.text.includes(VALUE_END)) return document;
  const values: Span[] = [];
  let begin: number | null = null;
  for (const [marks, { index, 0: mark }] of [...document.text.matchAll(VALUE_MARKS)].entries()) {
    const at = index - marks;
    if (mark === VALUE_END && begin !== null) values.push({ start: begin, end: at });
    begin = mark === VALUE_BEGIN ? at : null;
  }
  return values.length > 0 ? { ...cut(document, VALUE_MARKS), values } : cut(document, VALUE_MARKS);
};

const EMPTY_LINES = /(?<=^|[\n\r\u2028\u2029])\n+/g;
const EMPTY_LINES_IGNORING_PUNCTUATION = /(?<=^|[\n\r\u2028\u2029])[\s,.?\\/~!#$%^&*()\-_=+{}[\]|`@]+/g;

const withoutEmptyLines = (document: InlineTextDocument, config: Values): InlineTextDocument => {
  if (!config.removeEmptyLines) return document;
  const pattern = config.removeEmptyLinesIgnorePunct ? EMPTY_LINES_IGNORING_PUNCTUATION : EMPTY_LINES;
  // Data brings CR LF, whose second half would count as an empty line.
  return [/\r(?=\n)/g, pattern, /\n$/g].reduce(cut, document);
};

const cut = ({ text, ranges }: InlineTextDocument, pattern: RegExp): InlineTextDocument => {
  const cuts = Array.from(text.matchAll(pattern), ({ index, 0: { length } }) => ({ index, length }));
  const moved = (position: number): number =>
    cuts.reduce((at, { index, length }) => at - Math.max(0, Math.min(length, position - index)), position);
  return {
    text: text.replace(pattern, ''),
    ranges: ranges
      .map(({ start, end, style }): StyledRange => ({ start: moved(start), end: moved(end), style }))
      .filter(({ start, end }) => end > start),
  };
};
