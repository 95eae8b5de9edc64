import { resolve } from 'node:path';
import { test } from 'vitest';
import { startTavrel } from './helper';

const example = (name: string) => resolve(import.meta.dirname, '../examples', name);

test('A design opens from the command line', async () => {
  const app = await startTavrel({ args: [example('Shipping label.tqc')] });
  const design = await app.design();
  await design.see('Zoom In');
  await design.seeNot('Loading...');
});
