// Shows a design file, and changes it: node scripts/design.mjs FILE [TARGET=VALUE ...] [--out FILE]
// With --rows ROWS ("all", "1-3", "CITY=Rome") it shows what the variables print on the labels of these rows.
import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { ensurePackages } from './ensure.mjs';

ensurePackages();
const { register } = await import('tsx/esm/api');
register();
const { changeDesign, describeDesign, readDesign, writeDesign } = await import('./designCommand.ts');
const { describeValues } = await import('./designValues.ts');
const { replaceFile } = await import('../src/desktop/main/replaceFile.ts');

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { out: { type: 'string' }, rows: { type: 'string' } },
});
const [file, ...assignments] = positionals;

// What the program notes for its own log is not asked for here.
console.debug = () => {};

const run = async () => {
  if (!file)
    throw new Error('Usage: node scripts/design.mjs FILE [TARGET=VALUE ...] [--rows ROWS] [--out FILE]');
  const { design, warnings } = readDesign(await readFile(file, 'utf8'));
  for (const warning of warnings) console.warn(`Warning: ${warning}`);
  const changed = assignments.reduce(changeDesign, design);
  console.log(values.rows ? await describeValues(changed, values.rows) : describeDesign(changed));
  if (assignments.length === 0 && !values.out) return;
  const path = resolve(values.out ?? file);
  await replaceFile(path, writeDesign(changed, path));
  console.log(`\nWritten to ${path}`);
};

await run().catch((error) => {
  console.error(error.message);
  process.exitCode = 1;
});
