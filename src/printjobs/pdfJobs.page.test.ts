/*
 * Runs `queuePDFFiles` with a real store and small PDFs built as text, while messages, file
 * removal and the finishing of pictures are replaced. A started job reaches `printed.take`, which
 * notes its width and finishes it. As every page has a width of its own, the noted widths tell
 * which pages printed and in what order. Error texts collect in `printed.boxes`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { isPrinting } from '../model/busy';
import { PrinterRecord, type PrintJobRecord } from '../model/records';
import { getStore, PRINTER_ENUMERATE_SUCCESS, type Store } from '../model/store';
import { queuePDFFiles } from './pdfJobs';
import { cancelPrinting, finishJob } from './queue';

/**
 * Hoisted because the `vi.mock` factories, which use it, are moved above the imports.
 */
const printed = vi.hoisted(() => ({
  widths: [] as number[],
  boxes: [] as string[],
  take: (_job: PrintJobRecord) => {},
}));

vi.mock('../messages/window/messages', () => ({
  notify: (name: string, job: PrintJobRecord) => {
    if (name === 'startPrintJob') printed.take(job);
  },
  request: async (_name: string, { content }: { content: string }) => printed.boxes.push(content),
}));

vi.mock('../desktop/window/files', async (original) => ({
  ...(await original<object>()),
  removeFiles: async () => {},
}));

vi.mock('./finishPicture', () => ({
  finishPicture: async () => ({ image: null, tempFile: 'picture' }),
}));

/**
 * One byte for each letter, so that "\xff" stays a single byte and the stream lengths, counted in
 * letters, are right.
 */
const bytesOf = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0));

/** A document with a page of each width, in points, and the same on each page. */
const pdf = (widths: readonly number[], picture = '', content = '0 0 9 9 re f') => {
  // Objects 1 to 4 are the catalog, the page tree, the content and the picture, so pages are
  // numbered from 5.
  const pages = widths.map(
    (width, i) =>
      `${i + 5} 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 ${width} 72]/Contents 3 0 R/Resources<</XObject<</I 4 0 R>>>>>>endobj`,
  );
  return `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[${widths.map((_, i) => `${i + 5} 0 R`).join(' ')}]/Count ${widths.length}>>endobj
${pages.join('\n')}
4 0 obj<</Type/XObject/Subtype/Image/Width 9/Height 9/BitsPerComponent 8/ColorSpace/DeviceGray/Filter/DCTDecode/Length ${picture.length}>>stream
${picture}
endstream endobj
3 0 obj<</Length ${content.length}>>stream
${content}
endstream endobj
trailer<</Root 1 0 R>>`;
};

const file = (name: string, text: string) => ({ name, read: async () => bytesOf(text) });

let store: Store;
/**
 * At 72 dpi a point is one dot: a page 10 points wide gives an `imageWidth` of 10.
 */
const list = (...ids: string[]) =>
  store.dispatch(PRINTER_ENUMERATE_SUCCESS({ results: ids.map((id) => PrinterRecord({ id, dpi: 72 })) }));
const print = (...files: ReturnType<typeof file>[]) =>
  store.dispatch(queuePDFFiles(files, { printerId: 'P', showError: true }));
const isBusy = () => isPrinting(store.getState());

beforeEach(() => {
  store = getStore({ frozen: true });
  list('MOCK', 'P');
  printed.widths.length = 0;
  printed.boxes.length = 0;
  // Set anew for each test, as some tests wrap it.
  printed.take = (job) => {
    printed.widths.push(job.imageWidth);
    void store.dispatch(finishJob(job));
  };
});

test('pages that are drawn while the printer is not listed wait for it', async () => {
  const { take } = printed;
  printed.take = (job) => {
    // P leaves the list with the first job, yet the pages of both files still print, because the
    // printer is chosen once per call.
    list('MOCK');
    take(job);
  };
  await print(file('a.pdf', pdf([10, 11, 12, 13])), file('b.pdf', pdf([14])));
  expect(printed.widths).toEqual([10, 11, 12, 13, 14]);
  // A new call chooses again: P is gone, and a single listed printer is not enough for the
  // fallback, which needs two.
  await print(file('c.pdf', pdf([15])));
  expect(printed.boxes).toEqual([expect.stringContaining('at least one USB Thermal Printer')]);
});

test('files are part of the print from the moment they came, until they are cancelled', async () => {
  const { take } = printed;
  printed.take = (job) => {
    take(job);
    if (job.imageWidth === 11) store.dispatch(cancelPrinting());
  };
  const cancelled = print(file('a.pdf', pdf([10, 11, 12, 13])), file('b.pdf', pdf([14])));
  // Checked before anything is awaited: the files must count from the call itself, not from their
  // first page.
  expect(isBusy()).toBe(true);
  await cancelled;
  expect(printed.widths).toEqual([10, 11]);
  expect(isBusy()).toBe(false);
  // Cancelling ends only the calls made before it, and those end without an error box.
  await print(file('c.pdf', pdf([15])));
  expect(printed.widths).toEqual([10, 11, 15]);
  expect(printed.boxes).toEqual([]);
});

test('what does not print whole is told', async () => {
  // Its content draws the broken picture, which the default content leaves out. Page 1 fails, so
  // page 2, 11 wide, does not print either.
  const damaged = pdf([10, 11], '\xff\xd8 no picture', '9 0 0 9 0 0 cm /I Do');
  const whole = pdf([12]);
  await print(
    file('empty.pdf', pdf([])),
    file('damaged.pdf', damaged),
    file('half.pdf', whole.slice(0, whole.lastIndexOf('endstream'))),
    file('whole.pdf', whole),
  );
  // Each file fails by itself, so the last one still prints after three failures.
  expect(printed.widths).toEqual([12]);
  expect(printed.boxes.map((text) => text.replace('The PDF could not be printed. ', ''))).toEqual([
    'empty.pdf has no pages.',
    'damaged.pdf: Page 1 of 2 can not be drawn: It holds a damaged picture.',
    'half.pdf is damaged.',
  ]);
});
