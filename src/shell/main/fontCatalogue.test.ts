import { chmodSync, copyFileSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { DEFAULT_FONT_ID } from '../../model/constants';
import type { FontDescription } from '../../model/records';
import { allFontsPromise, describeBundledFont, fontIdsForRawFont, fontMapForRawFonts } from './fontCatalogue';
import { scanSystemFonts } from './fontCatalogueScanner';

afterEach(() => {
  vi.restoreAllMocks();
});

const installed = (style: string, weight: number, more: Partial<FontDescription> = {}): FontDescription => ({
  path: `/fonts/${style}.ttf`,
  postscriptName: `Test-${style}`,
  family: 'Test',
  style,
  weight,
  width: 5,
  italic: false,
  monospace: false,
  ...more,
});

test.each([
  ['Roboto-Bold.ttf', 'Roboto', 'Bold', 'RobotoBold-RobotoBold-100-5-'],
  ['Lato-Regular.ttf', 'Lato', 'Regular', 'LatoRegular-Lato-100-5-'],
  ['NotoSansSC-Regular.ttf', 'Noto Sans Sc', 'Regular', 'NotoSansSCRegular-NotoSansSc-100-5-'],
  ['RobotoFlex-VariableFont_wght.ttf', 'Roboto Flex', 'Regular', 'RobotoFlex-RobotoFlex-100-5-'],
])('%s is known as designs store it', (file, family, style, canonical) => {
  const font = describeBundledFont(`/fonts/google/folder/${file}`);
  expect([font.family, font.style, fontIdsForRawFont(font).canonical]).toEqual([family, style, canonical]);
});

test('The default font of designs is the one that comes with the application', () => {
  expect(fontIdsForRawFont(describeBundledFont('/x/SourceSansPro-Regular.ttf')).v1).toBe(DEFAULT_FONT_ID);
});

test('Bold text takes the heaviest font of the same width and slant', () => {
  const fonts = [
    installed('Regular', 400),
    installed('Bold', 700),
    installed('Italic', 400, { italic: true }),
    installed('Condensed Black', 900, { width: 3 }),
  ];
  const { idToBoldID, sorted, data } = fontMapForRawFonts(fonts);
  const boldOf = (font: FontDescription) => {
    const { v1, canonical } = fontIdsForRawFont(font);
    expect(idToBoldID[v1]).toBe(idToBoldID[canonical]);
    return data[idToBoldID[canonical]].raw.style;
  };
  expect(fonts.map(boldOf)).toEqual(['Bold', 'Bold', 'Italic', 'Condensed Black']);
  expect(sorted.map((id) => data[id].name)).toEqual([
    'Test Regular',
    'Test Italic',
    'Test Bold',
    'Test Condensed Black',
  ]);
});

test('Among fonts of equal weight the last word of the name decides', () => {
  const fonts = ['ExtraBold', 'Regular', 'SemiBold', 'Bold'].map((style) =>
    describeBundledFont(`/x/Lato-${style}.ttf`),
  );
  const { idToBoldID, data } = fontMapForRawFonts(fonts);
  const partners = new Set(Object.values(idToBoldID).map((id) => data[id].raw.style));
  expect([...partners]).toEqual(['Extra Bold']);
});

test('The first font with an id keeps it', () => {
  const log = vi.spyOn(console, 'info').mockImplementation(() => {});
  const { data, sorted } = fontMapForRawFonts([
    installed('Regular', 400),
    installed('Regular', 400, { path: '/second.ttf' }),
  ]);
  expect(sorted).toHaveLength(1);
  expect(data[sorted[0]].raw.path).toBe('/fonts/Regular.ttf');
  expect(log).toHaveBeenCalledWith(expect.stringContaining('skipping duplicate uuid:'));
});

test('System fonts are read from their files; what is none is left out', async () => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-fonts-'));
  mkdirSync(join(folder, 'deep'));
  writeFileSync(join(folder, 'deep/broken.ttf'), 'no font at all');
  const sans = join(import.meta.dirname, '../../../node_modules/@expo-google-fonts/source-sans-pro');
  const fonts = await scanSystemFonts([folder, sans, join(folder, 'missing')]);
  rmSync(folder, { recursive: true });
  expect(fonts).toHaveLength(12);
  expect(fonts.find(({ path }) => path.endsWith('600SemiBold_Italic.ttf'))).toMatchObject({
    postscriptName: 'SourceSansPro-SemiBoldItalic',
    family: 'Source Sans Pro',
    style: 'SemiBold Italic',
    weight: 600,
    width: 5,
    italic: true,
    monospace: false,
  });
});

/** The administrator may read everything. */
const asPlainUser = async <T>(work: () => Promise<T>): Promise<T> => {
  if (process.getuid?.() !== 0) return work();
  process.seteuid!(65_534);
  try {
    return await work();
  } finally {
    process.seteuid!(0);
  }
};

test.skipIf(process.platform === 'win32')(
  'A folder that the user may not read, a dead link and a circle of links hide no font beside them',
  async () => {
    vi.spyOn(console, 'info').mockImplementation(() => {});
    const folder = mkdtempSync(join(tmpdir(), 'tavrel-fonts-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const font = '@expo-google-fonts/source-sans-pro/SourceSansPro_400Regular.ttf';
    copyFileSync(join(import.meta.dirname, '../../../node_modules', font), join(folder, 'a.ttf'));
    mkdirSync(join(folder, 'closed'), { mode: 0 });
    symlinkSync('nowhere', join(folder, 'dead'));
    symlinkSync('.', join(folder, 'circle'));
    chmodSync(folder, 0o755);
    expect(await asPlainUser(() => scanSystemFonts([folder]))).toHaveLength(1);
  },
);

test('Without its own fonts the application says where it looked', async () => {
  await expect(allFontsPromise('/nowhere')).rejects.toThrow(
    `allFontsPromise no ttf fonts at glob:${join('/nowhere', '*', '*.ttf')}`,
  );
});
