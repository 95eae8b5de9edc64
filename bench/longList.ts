/*
 * Writes a design with one text and a large CSV file into a temporary folder and opens both in the
 * program. The caller gets the path of the design, its window and `end`, which it must call when
 * done: that stops the program first and then deletes the folder.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text, writeDesign } from '../e2e/designs';
import { Tavrel } from '../e2e/tavrel';

/** The program with a design whose data file has 100,000 rows of 20 columns. */
export const openLongList = async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-bench-'));
  const design = join(folder, 'Rows.tqc');
  const list = join(folder, 'rows.csv');
  writeDesign(design, [text('{COLUMN_A}', 0, 0)], {}, {});
  const columns = Array.from({ length: 20 }, (_, index) => `Column ${String.fromCharCode(65 + index)}`);
  // Every third column from the first holds text, the others numbers: row 2 begins `Column A
  // 2,63,64,Column D 2`.
  const rows = Array.from({ length: 100_000 }, (_, row) =>
    columns.map((name, column) => (column % 3 ? row * 31 + column : `${name} ${row}`)).join(','),
  );
  writeFileSync(list, [columns.join(','), ...rows].join('\n'));

  const app = new Tavrel({ headless: !process.env.DISPLAY, args: [design, list] });
  await app.started;
  const end = async () => {
    await app.stop();
    rmSync(folder, { recursive: true, force: true });
  };
  return { design, window: await app.design('Rows', 'Print'), end };
};
