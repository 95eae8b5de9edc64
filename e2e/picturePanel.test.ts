/*
 * Drives the picture panel through one long session: a dropped file, a catalogue of two pictures,
 * and a picture taken from a path. The steps depend on their order, as each works on what the one
 * before has left selected or open. The number in the catalogue's title shows whether adding,
 * removing and undoing took effect.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'vitest';
import { startTavrel } from './helper';

const square = (color: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="60" height="60"><path fill="${color}" d="M0 0H60V60H0Z"/></svg>`;

test('Pictures come from a catalogue or a file, and are chosen, renamed and removed', async () => {
  const app = await startTavrel();
  for (const name of ['Fragile', 'Keep dry']) writeFileSync(join(app.data, `${name}.svg`), square('#000'));
  await (await app.home()).click('New Label');
  const design = await app.design('', 'Design');
  // The button is found by its place, fourth in the Design bar, so a new button before it breaks
  // this. kind is the text of the entry to choose.
  const addImage = async (kind: string) => {
    await design.click('[aria-label=Design] > :nth-child(4)');
    await design.click(kind);
  };

  await design.drop('Zoom In', [join(app.data, 'Fragile.svg')]);
  await design.see('Image > Static');
  await design.press('Enter');

  await addImage('Catalog');
  for (const name of ['Fragile', 'Keep dry']) {
    await design.click('[aria-label="Add images"]');
    await design.see('Select images to add to this catalog.');
    await design.fill('Name', join(app.data, `${name}.svg`));
    await design.press('Enter');
    await design.see(name);
  }
  await design.see('Image Catalog (2)');
  await design.click('Keep dry');
  await design.click('[aria-label="Rename Fragile"]');
  await design.see('[placeholder="New name"]:focus');
  // The brackets do not survive: the picture is listed as "Glass careful" below.
  await design.fill('New name', 'Glass (careful)');
  await design.press('Enter');
  await design.seeNot('Rename image');
  await design.click('[aria-label="Keep dry"]');
  await design.see('Glass careful');
  await design.click('[aria-label="Remove Keep dry"]');
  await design.click('Delete');
  await design.see('Image Catalog (1)');
  await design.see('No Selection');
  await design.press('Escape');
  // Brings the removed picture back, so the title goes from 1 to 2 again.
  await design.click('Undo');
  await design.see('Image Catalog (2)');

  await addImage('Dynamic');
  await design.click('[aria-label=Choose]');
  await design.see('Select a path to an image for reference in this document.');
  await design.press('Escape');
  await design.fill('[aria-label=Source]', 'Fragile.svg');
  await design.click('[aria-label=Refresh]');
  await design.click('[aria-label="Fit to size"]');
  await design.see('[aria-label="Fit to size"][aria-pressed=true]');
});
