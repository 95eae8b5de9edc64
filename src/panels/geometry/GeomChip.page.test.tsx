/*
 * Checks in a browser that a click on a GeomChip selects its text at once, so that digits typed
 * right after it replace the number.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../../widgets/testing/show';
import { GeomChip } from './GeomChip';

// Puts the real `requestAnimationFrame` back, so that the stub doesn't outlast its test.
afterEach(() => vi.unstubAllGlobals());

test('What is typed in the moment of the click replaces the number', async () => {
  const committed = vi.fn();
  show(<GeomChip name="Width" label="W" value="0.5" onCommit={committed} />, {});
  const field = page.getByRole('textbox', { name: 'Width' });
  await expect.element(field).toHaveValue('0.5');
  // No picture is drawn between the click and the first digit.
  vi.stubGlobal('requestAnimationFrame', () => 0);
  await userEvent.click(field);
  await userEvent.keyboard('7.5{Enter}');
  // Had the click only placed the cursor, the old digits would still be part of the text, as in
  // '0.57.5'.
  expect(committed).toHaveBeenCalledWith('7.5');
});
