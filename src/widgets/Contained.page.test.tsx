/*
 * A child that throws until a flag is cleared takes the boundary through failure, report and retry
 * in one test.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Contained } from './Contained';
import { show } from './testing/show';

/**
 * Kept outside the component, so the test can mend it between two drawings.
 */
let isBroken = true;
const Part = () => {
  if (isBroken) throw new Error('no text');
  return 'the part';
};

test('A part that can not be drawn is reported, leaves the others, and can be shown again', async () => {
  const report = vi.fn();
  vi.stubGlobal('reportError', report);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  show(
    <>
      <Contained>
        <Part />
      </Contained>
      the rest
    </>,
  );
  await expect.element(page.getByText('the rest')).toBeVisible();
  // Errors are compared by content, so a new one with the same message matches.
  expect(report).toHaveBeenCalledWith(new Error('no text'));
  // Must precede the click, or the retry would throw again.
  isBroken = false;
  await userEvent.click(page.getByText('Show Again'));
  await expect.element(page.getByText('the part')).toBeVisible();
});
