/*
 * Measures the time, file size and peak memory of printing label pictures into a PDF. The script
 * plays two parts: started by a user, it runs `report`, which forks the same script for each
 * number of labels and colour; as such a child, it runs `printLabels` once and sends the result
 * back as a message. Drawing and packing the pictures stay out of the time.
 */
import { fork } from 'node:child_process';
import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { packChangedDots } from '../src/lib/changedDots';
import { packOneColour } from '../src/lib/oneColour';
import { buildPrintJob } from '../src/model/printJobBuilder';
import { LabelConfigRecord, PrintQueueRecord } from '../src/model/records';
import { setupManager } from '../src/printers/setup';
import { labelPicture } from './labelPicture';

// Ready label pictures of 4 x 6 inches at 300 dpi, printed into one PDF.

const WIDTH = 1200;
const HEIGHT = 1800;

interface Result {
  readonly msPerLabel: number;
  readonly fileBytes: number;
  readonly peakBytes: number;
}

/** Each run has a process of its own, so that its memory is its own. */
const runApart = (labels: number, colour: boolean): Promise<Result> =>
  new Promise((resolve, reject) => {
    const child = fork(process.argv[1]!, [String(labels), colour ? 'colour' : ''], { silent: true });
    child.once('message', (result) => resolve(result as Result));
    // A child also exits after its message, but then the promise is already settled and this does
    // nothing. It counts only when the child ends without a result.
    child.once('exit', (code) => reject(new Error(`${labels} labels ended with code ${code}`)));
  });

const printLabels = async (labels: number, colour: boolean): Promise<Result> => {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  process.env.TAVREL_DATA = folder;
  const manager = setupManager({
    getFont: () => null,
    openFile: () => {},
    printPage: async () => new Uint8Array(),
    userDataPath: folder,
  });
  const [printer] = manager.initialRecords();
  const printerConfig = { DPI_MODE: 300, COLOR_MODE: colour ? 'COLOR_MODE_FULL' : 'COLOR_MODE_1C' };
  let ms = 0;
  let peakBytes = 0;
  for (let label = 0; label < labels; label++) {
    const image = labelPicture(WIDTH, HEIGHT, label);
    // As it comes from a window.
    const packed = colour
      ? { changes: packChangedDots(image, WIDTH) }
      : { dots: packOneColour(image, WIDTH, HEIGHT)! };
    // Of 1000 labels the first has progress 0 and 1000 remaining, the last 0.999 and 1.
    const printQueue = PrintQueueRecord({
      spoolingProgress: label / labels,
      spoolingRemaining: labels - label,
    });
    const labelConfig = LabelConfigRecord({ printerConfig });
    const size = { imageWidth: WIDTH, imageHeight: HEIGHT };
    // Building the job is part of the time, as is the wait until the manager has taken it.
    const start = performance.now();
    await manager.queuePrintJob({
      ...buildPrintJob({
        printer: printer!,
        image: null,
        ...size,
        svg: null,
        labelConfig,
        printQueue,
        variables: {},
      }),
      ...packed,
    });
    ms += performance.now() - start;
    // Looks once after each label, so a higher peak within a job goes unseen.
    peakBytes = Math.max(peakBytes, process.memoryUsage.rss());
  }
  // Must come before the folder is removed.
  const fileBytes = statSync(manager.preview.pdfPath('unknown')!).size;
  rmSync(folder, { recursive: true });
  return { msPerLabel: ms / labels, fileBytes, peakBytes };
};

const megabytes = (bytes: number): string => `${(bytes / 1e6).toFixed(1)} MB`;

const report = async (): Promise<void> => {
  for (const colour of [false, true]) {
    const few = await runApart(100, colour);
    const many = await runApart(1000, colour);
    const growth = many.peakBytes / few.peakBytes;
    console.log(
      `1000 ${colour ? 'full-colour' : 'one-colour'} labels to one PDF: ${many.msPerLabel.toFixed(1)} ms a label, ` +
        `file ${megabytes(many.fileBytes)}, peak memory ${megabytes(many.peakBytes)} ` +
        `(${growth.toFixed(2)} times that of 100 labels)`,
    );
    // Ten times the labels may take at most half as much memory again. Setting the code instead of
    // exiting lets the other colour still run.
    if (growth > 1.5) process.exitCode = 1;
  }
};

// Node gives `process.send` only to a process with a channel to its parent, as `fork` makes it.
if (process.send) {
  const [labels, colour] = process.argv.slice(2);
  console.info = () => {};
  // Exits only in the callback, once the message is sent, or the result could be lost.
  process.send(await printLabels(Number(labels), colour === 'colour'), () => process.exit());
} else await report();
