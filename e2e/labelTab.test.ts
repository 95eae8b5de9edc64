/*
 * Changes the settings of a copied example in the Label tab and reads them back from the saved
 * file. The three groups of checks depend on each other: the undo in the middle goes back to the
 * sizes of the first group, and the last group starts from there.
 */
import { copyFileSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTavrel, until } from './helper';

/**
 * Tests work on a copy of it, since saving writes to the opened file.
 */
const example = join(import.meta.dirname, '../examples/Shipping label.tqc');

test('The label’s size, direction, colours and outline are set in its tab, each as one step', async () => {
  const app = await startTavrel();
  const path = join(app.data, 'parcel.tqc');
  copyFileSync(example, path);
  await (await app.home()).drop('Tavrel', [path]);
  const design = await app.design('parcel', 'Label');

  /** The label's settings once they are saved. */
  const saved = async () => {
    // The old text is read before the key is pressed, and the wait ends when the file differs from
    // it. So something must have changed since the last save, or this waits in vain. An empty file
    // counts as not yet written.
    const before = readFileSync(path, 'utf8');
    await design.press('Ctrl+S');
    const text = await until(async () => {
      const now = readFileSync(path, 'utf8');
      return now !== before && now;
    }, 'Not saved');
    const { labelConfig, canvasRecord } = JSON.parse(text);
    return { ...labelConfig, fill: canvasRecord.fill };
  };

  // Too wide for any label, and cleaned when the field is left.
  await design.fill('Width', '30');
  await design.press('Tab');
  const focused = () => (document.activeElement as HTMLInputElement).labels?.[0]?.textContent;
  expect(await design.evaluate(focused)).toBe('Height');
  await design.fill('Height', '06.50');
  await design.click('Continuous Height');
  await design.fill('Bottom', '.25');
  await design.press('Tab');
  expect(await saved()).toMatchObject({
    widthMeasure: '24',
    heightMeasure: '6.5',
    userContinuous: true,
    marginBottomMeasure: '0.25',
  });

  await design.click('[aria-label=Rotate]');
  await design.see('Continuous Width');
  await design.click('[aria-label="Upside Down"]');
  await design.click('Shape');
  await design.click('Barbell');
  await design.press('Escape');
  await design.click('Show Grid');
  await design.click('inches');
  // Turning swaps the sides: 6.5 inches are now the width, 6.5 x 25.4 = 165.1 mm, and 24 inches
  // the height, 24 x 25.4 = 609.6 mm.
  expect(await saved()).toMatchObject({
    widthMeasure: '165.1',
    heightMeasure: '609.6',
    metric: true,
    rotate: true,
    rotate180: true,
    roundPercent: 0.5,
    showGrid: true,
  });

  // Five steps for five changes: turning, upside down, the shape, the grid and the unit. Were one
  // of them stored as two steps, the turning would not be undone and the label would still say
  // Continuous Width.
  for (let step = 0; step < 5; step++) await design.press('Ctrl+Z');
  await design.see('Continuous Height');

  // Typed while the measures still change to the other unit.
  await design.click('inches');
  await design.fill('Width', '50');
  await design.press('Enter');
  // Enter has moved on to the height, whose old value is replaced by what is typed.
  await design.type('30');
  expect(await saved()).toMatchObject({ widthMeasure: '50', heightMeasure: '30', metric: true });
});
