// What the letters of a PDF document read as. A font has one letter for several characters that look the same, such as the
// moon of 12月 and the part of other signs that is written so. Browsers tell readers the wrong one, and put it right beside
// each letter, where many readers don't look.

/** The characters of each letter of a font, by its number there: UTF-16 in hexadecimal digits. */
export type LetterTexts = Map<number, string>;

/** How the pages show the letters of one font. */
export interface ShownLetters {
  /** Those that read as the font says. */
  readonly plain: Set<number>;
  /** Those that read as something else. */
  readonly told: LetterTexts;
}

const OPERATIONS =
  /\/ActualText\s*(\((?:\\[\s\S]|[^\\)])*\)|<[\da-f]*>)\s*>>\s*BDC|\b(EMC)\b|\/(\S+)\s+[\d.-]+\s+Tf\b|(\((?:\\[\s\S]|[^\\)])*\)|<[\da-f]+>)/gi;

/** Notes the letters of a drawing. `shownIn` gives the notes of the font with that name, and how many bytes a letter has. */
export const noteLetters = (
  drawing: string,
  shownIn: (font: string) => { readonly bytes: number; readonly shown: ShownLetters } | undefined,
): void => {
  let font: ReturnType<typeof shownIn>;
  let told: string | null = null;
  let under: number[] = [];
  for (const [, actual, end, name, letters] of drawing.matchAll(OPERATIONS)) {
    if (actual !== undefined) {
      told = utf16Of(bytesOf(actual));
      under = [];
    } else if (end) {
      // Of several letters nobody knows which is which.
      if (told && under.length === 1) font?.shown.told.set(under[0]!, told);
      told = null;
    } else if (name !== undefined) font = shownIn(name);
    else if (letters !== undefined && font) {
      const codes = codesOf(bytesOf(letters), font.bytes);
      if (told !== null) under.push(...codes);
      else for (const code of codes) font.shown.plain.add(code);
    }
  }
};

const codesOf = (bytes: Buffer, size: number): number[] =>
  Array.from({ length: Math.floor(bytes.length / size) }, (_, at) => bytes.readUIntBE(at * size, size));

const ESCAPES: Readonly<Record<string, string>> = { n: '\n', r: '\r', t: '\t', b: '\b', f: '\f' };

const bytesOf = (text: string): Buffer => {
  if (text.startsWith('<')) return Buffer.from(text.slice(1, -1), 'hex');
  const content = text
    .slice(1, -1)
    .replace(/\\([0-7]{1,3}|\r\n|[\s\S])/g, (_, escaped: string) =>
      /^[0-7]/.test(escaped)
        ? String.fromCharCode(Number.parseInt(escaped, 8) & 0xff)
        : (ESCAPES[escaped] ?? (/[\r\n]/.test(escaped) ? '' : escaped)),
    );
  return Buffer.from(content, 'latin1');
};

const utf16Of = (text: Buffer): string =>
  text[0] === 0xfe && text[1] === 0xff
    ? text.toString('hex', 2)
    : Array.from(text, (letter) => letter.toString(16).padStart(4, '0')).join('');

/** The texts as a font's own table tells them. */
export const readTexts = (table: string): LetterTexts => {
  const texts: LetterTexts = new Map();
  for (const [, isRange, entries] of table.matchAll(/beginbf(?:char|(range))([\s\S]*?)endbf/g)) {
    const numbers = Array.from(entries!.matchAll(/<([\da-f]+)>/gi), ([, digits]) => digits!);
    for (let at = 0; at < numbers.length; at += isRange ? 3 : 2) {
      const first = Number.parseInt(numbers[at]!, 16);
      const last = isRange ? Number.parseInt(numbers[at + 1]!, 16) : first;
      const text = numbers[isRange ? at + 2 : at + 1] ?? '';
      // Only the last two bytes count on.
      const end = Number.parseInt(text.slice(-4), 16);
      for (let letter = first; letter <= last; letter++)
        texts.set(letter, text.slice(0, -4) + (end + letter - first).toString(16).padStart(4, '0'));
    }
  }
  return texts;
};

/** Letters that always read as something else than the font says get that for their text. */
export const correctTexts = (texts: LetterTexts, { plain, told }: ShownLetters): void => {
  for (const [letter, text] of told) if (!plain.has(letter)) texts.set(letter, text);
};

const MOST_IN_BLOCK = 100;

export const writeTexts = (texts: LetterTexts, bytes: number): string => {
  const code = (letter: number) => `<${letter.toString(16).padStart(2 * bytes, '0')}>`;
  const entries = [...texts].sort(([a], [b]) => a - b).map(([letter, text]) => `${code(letter)} <${text}>\n`);
  const blocks: string[] = [];
  for (let at = 0; at < entries.length; at += MOST_IN_BLOCK) {
    const block = entries.slice(at, at + MOST_IN_BLOCK);
    blocks.push(`${block.length} beginbfchar\n${block.join('')}endbfchar\n`);
  }
  return `/CIDInit /ProcSet findresource begin
12 dict begin
begincmap
/CIDSystemInfo << /Registry (Adobe) /Ordering (UCS) /Supplement 0 >> def
/CMapName /Adobe-Identity-UCS def
/CMapType 2 def
1 begincodespacerange
${code(0)} ${code(256 ** bytes - 1)}
endcodespacerange
${blocks.join('')}endcmap
CMapName currentdict /CMap defineresource pop
end
end`;
};
