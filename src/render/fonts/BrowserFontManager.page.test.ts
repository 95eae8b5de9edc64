/*
 * Runs the font manager in a real page, with font faces that load and canvas text to measure
 * against. Each test gives a text its font while that font may still be loading, waits for the
 * manager to fall idle, then checks what the text became. The manager is one shared instance, so
 * what it knows of loaded and failed fonts carries over from test to test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { DEFAULT_FONT_ID } from '../../model/constants';
import type { FontEntry } from '../../model/records';
import { getUserCanvas } from '../canvases';
import { BOLD_FONT_ID, openDesignPage, testFonts } from '../testing/designPage';
import { TextBox } from '../text/TextBox';
import { BrowserFontManager } from './BrowserFontManager';

vi.mock(import('../../desktop/window/files'), async (original) => ({
  ...(await original()),
  fileUrl: (path: string) => path,
}));

const manager = BrowserFontManager.getInstance();

beforeEach(openDesignPage);

test('a text is measured again when its font has arrived, bold letters included', async () => {
  manager.fonts = testFonts;
  const text = new TextBox('Wide words', { width: 20, fontFamily: 'monospace' });
  const styles = { 0: { 0: { fontFamily: BOLD_FONT_ID, fontWeight: 900 } } };
  text.set({ styles });
  getUserCanvas().add(text);
  expect(manager.setElementFontId(text, DEFAULT_FONT_ID)).toEqual({ fontId: DEFAULT_FONT_ID });
  // The load has begun within the call above, though the id came back at once.
  expect(manager.isIdle()).toBe(false);
  await manager.waitForFontsPromise();
  expect(manager.isIdle()).toBe(true);

  const context = document.createElement('canvas').getContext('2d')!;
  const widthOf = (font: string, letters: string): number => {
    context.font = font;
    return context.measureText(letters).width;
  };
  const words = widthOf(`40px "${DEFAULT_FONT_ID}"`, 'words');
  // With equal widths in both fonts, the next check would pass even without a new measurement.
  expect(words).not.toBeCloseTo(widthOf('40px monospace', 'words'), 0);
  expect(text.width).toBeCloseTo(words, 0);
  // Measuring the line fills `__charBounds`.
  text.getLineWidth(0);
  expect(text.__charBounds[0]![0]!.width).toBeCloseTo(widthOf(`900 40px "${BOLD_FONT_ID}"`, 'W'), 1);
});

test('a missing font becomes the default font, a broken one the font of the system', async () => {
  const broken: FontEntry = {
    ...testFonts.data[DEFAULT_FONT_ID]!,
    uuid: 'broken',
    raw: { ...testFonts.data[DEFAULT_FONT_ID]!.raw, path: '/nothing.ttf', family: 'Serif of the system' },
  };
  manager.fonts = { ...testFonts, data: { ...testFonts.data, broken } };
  const text = new TextBox('text');
  expect(manager.setElementFontId(text, 'gone')).toEqual({ fontId: DEFAULT_FONT_ID });
  // Its load is only under way here, so the id still serves as family; the failure swaps in
  // `raw.family` later.
  expect(manager.setElementFontId(text, 'broken')).toEqual({ fontId: 'broken' });
  await manager.waitForFontsPromise();
  expect(text.fontFamily).toBe('Serif of the system');
  // A failed font isn't loaded again: the family name is chosen at once.
  manager.setElementFontId(text, 'broken');
  expect(text.fontFamily).toBe('Serif of the system');
});
