import { expect, test } from 'vitest';
import { Cups } from './cups';
import { choosePrinter, openLabel, pageSizes, pictureDpi } from './labels';

test('A printer of the system prints copies in the size of the label; one that is stopped says why', async () => {
  const cups = new Cups();
  await cups.start();
  cups.addPrinter('Office', 'Office by the door');
  const { design } = await openLabel({ env: cups.env });
  await choosePrinter(design, 'Office by the door');
  await design.fill('Copies', '3');
  await design.click('Print');
  const [job] = await cups.printed(1);
  expect(job!.options).toContain('media=Custom.80x40mm');
  // The system's own programs cut pages to whole points.
  expect(pageSizes(job!.pdf, 0)).toEqual(['80 x 40', '80 x 40', '80 x 40']);
  expect(pictureDpi(job!.pdf)).toEqual(['300 x 300', '300 x 300', '300 x 300']);

  cups.run('cupsdisable', ['-r', 'Waits for new labels', 'Office']);
  await design.seeNot('Cancel');
  await design.click('Print');
  await design.see('Office by the door is stopped: Waits for new labels');
  cups.run('cupsenable', ['Office']);
  await design.click('Resume');
  await cups.printed(2);
});
