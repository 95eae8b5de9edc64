import { mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text, writeDesign } from '../e2e/designs';
import { Tavrel, until } from '../e2e/tavrel';
import { figure } from './figures';
import { memoryOf, processTree } from './processes';

// A design is saved that has 100,000 rows of 20 columns.

const folder = mkdtempSync(join(tmpdir(), 'tavrel-bench-'));
const design = join(folder, 'Rows.tqc');
writeDesign(design, [text('{COLUMN_A}', 0, 0)], {}, {});
const columns = Array.from({ length: 20 }, (_, index) => `Column ${String.fromCharCode(65 + index)}`);
const rows = Array.from({ length: 100_000 }, (_, row) =>
  columns.map((name, column) => (column % 3 ? row * 31 + column : `${name} ${row}`)).join(','),
);
writeFileSync(join(folder, 'rows.csv'), [columns.join(','), ...rows].join('\n'));

const app = new Tavrel({ headless: !process.env.DISPLAY, args: [design, join(folder, 'rows.csv')] });
await app.started;
const window = await app.design('Rows', 'Print');
const isImported = () => performance.getEntriesByName('rows imported').length > 0;
await until(() => window.evaluate(isImported), 'No rows', undefined, 60_000);

let peak = 0;
await figure(
  'A design with 100,000 rows is saved',
  'ms',
  async () => {
    const { mtimeMs } = statSync(design);
    const before = memoryOf(processTree(process.pid));
    const begun = performance.now();
    await window.press('Ctrl+S');
    while (statSync(design).mtimeMs === mtimeMs) {
      peak = Math.max(peak, memoryOf(processTree(process.pid)) - before);
      await new Promise((done) => setTimeout(done, 20));
    }
    return performance.now() - begun;
  },
  3,
);
await figure('Memory that this takes', 'MB', async () => peak, 1);
await app.stop();
rmSync(folder, { recursive: true, force: true });
