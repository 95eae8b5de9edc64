import { cpSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './ensure.mjs';

/** The chapters of the users' guide. The name of each is its address in the program and its file's name. */
export const readGuide = () => {
  const [, ...chapters] = readFileSync(join(root, 'docs/guide.md'), 'utf8').split(/^## /m);
  return chapters.map((chapter) => {
    const [title, ...text] = chapter.split('\n');
    return { name: title.toLowerCase().replace(/\W+/g, '-'), title, text: text.join('\n') };
  });
};

const font = (weight, file) =>
  `@font-face { font-family: Guide; font-weight: ${weight}; src: url(../fonts/google/SourceSansPro/SourceSansPro-${file}.ttf) }`;

const style = `
  ${font(400, 'Regular')}
  ${font(600, 'SemiBold')}
  body { margin: 0 auto; max-width: 1100px; display: flex; gap: 40px; padding: 32px 20px; color: #1b2430;
    font: 17px/1.5 Guide, system-ui, sans-serif }
  nav { flex: 0 0 170px; display: flex; flex-direction: column; gap: 10px }
  main { min-width: 0 }
  b, strong, th, h1 { font-weight: 600 }
  h1 { margin: 0; font-size: 30px; line-height: 1.2 }
  a { color: #1d70c5 }
  nav [aria-current] { color: inherit; font-weight: 600; text-decoration: none }
  img { display: block; max-width: 100%; margin: 20px 0; border: 1px solid #dde1e7; border-radius: 8px }
  table { border-collapse: collapse }
  th, td { padding: 6px 16px 6px 0; border-bottom: 1px solid #dde1e7; text-align: left; vertical-align: top }
  code { font-size: 15px; background: #f0f2f5; border-radius: 4px; padding: 1px 4px }
  @media (max-width: 700px) { body { display: block } nav { margin-bottom: 24px } }`;

/** Makes a page of each chapter, which any browser shows without the program or a network. */
export const buildGuide = async (folder) => {
  // Loaded here, as the packages may only be installed once this program runs.
  const { marked } = await import('marked');
  const chapters = readGuide();
  mkdirSync(folder, { recursive: true });
  cpSync(join(root, 'docs/guide'), join(folder, 'guide'), { recursive: true });
  for (const { name, title, text } of chapters) {
    const links = chapters.map(
      (chapter) =>
        `<a href="${chapter.name}.html"${chapter.name === name ? ' aria-current="page"' : ''}>${chapter.title}</a>`,
    );
    writeFileSync(
      join(folder, `${name}.html`),
      `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title} - Tavrel</title>
<style>${style}</style>
<nav>${links.join('\n')}</nav>
<main><h1>${title}</h1>
${marked.parse(text)}</main>
</html>
`,
    );
  }
};
