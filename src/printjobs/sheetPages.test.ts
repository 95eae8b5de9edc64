/*
 * Drives updatePartialJob with small labels that are ink all over and checks the sheet pages it
 * hands to its queue callback. Labels are dispatched one by one and awaited, because the
 * unfinished page passes from one job to the next through the store. The callback only collects
 * the pages, which are then read back as text with one character for each label place. Store and
 * collection are made anew before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import type { Values } from '../lib/values';
import { PrinterRecord, PrintJobRecord } from '../model/records';
import { getStore, type Store } from '../model/store';
import { updatePartialJob } from './sheetPages';

// A page of 3 x 2 inches for labels of one square inch, at 4 dots an inch.
const DPI = 4;
const INK = 0xff000000;
const sheet = { metric: false, SHEET_SIZE_WIDTH: '3', SHEET_SIZE_HEIGHT: '2' };

let store: Store;
let pages: PrintJobRecord[];

beforeEach(() => {
  store = getStore({ frozen: true });
  pages = [];
});

/**
 * A cancelled print is imitated by telling even the last label that more follow, so its page stays
 * in the store and is never queued.
 */
const print = async (
  copiesOfLabels: readonly number[],
  config: Values = {},
  isCancelled = false,
): Promise<void> => {
  for (const [i, copies] of copiesOfLabels.entries()) {
    const dots = new Uint32Array(DPI * DPI).fill(INK);
    const job = PrintJobRecord({
      id: String(i),
      printer: PrinterRecord({ dpi: DPI }),
      image: new Uint8Array(dots.buffer),
      imageWidth: DPI,
      imageHeight: DPI,
      copies,
      variables: { NAME: `Label ${i + 1}` },
      config: { ...sheet, ...config },
      isFirstLabel: i === 0,
      moreLabelsToPrint: isCancelled || i < copiesOfLabels.length - 1,
    });
    await store.dispatch(updatePartialJob(job, (page) => async () => void pages.push(page)));
  }
};

/** Each page as rows of places: "#" is ink all over, "." is blank. */
const places = (): string[] =>
  pages.map(({ image, imageWidth, imageHeight }) => {
    const dots = new Uint32Array(image!.buffer);
    const rows: string[] = [];
    for (let top = 0; top < imageHeight; top += DPI) {
      let row = '';
      for (let left = 0; left < imageWidth; left += DPI) {
        const inked = Array.from({ length: DPI * DPI }, (_, dot) => {
          // The dot's index in the whole page: on a page 12 dots wide, dot 5 of the place at top
          // 4, left 8 is (4 + 1) * 12 + 8 + 1 = 69.
          const at = (top + Math.floor(dot / DPI)) * imageWidth + left + (dot % DPI);
          return dots[at] === INK;
        });
        // "?" stands for a place that is partly inked, so a shifted or cut label can't pass for a
        // whole one.
        row += inked.every(Boolean) ? '#' : inked.some(Boolean) ? '?' : '.';
      }
      rows.push(row);
    }
    return rows.join('/');
  });

test.each([
  ['a label on each place, and one more', [1, 1, 1, 1, 1, 1, 1], {}, ['###/###', '#../...']],
  ['a page that the last label fills', [1, 5], {}, ['###/###']],
  ['copies over two pages', [8], {}, ['###/###', '##./...']],
  ['skipped places on the first page only', [1, 3, 1], { SHEET_PRINT_SKIP: 4 }, ['.../.##', '###/...']],
  ['more skipped places than there are', [1], { SHEET_PRINT_SKIP: 40 }, ['.../..#']],
  ['columns from the right', [1, 1, 1], { SHEET_DIRECTION: 'COLS_TTB_RTL' }, ['.##/..#']],
])('%s', async (_, labels, config, expected) => {
  await print(labels, config);
  expect(places()).toEqual(expected);
  // Each page prints once, however many copies it holds, and only the last says that nothing
  // follows.
  expect(pages.map(({ copies, moreLabelsToPrint }) => [copies, moreLabelsToPrint])).toEqual(
    expected.map((_page, i) => [1, i < expected.length - 1]),
  );
  expect(store.getState().printQueue.partialJob).toBeNull();
});

test('each page tells which labels it has, and how many of each', async () => {
  // Eight copies for six places: the second label is split, four on the first page and one on the
  // next.
  await print([2, 5, 1]);
  const labels = pages.map(({ placed }) => placed!.map((label) => [label.variables!.NAME, label.copies]));
  expect(labels).toEqual([
    [
      ['Label 1', 2],
      ['Label 2', 4],
    ],
    [
      ['Label 2', 1],
      ['Label 3', 1],
    ],
  ]);
  expect(pages.map(({ variables }) => variables!.NAME)).toEqual(['Label 1', 'Label 2']);
});

test('a label that reaches over the edge of the page is cut there', async () => {
  // 2.5 inches are 10 of the page's 12 dots, so two of the label's four columns remain.
  await print([1], { SHEET_MARGIN_LEFT: '2.5' });
  expect(places()).toEqual(['..?/...']);
});

test('what a cancelled print left on its page is not in the next one', async () => {
  await print([4], {}, true);
  // The skipped first place would show ink if the old page were carried on.
  await print([1], { SHEET_PRINT_SKIP: 1 });
  expect(places()).toEqual(['.#./...']);
});

test('a page without a size fails and changes nothing', async () => {
  await expect(print([1], { SHEET_SIZE_WIDTH: '-1' })).rejects.toThrow('bad configuration');
  expect(pages).toEqual([]);
});
