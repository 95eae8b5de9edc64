/*
 * Checks in a browser that the paper list and the compatibility checkbox store what a person
 * picks. Each test renders the controls with some printer settings, clicks, and waits for the
 * stored value.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { show } from '../../widgets/testing/show';
import { CompatibilityMode, PaperSizes } from './WindowsPageSettings';

const button = (name: string) => document.querySelector<HTMLElement>(`button[aria-label="${name}"]`);

test('On Windows, a paper of the driver is chosen by its size', async () => {
  const papers = [
    { id: 1, name: 'Letter', width: 215.9, height: 279.4, unit: 'mm' },
    { id: 258, name: 'Label', width: 80, height: 40, unit: 'mm' },
  ];
  // Papers are listed by printer id. Hall has none here, so its list must be disabled, while the
  // one of Office can be opened.
  const MOCK_TARGET_PRINTER_SETTINGS = { PRINT_PAPERS_LIST: { Office: papers } };
  // No paper has the number 99, so the list of Office must fall back to 'Driver Defaults' and can
  // be found by that name.
  const { stored } = show(
    <>
      <PaperSizes printerId="Hall" />
      <PaperSizes printerId="Office" />
    </>,
    { MOCK_TARGET_PRINTER_SETTINGS, PRINT_PAPER_ID: 99 },
  );
  expect(button('No Papers Available')).toHaveProperty('disabled', true);
  await userEvent.click(button('Driver Defaults')!);
  const entries = [...document.querySelectorAll<HTMLElement>('[role=option]')];
  expect(entries.map(({ textContent }) => textContent).slice(-3)).toEqual([
    'Driver Defaults',
    'Letter (215.9 x 279.4 mm)',
    'Label (80 x 40 mm)',
  ]);
  await userEvent.click(entries.at(-1)!);
  // The value may be stored only after the click has returned, so the check repeats until it
  // holds.
  await vi.waitFor(() => expect(stored('PRINT_PAPER_ID')).toBe(258));
});

// No mode is stored at first, so the box starts from the default for the colour mode: on for one
// colour, off for full colour. The click must then store the opposite by name.
test.each([
  ['COLOR_MODE_1C', true, 'PRINT_SETTINGS_WIN_COMPAT_NONE'],
  ['COLOR_MODE_FULL', false, 'PRINT_SETTINGS_WIN_COMPAT_RASTER_2'],
])('Compatibility Mode of a design in %s', async (COLOR_MODE, isOn, next) => {
  const { stored } = show(<CompatibilityMode />, { COLOR_MODE });
  const box = document.querySelector<HTMLInputElement>('input[type=checkbox]')!;
  expect(box.checked).toBe(isOn);
  await userEvent.click(box);
  await vi.waitFor(() => expect(stored('PRINT_SETTINGS_WIN_COMPAT')).toBe(next));
});
