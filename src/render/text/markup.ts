import { normalizeColor } from '../colorTexts';
import type { Span } from './readingOrder';

// The tags inside label texts. Pure. Nothing is refused: what is no well-formed markup stays as typed.

export interface InlineStyle {
  readonly bold?: true;
  readonly italic?: true;
  readonly underline?: true;
  readonly linethrough?: true;
  /** Multiplies the text object's font size, whatever the tags around say. */
  readonly fontSizeMultiplier?: number;
  /** In line heights; negative raises. */
  readonly baselineShift?: number;
  readonly fill?: string;
}

export interface StyledRange {
  readonly start: number;
  readonly end: number;
  /** With the styles of the tags around it. */
  readonly style: InlineStyle;
}

export interface InlineTextDocument {
  readonly text: string;
  /** In order and without overlaps; plain text has none. */
  readonly ranges: readonly StyledRange[];
  /** Where the values of variables stand, as far as it is known. */
  readonly values?: readonly Span[];
}

/** More than any cell of a spreadsheet holds. Values come from anywhere, and a window must not stop at one. */
const MOST_CHARACTERS = 50_000;
const TOO_LONG = `This text is longer than ${MOST_CHARACTERS.toLocaleString('en')} characters.`;

export const parseTavrelMarkup = (markup: string | null | undefined): InlineTextDocument => {
  const source = markup ?? '';
  if (source.length > MOST_CHARACTERS) return { text: TOO_LONG, ranges: [] };
  const closes = closesIn(source);
  const spans: { readonly innerEnd: number; readonly end: number; readonly style: InlineStyle }[] = [];
  const ranges: StyledRange[] = [];
  let text = '';
  let at = 0;

  const take = (length: number, plain = source.slice(at, at + length)): void => {
    const style = spans.at(-1)?.style;
    const last = ranges.at(-1);
    const end = text.length + plain.length;
    if (style && last?.style === style && last.end === text.length)
      ranges[ranges.length - 1] = { ...last, end };
    else if (style) ranges.push({ start: text.length, end, style });
    text += plain;
    at += length;
  };

  while (at < source.length) {
    const span = spans.at(-1);
    if (at === span?.innerEnd) {
      at = span.end;
      spans.pop();
      continue;
    }
    const end = span?.innerEnd ?? source.length;
    if (source[at] === '&') {
      const [written, meant] = ESCAPES.find(([sequence]) => source.startsWith(sequence, at)) ?? ['&', '&'];
      take(written.length, meant);
      continue;
    }
    if (source[at] !== '<') {
      take(plainLength(source, at, end));
      continue;
    }
    const tag = readTavrelOpenTag(source, at, end);
    const style = tag && (tag.color === undefined ? styleForTavrelTag(tag.name) : styleForColor(tag.color));
    const innerEnd = style ? (closes.get(at) ?? -1) : -1;
    const spanEnd = innerEnd + `</${tag?.name}>`.length;
    if (innerEnd >= 0 && spanEnd <= end) {
      spans.push({ innerEnd, end: spanEnd, style: { ...span?.style, ...style } });
      at = tag!.end;
    } else {
      take(tag ? tag.end - at : 1);
    }
  }
  return { text, ranges };
};

/** Where the text inside each tag ends, past all tags of the same name in it. */
const closesIn = (source: string): ReadonlyMap<number, number> => {
  const closes = new Map<number, number>();
  const open = new Map<string, number[]>();
  for (const { index, 1: inside = '' } of source.matchAll(TAGS)) {
    const name = inside.replace(/^color\s.*/is, 'color');
    if (name.startsWith('/')) closes.set(open.get(name.slice(1))?.pop() ?? -1, index);
    else if (open.has(name)) open.get(name)!.push(index);
    else open.set(name, [index]);
  }
  return closes;
};

/** Only with a value it is a colour's tag. */
const TAGS = /<(?!color>)([^<>]+)>/g;

const ESCAPES = [
  ['&lt;', '<'],
  ['&gt;', '>'],
  ['&amp;', '&'],
] as const;

const SUPERSCRIPT: InlineStyle = { fontSizeMultiplier: 0.5, baselineShift: -0.35 };
const SUBSCRIPT: InlineStyle = { fontSizeMultiplier: 0.5, baselineShift: 0.35 };
const STYLES: Readonly<Record<string, InlineStyle>> = {
  b: { bold: true },
  i: { italic: true },
  u: { underline: true },
  s: { linethrough: true },
  sup: SUPERSCRIPT,
  '^': SUPERSCRIPT,
  '+': SUPERSCRIPT,
  sub: SUBSCRIPT,
  '-': SUBSCRIPT,
};

const COLOR_TAG = /^color\s+(\S+)$/i;

/** Longer than any tag that means something. */
const MOST_TAG_LENGTH = 100;

/** Sizes and shifts stay below this. */
const MOST = 99;

interface OpenTag {
  readonly name: string;
  readonly color?: string;
  /** After the tag's ">". */
  readonly end: number;
}

const readTavrelOpenTag = (source: string, at: number, end: number): OpenTag | null => {
  const after = source.slice(at + 1, Math.min(at + MOST_TAG_LENGTH, end));
  const length = after.indexOf('>');
  if (length < 0) return null;
  const inside = after.slice(0, length);
  const tagEnd = at + length + 2;
  const color = COLOR_TAG.exec(inside)?.[1];
  if (color !== undefined) return { name: 'color', color, end: tagEnd };
  if (inside === '' || inside.startsWith('/') || /\s/.test(inside)) return null;
  return { name: inside, end: tagEnd };
};

const styleForTavrelTag = (tagName: string): InlineStyle | null => {
  const name = tagName.toLowerCase();
  if (Object.hasOwn(STYLES, name)) return STYLES[name]!;
  if (name.endsWith('x')) {
    const size = Number.parseFloat(name);
    return size > 0 && size < MOST ? { fontSizeMultiplier: size } : null;
  }
  if (name.startsWith('^') && name.endsWith('y')) {
    const shift = Number.parseFloat(name.slice(1));
    return Math.abs(shift) < MOST ? { fontSizeMultiplier: 0.5, baselineShift: shift } : null;
  }
  return null;
};

const styleForColor = (text: string): InlineStyle | null => {
  const fill = normalizeColor(text.replace(/^['"]/, '').replace(/['"]$/, ''));
  return fill === null ? null : { fill };
};

const plainLength = (source: string, at: number, end: number): number => {
  let next = at + 1;
  while (next < end && source[next] !== '<' && source[next] !== '&') next++;
  return next - at;
};
