/*
 * Runs the font list in a real browser against a store with 2000 fonts. It follows one path: the
 * chosen font shows in the box, opening the list brings that font into view, typing narrows it
 * down, and Enter stores the new choice.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type FontEntry, FontMapRecord } from '../../model/records';
import { FONT_UPDATE } from '../../model/store';
import { testFonts } from '../../render/testing/designPage';
import { show } from '../../widgets/testing/show';
import { FontList } from './FontList';

// The module's other functions stay as they are; just the making of a file's address is replaced.
vi.mock('../../desktop/window/files', async (original) => ({
  ...(await original<object>()),
  fileUrl: (path: string) => path,
}));

/** As many fonts as a print shop has. */
const manyFonts = (): FontMapRecord => {
  // One known font lends its data to all 2000 entries, which differ by id and name.
  const [known] = Object.values(testFonts.data) as [FontEntry];
  const sorted = Array.from({ length: 2000 }, (_, i) => `font-${i}`);
  const entries = sorted.map((uuid, i) => [uuid, { ...known, uuid, name: `Family ${i} Regular` }]);
  return FontMapRecord({ sorted, data: Object.fromEntries(entries) });
};

test('A list of 2000 fonts opens at the chosen one, finds by a part of a name and writes each in its own letters', async () => {
  const { store, stored } = show(<FontList onOpen={() => {}} />, { fontId: 'font-1500' });
  // The fonts arrive after the list is drawn with its choice, so the box has to follow the store.
  store.dispatch(FONT_UPDATE({ fonts: manyFonts() }));
  const box = page.getByRole('combobox', { name: 'Font' });
  await expect.element(box).toHaveValue('Family 1500 Regular');

  await userEvent.click(box);
  await expect.element(page.getByRole('option', { name: 'Family 1500' })).toBeVisible();
  // Only those in sight are drawn, and their files read.
  expect(page.getByRole('option').elements().length).toBeLessThan(20);

  // Begins within one word and ends in the next, in small letters, so neither a match from the
  // start nor one by case would find it.
  await userEvent.keyboard('ily 1234 r');
  const name = page.getByText('Family 1234 Regular');
  // Polled, as the font may be set some time after the name appears.
  await expect.poll(() => getComputedStyle(name.element()).fontFamily).toBe('sample-font-1234');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => stored('fontId')).toBe('font-1234');
});
