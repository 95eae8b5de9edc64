import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { startTavrel } from './helper';

const examples = resolve(import.meta.dirname, '../examples');

test('Printing from the menu', async () => {
  const app = await startTavrel({ args: [resolve(examples, 'hello.tqc')] });
  const design = await app.design('hello');
  await design.seeNot('Loading...');
  await design.press('Ctrl+P');
  await design.press('Ctrl+P');
  await expect.poll(() => app.log('main.log'), { timeout: 10000 }).toContain('mock saved PDF');
  console.log(app.log('main.log').split('\n').slice(-15).join('\n'));
  console.log(app.log('renderer.log').split('\n').slice(-25).join('\n'));
});
