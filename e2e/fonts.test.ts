/*
 * Packs two font files into one collection, makes a copy of a sample design that uses the second
 * of them, and starts the app with that folder as XDG_DATA_HOME. Both ends are checked: the window
 * has the font loaded, and the extracted files are those of this one member.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { collectFonts } from '../src/lib/testing/collectFonts';
import { DEFAULT_FONT_ID } from '../src/model/constants';
import { startTavrel, testFolder } from './helper';

const root = resolve(import.meta.dirname, '..');
const fonts = join(root, 'node_modules/@expo-google-fonts/source-sans-pro');

test('A font of an installed collection shows on the label', async () => {
  const installed = testFolder();
  mkdirSync(join(installed, 'fonts'));
  const members = ['400Regular', '900Black_Italic'].map((name) =>
    readFileSync(join(fonts, `SourceSansPro_${name}.ttf`)),
  );
  writeFileSync(join(installed, 'fonts/Pair.ttc'), collectFonts(members));
  const fontId = 'SourceSansPro-BlackItalic-SourceSansProBlackItalic-900-5-i';
  const design = join(installed, 'black.tqc');
  const hello = readFileSync(join(root, 'examples/hello.tqc'), 'utf8');
  writeFileSync(design, hello.replaceAll(DEFAULT_FONT_ID, fontId));

  const app = await startTavrel({ args: [design], env: { ...process.env, XDG_DATA_HOME: installed } });
  const window = await app.design();
  // Joins family and state of each font of the page into one text. It is polled, as a font may
  // still be loading when the window is there.
  const loaded = () =>
    window.evaluate(() => [...document.fonts].map(({ family, status }) => `${family} ${status}`).join());
  await expect.poll(loaded, { timeout: 10_000 }).toContain(`${fontId} loaded`);
  expect(readdirSync(join(app.data, 'fonts-extracted'))).toEqual(['SourceSansPro-BlackItalic.ttf']);
});
