// Texts of SVG labels in scripts that most fonts lack: each run of such characters gets a font that has them.

type Script = 'han' | 'hangul' | 'kana' | null;

const scripts: readonly (readonly [Exclude<Script, null>, RegExp])[] = [
  ['hangul', /[\u1100-\u11FF\uAC00-\uD7AF]/],
  ['kana', /[\u3040-\u30FF\uFF65-\uFF9F]/],
  ['han', /[\u2E80-\u2FFF\u3400-\u9FFF\uF900-\uFAFF]/],
];

const families = { han: 'Noto Sans Sc', hangul: 'Noto Sans Kr', kana: 'Noto Sans Jp' };

const scriptOf = (character: string): Script =>
  scripts.find(([, range]) => range.test(character))?.[0] ?? null;

/** Gives every run of Chinese, Japanese or Korean characters its font family; other texts stay as they are. */
export const remapCjkTspans = (svg: string): string => {
  let rewritten = 0;
  const result = svg.replace(/<tspan([^>]*)>([^<]*)<\/tspan>/g, (span, attributes: string, text: string) => {
    const runs = runsOf(text);
    if (runs.every(({ script }) => script === null)) return span;
    rewritten++;
    return runs
      .map(({ script, text }, i) => tspan(i === 0 ? attributes : inline(attributes), script, text))
      .join('');
  });
  if (rewritten > 0) console.info(`SVG CJK remap: rewrote ${rewritten} tspan run(s)`);
  return result;
};

const runsOf = (text: string): { script: Script; text: string }[] => {
  const runs: { script: Script; text: string }[] = [];
  for (const character of text) {
    const script = scriptOf(character);
    const last = runs.at(-1);
    if (last?.script === script) last.text += character;
    else runs.push({ script, text: character });
  }
  return runs;
};

const tspan = (attributes: string, script: Script, text: string): string =>
  script === null
    ? `<tspan${attributes}>${text}</tspan>`
    : `<tspan${withoutFontFamily(attributes)} font-family="${families[script]}">${text}</tspan>`;

/** Without a place of its own a span continues the line of the one before. */
const inline = (attributes: string): string => attributes.replace(/\s+(?:x|y|dx|dy)="[^"]*"/g, '');

// A family in the style would win over the attribute.
const withoutFontFamily = (attributes: string): string =>
  attributes
    .replace(/\s+font-family=(?:"[^"]*"|'[^']*')/g, '')
    .replace(/(\sstyle="[^"]*?)font-family:[^;"]*;?\s*/g, '$1');
