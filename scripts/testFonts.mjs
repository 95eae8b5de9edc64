/*
 * Writes a fontconfig file that names two font folders and returns the environment variable that
 * points a browser to it.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './ensure.mjs';

/**
 * Left is what a page asks for, right what it gets: a text in Arial is as wide as in DejaVu Sans.
 */
const aliases = {
  'Times New Roman': 'DejaVu Serif',
  Arial: 'DejaVu Sans',
  Monospace: 'DejaVu Sans Mono',
  'Courier New': 'DejaVu Sans Mono',
};

/** Lets a browser on Linux know the fonts of two packages only, so that texts are as wide on every computer. */
export const testFonts = () => {
  // The font cache goes into this folder too, apart from the one of the user.
  const folder = join(root, 'node_modules/.cache/test-fonts');
  mkdirSync(folder, { recursive: true });
  const lines = Object.entries(aliases).map(
    ([name, font]) =>
      `<alias binding="same"><family>${name}</family><accept><family>${font}</family></accept></alias>`,
  );
  const file = join(folder, 'fonts.conf');
  writeFileSync(
    file,
    `<?xml version="1.0"?>
<!DOCTYPE fontconfig SYSTEM "fonts.dtd">
<fontconfig>
<dir>${join(root, 'node_modules/dejavu-fonts-ttf/ttf')}</dir>
<dir>${join(root, 'node_modules/@expo-google-fonts/noto-sans-sc/400Regular')}</dir>
<cachedir>${folder}</cachedir>
${lines.join('\n')}
<match target="pattern"><edit name="hintstyle"><const>hintslight</const></edit></match>
</fontconfig>
`,
  );
  return { FONTCONFIG_FILE: file };
};
