/*
 * Copies label pictures into the pixels of a sheet page and queues that page as a single job once
 * it is needed no longer. The thunk runs once for each label. The pixels, the places used, the
 * pages ended and the labels placed travel between calls in printQueue.partialJob, so the labels
 * of a print have to come in order, each awaited.
 */
import { PAPER } from '../lib/dots';
import { withoutNoise } from '../lib/numbers';
import type { Values } from '../lib/values';
import { SHEET_DIRECTION } from '../model/constants';
import { PrintJobRecord } from '../model/records';
import { jobLayout, labelsPerSheet, positionFor, scalePosition, skippedPlaces } from '../model/sheets';
import { type AppThunk, PRINTER_SET_PARTIAL_JOB } from '../model/store';

// Printers that take one picture a job get a picture of each whole sheet page, into which the labels are copied.

type QueuePage = (page: PrintJobRecord) => AppThunk<Promise<void>>;

/** Puts all copies of a label onto their places, and queues each page that is full or the print's last. */
export const updatePartialJob =
  (job: PrintJobRecord, queuePage: QueuePage): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { config, printer } = job;
    const { dpi } = printer;
    const layout = jobLayout(job, dpi);
    if (!layout) throw new Error('bad configuration');
    const { sheet, label } = layout;
    // Flooring alone would lose a dot where floating point falls just short: 0.29 * 100 gives
    // 28.999999999999996.
    const width = Math.floor(withoutNoise(sheet.width * dpi));
    const height = Math.floor(withoutNoise(sheet.height * dpi));
    const places = labelsPerSheet(label, sheet);

    const begun = job.isFirstLabel ? null : getState().printQueue.partialJob;
    // A stored buffer keeps the size that the print's first label gave it, so all labels of a
    // print must agree in sheet size and dpi.
    const page = begun?.multiLabelImageData ?? clear(new Uint8Array(width * height * 4));
    let { multiLabelCount, pageCount } = begun ?? PrintJobRecord();
    let placed: { copies: number; variables: Values | null; numbers?: Values }[] = [...(begun?.placed ?? [])];

    const endPage = async (moreLabelsToPrint: boolean): Promise<void> => {
      // The queued page needs pixels of its own, since the buffer is wiped and filled again for
      // the next one.
      const image = page.slice();
      clear(page);
      const isFirstLabel = pageCount === 0;
      pageCount++;
      multiLabelCount = 0;
      const size = { imageWidth: width, imageHeight: height, labelSize: null };
      const labels = { placed, variables: placed[0]?.variables ?? null };
      placed = [];
      // The copies are already in the picture, so the page itself prints once.
      const whole = { ...job, ...size, ...labels, image, copies: 1 };
      await dispatch(queuePage({ ...whole, isFirstLabel, moreLabelsToPrint }));
    };
    for (let copy = 0; copy < job.copies; copy++) {
      // A full page ends only when another copy needs a place, so one that the last label fills
      // isn't followed by a blank page. With 6 places and 4 skipped, the third copy finds 2 + 4 >=
      // 6 and starts the next page.
      if (multiLabelCount + skipped(job, pageCount, places) >= places) await endPage(true);
      // Worked out again because endPage may have raised pageCount, and places are skipped on the
      // first page only.
      const offset = multiLabelCount + skipped(job, pageCount, places);
      const { x, y } = scalePosition(positionFor(label, sheet, offset, config[SHEET_DIRECTION])!, dpi);
      copyPicture(job, { data: page, width, height }, Math.round(x), Math.round(y));
      multiLabelCount++;
      // Each call begins an entry of its own, so the count below never changes an entry taken over
      // from the store.
      if (copy === 0 || placed.length === 0) {
        const { variables, numbers } = job;
        placed.push({ copies: 0, variables, ...(numbers && { numbers }) });
      }
      placed.at(-1)!.copies++;
    }
    if (!job.moreLabelsToPrint) await endPage(false);
    const partialJob = {
      ...PrintJobRecord({ multiLabelImageData: page, multiLabelCount, pageCount }),
      placed,
    };
    dispatch(PRINTER_SET_PARTIAL_JOB({ job: job.moreLabelsToPrint ? partialJob : null }));
  };

const skipped = ({ config }: PrintJobRecord, pageCount: number, places: number): number =>
  pageCount > 0 ? 0 : skippedPlaces(config, places);

const clear = (pixels: Uint8Array): Uint8Array => {
  // This fills the whole underlying buffer, whatever part the array views, so the array must own
  // its buffer.
  new Uint32Array(pixels.buffer).fill(PAPER);
  return pixels;
};

interface Page {
  readonly data: Uint8Array;
  readonly width: number;
  readonly height: number;
}

/** What would lie beyond the page's edges is left out. */
const copyPicture = (
  { image, imageWidth, imageHeight }: PrintJobRecord,
  page: Page,
  left: number,
  top: number,
): void => {
  if (!image) return;
  // Columns first up to, but without, last are on the page: a label 4 dots wide at left 10 of a
  // 12-dot page keeps columns 0 and 1.
  const first = Math.max(0, -left);
  const last = Math.min(imageWidth, page.width - left);
  // Even an empty copy could fail with a RangeError when its target lies past the end of the page.
  if (first >= last) return;
  for (let row = Math.max(0, -top); row < Math.min(imageHeight, page.height - top); row++) {
    const start = row * imageWidth;
    const target = ((top + row) * page.width + left + first) * 4;
    page.data.set(image.subarray((start + first) * 4, (start + last) * 4), target);
  }
};
