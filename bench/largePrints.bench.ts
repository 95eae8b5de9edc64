/*
 * Times prints of parcel labels through the program against a child process that makes its PDF by
 * hand, and logs the median ratios beside their goals. Then it compares sheets of addresses with
 * single labels, and last it measures how far memory rises during a print. The parts run strictly
 * one after another, so that they don't slow each other down. The temporary folder holds the
 * picture and the PDF for the work by hand and is removed at the very end.
 */
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { wait } from '../src/lib/promises';
import { addresses, PLACES } from './addresses';
import { ParcelPrint } from './parcelPrint';
import { type ParcelOptions, photo } from './parcels';
import { memoryOf } from './processes';

// Prints to one PDF document beside the same labels written by hand (byHand.mjs), in turns: how busy the computer is then
// tells on both. `npm run bench largePrints` takes some minutes.

const COUNTS = [100, 1000];
/**
 * Odd, so that `middle` picks a value with as many below it as above: of 3 the one at index 1.
 */
const TURNS = 3;

const KINDS = [
  { name: 'as dots', options: {}, goal: 0.5 },
  { name: 'in full colour', options: { inColour: true }, goal: 1 },
  { name: 'as vectors', options: { asVectors: true }, goal: 1 },
] as const;
const COLD_GOAL = 0.9;

const folder = mkdtempSync(join(tmpdir(), 'tavrel-bench-'));
const picture = join(folder, 'photo.png');
writeFileSync(picture, photo(600, 400));

/** Milliseconds with the start of the process and without it. */
const printByHand = async (labels: number): Promise<{ cold: number; running: number }> => {
  // Taken before the spawn, so that `cold` includes starting Node and loading the modules.
  const begun = performance.now();
  const program = join(import.meta.dirname, 'byHand.mjs');
  const child = spawn(process.execPath, [program, String(labels), picture, join(folder, 'parcels.pdf')]);
  let output = '';
  child.stdout.on('data', (text) => {
    output += text;
  });
  // `close` comes after the output streams have ended. At `exit` some of the output could still be
  // on its way, and the number below would be cut short.
  const code = await new Promise((done) => child.once('close', done));
  if (code !== 0) throw new Error(`The labels by hand ended with code ${code}`);
  return { cold: performance.now() - begun, running: Number(output) };
};

/**
 * Prints twice in one program: the first print counts together with the start as `cold`, the
 * second finds everything loaded and gives `running`.
 */
const printHere = async (
  labels: number,
  options: ParcelOptions,
): Promise<{ cold: number; running: number }> => {
  const begun = performance.now();
  const parcels = await ParcelPrint.open(labels, options);
  await parcels.print();
  const cold = performance.now() - begun;
  const running = await parcels.print();
  await parcels.stop();
  return { cold, running };
};

/**
 * Sorts a copy, so the caller's order stays. Of an even number of values it takes the upper of the
 * two in the middle.
 */
const middle = (values: readonly number[]): number => values.toSorted((a, b) => a - b)[values.length >> 1]!;

interface Pair {
  readonly here: number;
  readonly byHand: number;
}

const report = (labels: number, name: string, pairs: readonly Pair[], goal: number): void => {
  // The median of the ratios, not the ratio of the medians: with 200, 300 and 400 ms here and 100,
  // 100 and 400 by hand the ratios are 2, 3 and 1, which gives 2, while the medians 300 and 100
  // would give 3. So the two times logged below needn't divide to this ratio.
  const ratio = middle(pairs.map(({ here, byHand }) => here / byHand));
  const [here, byHand] = (['here', 'byHand'] as const).map((who) =>
    (middle(pairs.map((pair) => pair[who])) / labels).toFixed(1),
  );
  console.log(
    `${labels} labels to one PDF ${name}: ${ratio.toFixed(2)} times as long as by hand (goal ${goal}), ` +
      `${here} and ${byHand} ms a label`,
  );
};

for (const labels of COUNTS) {
  const running: Pair[][] = KINDS.map(() => []);
  const cold: Pair[] = [];
  for (let turn = 0; turn < TURNS; turn++) {
    const byHand = await printByHand(labels);
    for (const [index, { options }] of KINDS.entries()) {
      const here = await printHere(labels, options);
      // One run by hand serves as the partner of all kinds in its turn.
      running[index]!.push({ here: here.running, byHand: byHand.running });
      if (index === 0) cold.push({ here: here.cold, byHand: byHand.cold });
    }
  }
  for (const [index, { name, goal }] of KINDS.entries()) report(labels, name, running[index]!, goal);
  if (labels === COUNTS.at(-1)) report(labels, 'as dots, started cold', cold, COLD_GOAL);
}

// Pages of addresses, each a label on a sheet, beside as many single labels that show the same.
const PAGES = 3;
const SHEET_TURNS = 9;
const SHEET_GOAL = 1.5;

for (const { name, asVectors } of [
  { name: 'as dots', asVectors: false },
  { name: 'as vectors', asVectors: true },
]) {
  const prints: ParcelPrint[] = [];
  // The sheets must come first, as the destructuring below goes by position. The number of labels
  // only sets how long `print` waits before it gives up.
  for (const isSheet of [true, false])
    prints.push(await ParcelPrint.ofDesign(addresses(PAGES, isSheet, asVectors), PAGES * PLACES));
  const [sheets, pages] = prints as [ParcelPrint, ParcelPrint];
  // A first print that isn't measured, so that neither side pays for its start in the times.
  for (const print of prints) await print.print();
  const times: number[][] = [];
  for (let turn = 0; turn < SHEET_TURNS; turn++) times.push([await sheets.print(), await pages.print()]);
  for (const print of prints) await print.stop();
  const ratio = middle(times.map(([sheet, page]) => sheet! / page!));
  const [sheet, page] = [0, 1].map((which) => middle(times.map((pair) => pair[which]!)).toFixed(0));
  console.log(
    `${PAGES} pages of ${PLACES} addresses ${name}: ${ratio.toFixed(2)} times as long as ${PAGES} single pages ` +
      `(goal ${SHEET_GOAL}), ${sheet} and ${page} ms`,
  );
}

/** How much more memory all processes take at the most than before the print. */
const peakMemory = async (labels: number, options: ParcelOptions): Promise<number> => {
  const parcels = await ParcelPrint.open(labels, options);
  // Lets the memory settle after the start, or the value at rest would be too high and the growth
  // too small.
  await wait(3000);
  const atRest = memoryOf(parcels.pids);
  let peak = 0;
  // `pids` is read anew at each look, so processes that start during the print count too. A peak
  // between two looks goes unseen.
  await parcels.print(() => {
    peak = Math.max(peak, memoryOf(parcels.pids));
  });
  await parcels.stop();
  return peak - atRest;
};

/**
 * The code has 21 modules a side: 21 * 114 = 2394 dots, which is 3.99 inches at 600 dpi.
 */
const largeCodes = { dpi: 600, module: 114 };
for (const [name, labels, options] of [
  ...[...COUNTS, 3000].flatMap((labels) =>
    KINDS.map(({ name, options }) => [`${labels} labels ${name}`, labels, options] as const),
  ),
  ['100 labels with 4-inch QR codes at 600 dpi', 100, largeCodes],
  ['300 labels with 4-inch QR codes at 600 dpi', 300, largeCodes],
] as const)
  console.log(`${name}: ${(await peakMemory(labels, options)).toFixed(0)} MB more than at rest (goal 300)`);

rmSync(folder, { recursive: true, force: true });
