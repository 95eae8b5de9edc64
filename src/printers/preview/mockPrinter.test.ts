/*
 * Sends print jobs through a PrinterManager to a MockPrinter and checks the files that come out.
 * `job` and `vectors` build the records; `readPdf` takes page sizes, picture places and texts from
 * the finished PDF, and `colourAt` draws a page to look at its colours. The tests share a
 * temporary folder and one page printer, while the manager, the preview and the list `opened`
 * start afresh for each test. The parts of a print have to be queued in order: `isFirstLabel`
 * begins a document, and a part without `moreLabelsToPrint` ends it.
 */
import { execFileSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { getDocument, OPS } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { PNG } from 'pngjs';
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { testFonts } from '../../../scripts/testFonts.mjs';
import { PagePrinter } from '../../desktop/main/pagePrinter';
import { temporaryPath } from '../../desktop/main/temporaryFiles';
import { packChangedDots } from '../../lib/changedDots';
import { roundToPrecision } from '../../lib/numbers';
import { packOneColour } from '../../lib/oneColour';
import { wait } from '../../lib/promises';
import type { Values } from '../../lib/values';
import { STORED_PICTURE } from '../../model/packedPicture';
import { PrintJobRecord } from '../../model/records';
import { AllSheets, labelsPerSheet, numberColumns } from '../../model/sheets';
import { twoColourPng } from '../../render/images/twoColourPng';
import { PrinterManager } from '../manager';
import { MockPrinter } from './mockPrinter';
import { previewFolder } from './previewFiles';

const folder = mkdtempSync(join(tmpdir(), 'preview-'));
// Imports are evaluated before this line, so the folder counts only for code that reads the
// variable when it is called.
process.env.TAVREL_DATA = folder;
Object.assign(process.env, testFonts());
afterAll(() => rmSync(folder, { recursive: true }));
// Silences the three levels for the whole file, so a failing test shows no log output of the code
// it runs.
for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});

// The PDF reader is made for browsers, which have it; Node 20 doesn't.
if (!('withResolvers' in Promise))
  Object.assign(Promise, {
    withResolvers: () => {
      const handles = {};
      const promise = new Promise((resolve, reject) => Object.assign(handles, { resolve, reject }));
      return Object.assign(handles, { promise });
    },
  });

const fontFiles: Record<string, string> = {
  plain: 'node_modules/@expo-google-fonts/source-sans-pro/SourceSansPro_400Regular.ttf',
  japanese: 'node_modules/@expo-google-fonts/noto-sans-jp/400Regular/NotoSansJP_400Regular.ttf',
};
/**
 * Shared by all tests and ended after the last one. A test that spies on its `print` has to
 * restore it, or the tests after it get the mock.
 */
const pagePrinter = new PagePrinter();
afterAll(() => pagePrinter.end());

const opened: string[] = [];
let manager: PrinterManager;
let preview: MockPrinter;
beforeEach(() => {
  // Emptied in place, because the array is a constant that the tests and the callbacks refer to.
  opened.length = 0;
  preview = new MockPrinter({
    getFont: (name) => (fontFiles[name] ? ({ raw: { path: fontFiles[name], weight: 400 } } as never) : null),
    openFile: (path) => opened.push(path),
    // Looks up `print` at each call, so a spy that a test puts on `pagePrinter` later takes effect
    // here. A method bound in advance would bypass it.
    printPage: (...page) => pagePrinter.print(...page),
  });
  manager = new PrinterManager(preview);
});

const INK = [0, 0, 0, 255];
const PAPER = [255, 255, 255, 0];

/** A picture whose left half is ink. */
const picture = (width: number, height: number, left = INK, right = PAPER): Uint8Array =>
  new Uint8Array(
    Array.from({ length: width * height }, (_, i) => (i % width < width / 2 ? left : right)).flat(),
  );

/**
 * Builds a complete single label, to which a test adds what it varies. The 40 by 20 dots at 20
 * dots an inch make 2 by 1 inches, which is the 144 by 72 points that many expectations rest on.
 * `values` are spread last and so win over the defaults.
 */
const job = (config: Values, values: Partial<PrintJobRecord> = {}): PrintJobRecord => {
  const { image = picture(40, 20), ...others } = values;
  const size = { imageWidth: 40, imageHeight: 20, ...others };
  const record = PrintJobRecord({
    window: '/designs/My Label (2).tqc',
    printer: preview.toRecord(),
    config: { metric: false, DPI_MODE: 20, ...config },
    isFirstLabel: true,
    totalCopies: values.copies ?? 1,
    ...size,
  });
  // With `image: null` the record gets neither dots nor changes; labels made of vectors, or with
  // dots of their own, come this way.
  if (!image) return record;
  const dots = packOneColour(image, size.imageWidth, size.imageHeight);
  // A picture that `packOneColour` doesn't take goes in as changed dots, so a record made here
  // carries one of the two forms, not both.
  return { ...record, ...(dots ? { dots } : { changes: packChangedDots(image, size.imageWidth) }) };
};

interface Page {
  readonly size: readonly number[];
  /** Left, top, width and height of each picture in points. */
  readonly pictures: readonly (readonly number[])[];
  readonly text: string;
}

/**
 * One-colour pictures are painted as masks, the others as images, so both operations count as a
 * picture.
 */
const pictureOperations = [OPS.paintImageMaskXObject, OPS.paintImageXObject];

/**
 * Reads every page back with pdf.js. Text pieces are joined without separators, and entries that
 * merely mark content have no `str` and add nothing.
 */
const readPdf = async (path: string): Promise<Page[]> => {
  // The copy is needed, as pdf.js refuses a Node Buffer although it is a Uint8Array.
  const document = await getDocument({ data: new Uint8Array(readFileSync(path)) }).promise;
  const pages: Page[] = [];
  for (let number = 1; number <= document.numPages; number++) {
    const page = await document.getPage(number);
    const [, , width, height] = page.view;
    const { fnArray, argsArray } = await page.getOperatorList();
    const pictures = fnArray.flatMap((operation, i) => {
      if (!pictureOperations.includes(operation)) return [];
      // Takes the last transform before the painting as the picture's place, without combining it
      // with outer ones. Its height is negative: a transform with width 144, height -72 and y 72
      // becomes top 0 and height 72.
      const [w, , , h, x, y] = argsArray[fnArray.lastIndexOf(OPS.transform, i)];
      return [[x, y + h, w, -h].map((length) => Number(length.toFixed(2)))];
    });
    const { items } = await page.getTextContent();
    const text = items.map((item) => ('str' in item ? item.str : '')).join('');
    pages.push({ size: [width, height], pictures, text });
  }
  return pages;
};

// Ten dots at 20 dpi are 36 points. The page grows by twice that, from 144 to 216, and the picture
// lies at one of its edges. So the picture's centre, at 144 or 72, is 36 points away from the
// page's centre at 108.
test.each([
  ['without shift', 0, 144, 0],
  ['to the right', 10, 144 + 72, 72],
  ['to the left', -10, 144 + 72, 0],
])('one label a page, %s', async (_, tuneX, width, x) => {
  await manager.queuePrintJob(job({ tuneX }));
  expect(await readPdf(opened[0]!)).toEqual([{ size: [width, 72], pictures: [[x, 0, 144, 72]], text: '' }]);
});

test('copies and further labels share one document, which is shown when it is complete', async () => {
  const config = { IGNORE_JOB_HANDLES_COPIES: true };
  const more = manager.queuePrintJob(job(config, { copies: 3, moreLabelsToPrint: true }));
  const last = manager.queuePrintJob(job(config, { isFirstLabel: false }));
  await more;
  // Both parts are queued before the first is awaited, so this looks at the moment between them:
  // the three copies are in, but the path is given out only after the last part.
  expect(preview.pdfPath('/designs/My Label (2).tqc')).toBeNull();
  await last;
  expect(opened).toEqual([preview.pdfPath('/designs/My Label (2).tqc')]);
  // The folder and the ending are dropped from the window's name, and the space, the blank with
  // its bracket and the closing bracket each turn into a single dash.
  expect(opened[0]).toMatch(/print-preview\/tv-preview-My-Label-2-\d+\.pdf$/);
  expect(await readPdf(opened[0]!)).toHaveLength(4);
  // The three copies hold their picture once.
  expect(readFileSync(opened[0]!, 'latin1').match(/\/ImageMask true/g)).toHaveLength(2);
});

test('a new print holds nothing of an abandoned one, whose file goes', async () => {
  const folder = await previewFolder();
  for (const MOCK_MODE of ['MOCK_MODE_PRINT', 'MOCK_MODE_SHEET']) {
    const before = readdirSync(folder).length;
    // This print never gets its last part. The next job has `isFirstLabel` set for the same
    // window, and that makes this one abandoned.
    await manager.queuePrintJob(job({ MOCK_MODE }, { moreLabelsToPrint: true }));
    await manager.queuePrintJob(job({ MOCK_MODE }));
    const pages = await readPdf(opened.pop()!);
    expect(pages.flatMap((page) => page.pictures)).toHaveLength(1);
    // Of the two files one remains per mode. The check waits, since the old file may go only after
    // the job has resolved.
    await vi.waitFor(() => expect(readdirSync(folder)).toHaveLength(before + 1));
  }
});

test('a cancelled print shows nothing, also not its further copies', async () => {
  // Kept with its `this` before the spy replaces it, so that the mock can still print for real.
  const printJob = preview.printJob.bind(preview);
  vi.spyOn(preview, 'printJob').mockImplementation((part) => {
    const printed = printJob(part);
    // Cancels from inside the call: the part with `copies` 3 has begun, but the manager hasn't got
    // its result yet.
    if (part.copies === 3) manager.cancelPrintJob('/designs/My Label (2).tqc');
    return printed;
  });
  await manager.queuePrintJob(job({ IGNORE_JOB_HANDLES_COPIES: true }, { copies: 4 }));
  expect(opened).toEqual([]);
  // A normal job for the same window then gives a single page, so the cancelled print leaves
  // neither pages nor a cancelled state behind.
  await manager.queuePrintJob(job({}));
  expect(await readPdf(opened[0]!)).toHaveLength(1);
});

test('once a full disk has room again, the print goes on where it stopped', async () => {
  // The class of file handles isn't exported by Node, so a real handle is opened just to reach its
  // prototype. A spy there catches the writes of every handle, including the one the document
  // already holds open.
  const probe = await open(join(folder, 'probe'), 'w');
  await probe.close();
  const failsThenPrints = async (label: PrintJobRecord) => {
    const write = vi.spyOn(Object.getPrototypeOf(probe), 'write');
    const full = Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' });
    write.mockRejectedValue(full);
    // Two failures in a row show that an attempt which fails doesn't spoil the state for the one
    // after it. Only then is the real write restored and the same label queued a third time.
    for (let attempt = 0; attempt < 2; attempt++)
      await expect(manager.queuePrintJob(label)).rejects.toThrow('The disk is full.');
    write.mockRestore();
    await manager.queuePrintJob(label);
  };
  // A row of 4000 dots at one bit each is 500 bytes, so this is a full picture of two million
  // bytes. Random bytes don't get smaller by compression, so there is much to write.
  const dots = randomBytes(500 * 4000);
  const label = (values: Partial<PrintJobRecord>) => {
    const size = { image: null, imageWidth: 4000, imageHeight: 4000 };
    // The dots are put on after `job` has run, because with `image: null` it adds none itself.
    return { ...job({ IGNORE_JOB_HANDLES_COPIES: true }, { ...size, ...values }), dots };
  };
  await manager.queuePrintJob(label({ moreLabelsToPrint: true }));
  await failsThenPrints(label({ isFirstLabel: false, copies: 2, moreLabelsToPrint: true }));
  await failsThenPrints(label({ isFirstLabel: false, copies: 3 }));
  expect(opened).toHaveLength(1);
  // One, two and three copies make six pages. A label lost in a failed attempt would give fewer,
  // one added again by a retry more.
  expect(await readPdf(opened[0]!)).toHaveLength(6);
});

// While opening is suppressed, the finished document is reached through `pdfPath` alone, and it
// stays there after `allowOpen`. Only the next print is opened for the user again.
test('another program that asked for the document gets it instead of the user', async () => {
  preview.suppressOpen('/designs/My Label (2).tqc');
  await manager.queuePrintJob(job({}));
  preview.allowOpen('/designs/My Label (2).tqc');
  expect(opened).toEqual([]);
  expect(await readPdf(preview.pdfPath('/designs/My Label (2).tqc')!)).toHaveLength(1);
  await manager.queuePrintJob(job({}));
  expect(opened).toHaveLength(1);
});

/**
 * Two labels of 2 inches with 0.5 between them fill the width of 4.5, and two rows of 1 inch fill
 * the height. A column therefore begins every 2.5 inches, or 180 points, and a row every 72.
 */
const fourPlaces = { SHEET_SIZE_WIDTH: '4.5', SHEET_SIZE_HEIGHT: 2, SHEET_SPACING_H: 0.5 };

// Five labels go down the columns. With the first place skipped, the first page takes three: the
// lower left, then both on the right. The other two begin the second page at its very first place,
// as the skip doesn't apply there.
test('labels fill sheets; places are skipped on the first page only', async () => {
  const config = {
    MOCK_MODE: 'MOCK_MODE_SHEET',
    ...fourPlaces,
    SHEET_DIRECTION: 'T_TO_B',
    SHEET_PRINT_SKIP: 1,
  };
  await manager.queuePrintJob(job(config, { copies: 2, moreLabelsToPrint: true }));
  await manager.queuePrintJob(job(config, { copies: 3, isFirstLabel: false }));
  const [first, second] = await readPdf(opened[0]!);
  const place = (column: number, row: number) => [column * 180, row * 72, 144, 72];
  expect(first).toMatchObject({ size: [324, 144], pictures: [place(0, 1), place(1, 0), place(1, 1)] });
  expect(second!.pictures).toEqual([place(0, 0), place(0, 1)]);
});

test('the labels of one job lie on their own places, each with its copies', async () => {
  // Two labels stacked in one picture of 40 by 40 dots. The second is the mirror image of the
  // first, so the half that is ink tells which label lies on a place.
  const image = new Uint8Array([...picture(40, 20), ...picture(40, 20, PAPER, INK)]);
  const placed = [2, 1].map((copies) => ({ copies, variables: {} }));
  const labels = job({ MOCK_MODE: 'MOCK_MODE_SHEET', ...fourPlaces }, { image, imageHeight: 40 });
  // `placed` gives the copies of each label from top to bottom of the picture: two of the first,
  // one of the second. Without a direction the places fill along the rows, so the second label
  // comes to the lower left and the lower right stays empty.
  await manager.queuePrintJob({ ...labels, placed });
  // Where each place has its left and its right half, and which of them is ink: two of the first label, one of the second.
  const halves = [0, 180].flatMap((x) =>
    [0, 72].map((y) => [x + 36, x + 108].map((at) => colourAt(opened[0]!, 0, at, y + 36)[0])),
  );
  expect(halves).toEqual([
    [0, 255],
    [255, 0],
    [0, 255],
    [255, 255],
  ]);
});

// The manager doesn't multiply here: three copies give three pictures on one page, neither three
// pages nor nine pictures.
test('a sheet holds each copy once, also where the design wants every copy rendered', async () => {
  const config = { MOCK_MODE: 'MOCK_MODE_SHEET', ...fourPlaces, IGNORE_JOB_HANDLES_COPIES: true };
  await manager.queuePrintJob(job(config, { copies: 3 }));
  expect((await readPdf(opened[0]!)).map((page) => page.pictures.length)).toEqual([3]);
});

// Five dots at 20 dpi are a quarter of an inch, or 18 points. The document handed to the target
// printer has its label moved by that much, while the one opened as a file keeps it at 0.
test('labels on sheets move for a printer behind the preview, not in a file', async () => {
  let page: Page | undefined;
  const print = async (_: string, { path }: { path: string }) => {
    // The document is read while the target prints it, so the check doesn't depend on how long the
    // file stays.
    page = (await readPdf(path))[0];
  };
  const office = { kind: 'system', sources: [], list: () => [], print } as const;
  const [getFont, printPage, openFile] = [() => null, async () => new Uint8Array(), () => {}];
  const behind = new PrinterManager(new MockPrinter({ getFont, printPage, openFile, targets: [office] }));
  const config = { MOCK_MODE: 'MOCK_MODE_SHEET', ...fourPlaces, tuneX: 5 };
  await behind.queuePrintJob(job({ ...config, MOCK_TARGET_PRINTER: 'Office' }));
  expect(page!.pictures).toEqual([[18, 0, 144, 72]]);
  await manager.queuePrintJob(job(config));
  expect((await readPdf(opened[0]!))[0]!.pictures).toEqual([[0, 0, 144, 72]]);
});

// Fills one sheet of each kind with labels and compares their places with the exact measures of
// the sheet, though the config holds only rounded ones.
test.each([
  [203, 'inches'],
  [300, 'inches'],
  [300, 'millimetres'],
])('labels lie where the sheet of each maker has its own, at %d dpi and in %s', async (dpi, unit) => {
  const metric = unit === 'millimetres';
  // As a design keeps them.
  const measure = (inches: number | null) =>
    String(roundToPrecision(inches! * (metric ? 25.4 : 1), metric ? 1 : 3));
  // Collects all deviations instead of failing at the first, so that one run names every sheet and
  // label that is off.
  const strays: string[] = [];
  // The rest are so large that their pictures take seconds.
  const small = AllSheets.filter(({ label }) => label.width * label.height < 5);
  for (const { skus, sheet, label } of small) {
    const config = {
      MOCK_MODE: 'MOCK_MODE_SHEET',
      DPI_MODE: dpi,
      metric,
      SHEET_SIZE_WIDTH: measure(sheet.width),
      SHEET_SIZE_HEIGHT: measure(sheet.height),
      SHEET_MARGIN_LEFT: measure(sheet.marginLeft),
      SHEET_MARGIN_TOP: measure(sheet.marginTop),
      SHEET_SPACING_H: measure(sheet.colSpacing),
      SHEET_SPACING_V: measure(sheet.rowSpacing),
    };
    // Rounded up to whole dots: a label 2.625 inches wide has 532.875 dots at 203 dpi and gets
    // 533. The picture can thus be slightly larger than its label, and `labelSize` passes on the
    // size the design would hold.
    const [imageWidth, imageHeight] = [Math.ceil(label.width * dpi), Math.ceil(label.height * dpi)];
    const image = new Uint8Array(imageWidth * imageHeight * 4);
    // Exactly as many copies as the sheet has places, so a second page means that the layout found
    // fewer places than there are.
    const copies = labelsPerSheet(label, sheet);
    const inUnit = (inches: number) => Number(measure(inches)) / (metric ? 25.4 : 1);
    const labelSize = { width: inUnit(label.width), height: inUnit(label.height) };
    await manager.queuePrintJob(job(config, { image, imageWidth, imageHeight, labelSize, copies }));
    const pages = await readPdf(opened.pop()!);
    if (pages.length !== 1) strays.push(`${skus[0]!.id}: ${pages.length} pages`);
    const columns = numberColumns(label, sheet);
    for (const [i, [x, y]] of pages[0]!.pictures.entries()) {
      // Places are counted along the rows: with three columns, label 4 is in the second column of
      // the second row.
      const left = sheet.marginLeft + (i % columns) * (label.width + sheet.colSpacing!);
      const top = sheet.marginTop + Math.floor(i / columns) * (label.height + sheet.rowSpacing!);
      // A tenth of a point is about 0.035 millimetres. Errors from the rounded measures must
      // therefore not add up from label to label across the sheet.
      if (Math.max(Math.abs(x! - left * 72), Math.abs(y! - top * 72)) > 0.1)
        strays.push(`${skus[0]!.id}: label ${i} at ${x}, ${y}`);
    }
  }
  expect(strays).toEqual([]);
});

// With a scale of 2 the sheet of 4.5 by 2 inches becomes 9 by 4, or 648 by 288 points. Label and
// spacing double as well, so the second label begins at 2.5 times 2 inches, or 360 points.
test('a scaled sheet is larger in everything', async () => {
  await manager.queuePrintJob(
    job({ MOCK_MODE: 'MOCK_MODE_SHEET', ...fourPlaces, SHEET_SIZE_SCALE: '2' }, { copies: 2 }),
  );
  const [page] = await readPdf(opened[0]!);
  expect(page).toMatchObject({
    size: [648, 288],
    pictures: [
      [0, 0, 288, 144],
      [360, 0, 288, 144],
    ],
  });
});

test('batch modes write files under the names of the design', async () => {
  const save = mkdtempSync(join(folder, 'save-'));
  const config = { MOCK_SAVE_LOCATION: save, IGNORE_JOB_HANDLES_COPIES: true };
  const images = { ...config, MOCK_MODE: 'MOCK_MODE_SAVE' };
  // Each copy becomes a picture file of its own, numbered from 1 after the chosen name.
  await manager.queuePrintJob(job({ ...images, MOCK_SAVE_FILENAME: 'tag' }, { copies: 2 }));
  const sheets = {
    ...config,
    ...fourPlaces,
    MOCK_MODE: 'MOCK_MODE_BATCH_PDF',
    IGNORE_JOB_HANDLES_COPIES: false,
  };
  await manager.queuePrintJob(job({ ...sheets, MOCK_SAVE_FILENAME: 'sheet' }, { copies: 3 }));

  const names = readdirSync(save).sort();
  expect(names).toEqual(['sheet.pdf', 'tag-1.png', 'tag-2.png']);
  const png = PNG.sync.read(readFileSync(join(save, 'tag-1.png')));
  // Compares the red value of the first dot, which is ink, with that of dot 39, the last of the
  // first row, which is paper.
  expect([png.width, png.height, png.data[0], png.data[39 * 4]]).toEqual([40, 20, 0, 255]);
  const pages = await readPdf(join(save, 'sheet.pdf'));
  // The job asks for three copies, yet all four places of the sheet are taken in this mode.
  expect(pages.map((page) => page.pictures.length)).toEqual([4]);
  // Batch modes put their files in the chosen folder only: nothing is opened for the user, and no
  // document is given out for the window.
  expect(opened).toEqual([]);
  expect(preview.pdfPath('/designs/My Label (2).tqc')).toBeNull();
});

test.each([
  ['no folder', { MOCK_MODE: 'MOCK_MODE_SAVE' }, 'Could not save file: no folder is chosen'],
  [
    'a lost folder',
    { MOCK_MODE: 'MOCK_MODE_SAVE', MOCK_SAVE_LOCATION: '/lost' },
    'Could not save file: there is no folder /lost',
  ],
  ['an unknown mode', { MOCK_MODE: 'X' }, 'Unknown mock mode: X'],
  ['an impossible page', { MOCK_MODE: 'MOCK_MODE_SHEET', SHEET_MARGIN_TOP: -1 }, 'bad configuration'],
  ['a printer that is gone', { MOCK_TARGET_PRINTER: 'office' }, 'Printer not found'],
])('fails with a reason: %s; the next job prints', async (_, config, message) => {
  const failing = manager.queuePrintJob(job(config));
  // Queued before the failure is awaited, so this also shows that a rejected job doesn't hold up
  // the one waiting behind it.
  const next = manager.queuePrintJob(job({}));
  await expect(failing).rejects.toThrow(message);
  await next;
  expect(opened).toHaveLength(1);
});

const RED = [255, 0, 0, 255];
const full = { COLOR_MODE: 'COLOR_MODE_FULL' };

// The expression looks at how the document stores the picture: RGB as JPEG data, or CMYK. Both
// forms change colours a little, so the dots read back are compared with limits instead of exact
// values.
test.each([
  ['full colour', {}, /\/DeviceRGB\s[\s\S]*\/DCTDecode/],
  ['for print shops', { COLOR_SPACE: 'COLOR_SPACE_CMYK' }, /\/DeviceCMYK\s/],
])('colours in the document: %s', async (_, config, stored) => {
  await manager.queuePrintJob(job({ ...full, ...config }, { image: picture(40, 20, RED) }));
  expect(readFileSync(opened[0]!, 'latin1')).toMatch(stored);
  const row = await firstRow(opened[0]!);
  expect(row[0]).toBeGreaterThan(200);
  expect(Math.max(row[1]!, row[2]!)).toBeLessThan(60);
  expect(row.at(-2)).toBeGreaterThan(250);
});

// Forty dots take five bytes. The twenty dots of ink fill two bytes and the upper half of the
// third, the paper the rest, hence 0x0f in the middle.
test('one-colour pictures hold one bit a dot, and ink is what is painted', async () => {
  await manager.queuePrintJob(job({}));
  // Unset bits are painted.
  expect([...(await firstRow(opened[0]!))]).toEqual([0, 0, 0x0f, 0xff, 0xff]);
});

/** The first row of the first picture as the document's reader unpacks it. */
const firstRow = async (path: string): Promise<Uint8Array> => {
  const document = await getDocument({ data: new Uint8Array(readFileSync(path)) }).promise;
  const page = await document.getPage(1);
  const { fnArray, argsArray } = await page.getOperatorList();
  const drawn = fnArray.findIndex((operation) => pictureOperations.includes(operation));
  const [picture] = argsArray[drawn];
  // The callback runs once the picture is unpacked. A mask's argument is an object with the
  // picture's name in `data`; for other pictures the argument is the name itself.
  const { data, height } = await new Promise<ImageData>((resolve) =>
    page.objs.get(picture.data ?? picture, resolve),
  );
  // Dividing by the height gives the bytes of a row, whatever number of bits or bytes a dot takes.
  return new Uint8Array(data.subarray(0, data.length / height));
};

/** The colour at a place of a page, in points. */
const colourAt = (pdf: string, page: number, x: number, y: number): number[] => {
  // pdftoppm counts pages from 1, callers from 0. At 72 dpi a pixel is a point, so `x` and `y`
  // serve as pixel numbers and must be whole. The PNG has four bytes a pixel, of which the opacity
  // is left out.
  const number = String(page + 1);
  const drawn = execFileSync('pdftoppm', ['-png', '-r', '72', '-f', number, '-l', number, pdf]);
  const { width, data } = PNG.sync.read(drawn);
  return [...data.subarray((y * width + x) * 4, (y * width + x) * 4 + 3)];
};

/**
 * The drawing's 40 by 20 units cover 144 by 72 points, so a unit is 3.6 points. That is how the
 * places given to `colourAt` relate to the shapes drawn here.
 */
const vectors = (content: string): Partial<PrintJobRecord> => ({
  image: null,
  svg: `<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20" viewBox="0 0 40 20">${content}</svg>`,
});

/** The browser that draws vectors starts slowly on a busy computer. */
const patience = { timeout: 60_000 };

test('vectors stay vectors, each label with names of its own, and texts stay texts', patience, async () => {
  // Both coloured labels call their gradient `a`. If the names met in one document, one label
  // would take the colour of the other; the point 36, 36 lies at 10, 10 in the rectangle that
  // shows it.
  const label = (colour: string, text: string) =>
    vectors(
      `<linearGradient id="a"><stop stop-color="${colour}"/></linearGradient><rect width="20" height="20" fill="url(#a)"/>` +
        `<text x="20" y="15" font-family="plain" font-size="5">${text}</text>`,
    );
  const config = { COLOR_MODE: 'COLOR_MODE_FULL' };
  await manager.queuePrintJob(job(config, { ...label('red', 'Tea 绿茶'), moreLabelsToPrint: true }));
  // A label without any content still takes a page, so the blue one is page 2 counted from 0.
  await manager.queuePrintJob(job(config, { ...vectors(''), isFirstLabel: false, moreLabelsToPrint: true }));
  await manager.queuePrintJob(job(config, { ...label('blue', 'é'), isFirstLabel: false }));
  const pages = await readPdf(opened[0]!);
  expect(pages).toMatchObject([
    { size: [144, 72], pictures: [], text: 'Tea 绿茶' },
    { text: '' },
    { size: [144, 72], pictures: [], text: 'é' },
  ]);
  expect(readFileSync(opened[0]!, 'latin1')).toMatch(/\/FontName \/\w+\+SourceSansPro-Regular/);
  const [red, blue] = [0, 2].map((page) => colourAt(opened[0]!, page, 36, 36));
  expect([red, blue]).toEqual([
    [255, 0, 0],
    [0, 0, 255],
  ]);
});

test('in a long print, pictures stand once, and letters read as themselves', patience, async () => {
  const photo = new PNG({ width: 2, height: 2 });
  photo.data.set([...RED, ...RED, ...RED, ...RED]);
  const path = temporaryPath('img');
  writeFileSync(path, PNG.sync.write(photo, { colorType: 2 }));
  // Refers to the picture's file by its path instead of holding the content. All labels use the
  // same reference, which is what lets the document store it once.
  const stored = `${STORED_PICTURE}${encodeURIComponent(path)}`;
  const pictureOf = (source: string, x: number) =>
    `<image x="${x}" width="10" height="10" preserveAspectRatio="none" xlink:href="${source}"/>`;
  // Sixteen dots in a single row, stretched to ten units. The first is always ink and the others
  // follow the bits of the label's number; unset ones are transparent.
  const barcode = (label: number) => {
    const dots = Array.from({ length: 16 }, (_, dot) =>
      dot === 0 || (label >> dot) & 1 ? INK : [0, 0, 0, 0],
    );
    const data = new Uint8ClampedArray(dots.flat());
    return twoColourPng({ width: 16, height: 1, data } as ImageData, 3)!;
  };
  // Each label has a text of its own, for example "8月1日 水" for label 8, so order and content are
  // both checked. Each of the characters used also exists in Unicode as a radical that a font can
  // draw with the same glyph, so a text read back by its glyphs could come out as the other
  // character.
  const count = 120;
  for (let label = 0; label < count; label++) {
    const svg =
      `<text x="0" y="18" font-family="japanese" font-size="6">${label}月${label % 7}日 ${'見人水'[label % 3]}</text>` +
      `${pictureOf(stored, 0)}${pictureOf(barcode(label), 20)}`;
    const place = { isFirstLabel: label === 0, moreLabelsToPrint: label < count - 1 };
    await manager.queuePrintJob(job({ COLOR_MODE: 'COLOR_MODE_FULL' }, { ...vectors(svg), ...place }));
  }
  const pages = await readPdf(opened[0]!);
  expect(pages.map(({ text }) => text)).toEqual(
    Array.from({ length: count }, (_, label) => `${label}月${label % 7}日 ${'見人水'[label % 3]}`),
  );
  const file = readFileSync(opened[0]!, 'latin1');
  // The line break in the expression keeps out longer numbers that begin with 2.
  expect(file.match(/\/Width 2\n/g)).toHaveLength(1);
  // The barcode's first dot is ink, its second one tells the label's number and lets the paper through.
  const last = count - 1;
  // At 75 points, or 20.8 units, lies the barcode's second dot, as each is 0.625 units wide. Bit 1
  // is unset in 117 and set in 119, hence white and black.
  expect([last - 2, last].map((page) => colourAt(opened[0]!, page, 75, 10))).toEqual([
    [255, 255, 255],
    [0, 0, 0],
  ]);
  expect(colourAt(opened[0]!, last, 10, 10)).toEqual([255, 0, 0]);
});

const fullColour = { COLOR_MODE: 'COLOR_MODE_FULL' };
const textLabel = (text: string) => vectors(`<text y="9" font-size="5"><tspan>${text}</tspan></text>`);

test(
  'labels that a printer gets one by one are drawn together, and each document has its own',
  patience,
  async () => {
    const photo = new PNG({ width: 1, height: 1 });
    photo.data.set(RED);
    const source = `data:image/png;base64,${PNG.sync.write(photo, { colorType: 2 }).toString('base64')}`;
    const labels = ['one', 'two', 'three'].map((text) =>
      vectors(
        `<text y="9" font-size="5">${text}</text><image x="20" width="9" height="9" xlink:href="${source}"/>`,
      ),
    );
    const printed: unknown[] = [];
    // The target gets each label as a document of its own. The point 90, 16 lies at 25, 4.4 units,
    // inside the picture.
    const print = async (_: string, { path }: { path: string }) => {
      printed.push([(await readPdf(path)).map(({ text }) => text), colourAt(path, 0, 90, 16)]);
    };
    const office = { kind: 'system', sources: [], list: () => [], print } as const;
    // Counts the drawings while still doing them.
    const printPage = vi.fn((...page: Parameters<PagePrinter['print']>) => pagePrinter.print(...page));
    const behind = new PrinterManager(
      new MockPrinter({ getFont: () => null, printPage, openFile: () => {}, targets: [office] }),
    );
    const config = { ...fullColour, MOCK_TARGET_PRINTER: 'Office' };
    const [first, ...others] = labels.map((label, index) =>
      job(config, { ...label, isFirstLabel: index === 0, moreLabelsToPrint: true }),
    );
    // The first job carries the other labels in `ahead`. They are queued as usual afterwards, but
    // one call of `printPage` has to be enough for all three.
    await behind.queuePrintJob({ ...first!, ahead: others });
    for (const label of others) await behind.queuePrintJob(label);
    expect(printed).toEqual(['one', 'two', 'three'].map((text) => [[text], [255, 0, 0]]));
    expect(printPage).toHaveBeenCalledTimes(1);
  },
);

test('what was drawn ahead for a printer serves no other print', patience, async () => {
  const dot = (colour: number[]) => {
    const png = new PNG({ width: 1, height: 1 });
    png.data.set(colour);
    const content = PNG.sync.write(png, { colorType: 2 }).toString('base64');
    // The path's id is made from the colour, so the labels differ in their names as well as in
    // their pictures.
    return vectors(
      `<image x="20" width="9" height="9" xlink:href="data:image/png;base64,${content}"/><path id="${colour}" fill="red" d="M0 0h9v20z"/>`,
    );
  };
  const [red, green, blue, yellow] = [RED, [0, 255, 0, 255], [0, 0, 255, 255], [255, 255, 0, 255]].map(dot);
  const print = async () => {};
  const office = { kind: 'system', sources: [], list: () => [], print } as const;
  const behind = new PrinterManager(
    new MockPrinter({
      getFont: () => null,
      openFile: (path) => opened.push(path),
      printPage: (...page) => pagePrinter.print(...page),
      targets: [office],
    }),
  );
  const toOffice = { ...fullColour, MOCK_TARGET_PRINTER: 'Office' };
  // Green is drawn here together with red for the office printer. It is also the first label of
  // the print to a file below, where a leftover drawing would be most likely to turn up.
  await behind.queuePrintJob({
    ...job(toOffice, { ...red, moreLabelsToPrint: true }),
    ahead: [job(toOffice, green)],
  });
  await behind.queuePrintJob(job(toOffice, { ...green, isFirstLabel: false }));

  for (const [index, label] of [green, blue, yellow].entries())
    await behind.queuePrintJob(
      job(fullColour, { ...label, isFirstLabel: index === 0, moreLabelsToPrint: index < 2 }),
    );
  expect([0, 1, 2].map((page) => colourAt(opened[0]!, page, 90, 16))).toEqual([
    [0, 255, 0],
    [0, 0, 255],
    [255, 255, 0],
  ]);

  // Red was drawn before without CMYK. Taken over from there, it would still be pure red at this
  // point, which lies in the triangle and not in the picture.
  await behind.queuePrintJob(job({ ...fullColour, COLOR_SPACE: 'COLOR_SPACE_CMYK' }, red));
  expect(colourAt(opened[1]!, 0, 4, 3)).not.toEqual([255, 0, 0]);
});

test('a long print for a print shop keeps its inks while another window prints', patience, async () => {
  let goOn = () => {};
  // Holds back every drawing until `goOn` is called, so the labels of both windows can be queued
  // while the first drawing is still under way.
  const held = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  // Taken from the prototype, since the spy sits on the instance: calling `pagePrinter.print`
  // inside the mock would lead back to the mock.
  const { print } = PagePrinter.prototype;
  const drawing = vi.spyOn(pagePrinter, 'print').mockImplementation(async (...page) => {
    await held;
    return print.apply(pagePrinter, page);
  });
  onTestFinished(() => drawing.mockRestore());
  const inInks = { ...fullColour, COLOR_SPACE: 'COLOR_SPACE_CMYK' };
  const red = (number: number) => vectors(`<path id="n${number}" fill="red" d="M0 0h40v20z"/>`);
  for (let number = 0; number <= 50; number++) {
    const place = { isFirstLabel: number === 0, moreLabelsToPrint: true };
    await manager.queuePrintJob(job(inInks, { ...red(number), ...place }));
  }
  const other = { window: '/designs/other.tqc', moreLabelsToPrint: true };
  await manager.queuePrintJob(job(fullColour, { ...red(0), ...other }));
  goOn();
  // Presupposes that a drawing has begun before the last label is queued; otherwise there would be
  // no first result to wait for.
  await drawing.mock.results[0]!.value;
  // Gives the code that waits for the drawing a turn to go on before the last label comes.
  await wait(0);
  await manager.queuePrintJob(job(inInks, { ...red(51), isFirstLabel: false }));
  const [first, last] = [0, 51].map((page) => colourAt(opened[0]!, page, 100, 10));
  // Pages 0 and 51 are drawn at different times, one before and one after the other window's job
  // was queued, and must show the same red made of inks.
  expect(first).toEqual(last);
  expect(first).not.toEqual([255, 0, 0]);
});

// The failure comes with the last part, when the earlier label is already in the print. The same
// record is queued again, and the document must hold both texts once.
test('vectors that could not be drawn are drawn at the next attempt', patience, async () => {
  await manager.queuePrintJob(job(fullColour, { ...textLabel('first'), moreLabelsToPrint: true }));
  const label = job(fullColour, { ...textLabel('last'), isFirstLabel: false });
  const print = vi.spyOn(pagePrinter, 'print').mockRejectedValue(new Error('The browser has ended'));
  await expect(manager.queuePrintJob(label)).rejects.toThrow('The browser has ended');
  print.mockRestore();
  await manager.queuePrintJob(label);
  expect(await readPdf(opened[0]!)).toMatchObject([{ text: 'first' }, { text: 'last' }]);
});

test('labels drawn side by side are all there after one more attempt', patience, async () => {
  const ended = new Error('The browser has ended');
  const { print } = PagePrinter.prototype;
  // The first and third drawing fail, the second succeeds, and later calls reach the real method,
  // as the prepared results are used up.
  const drawing = vi
    .spyOn(pagePrinter, 'print')
    .mockRejectedValueOnce(ended)
    .mockImplementationOnce((...page) => print.apply(pagePrinter, page))
    .mockRejectedValueOnce(ended);
  onTestFinished(() => drawing.mockRestore());
  const texts = Array.from({ length: 160 }, (_, label) => `Tea ${label}`);
  const failures: Error[] = [];
  for (const [label, text] of texts.entries()) {
    const place = { isFirstLabel: label === 0, moreLabelsToPrint: label < texts.length - 1 };
    const one = job(fullColour, { ...textLabel(text), ...place });
    // Each label gets one more attempt; a second failure of the same label would end the test. Two
    // drawings fail, but only one error may come out.
    await manager.queuePrintJob(one).catch((error) => {
      failures.push(error);
      return manager.queuePrintJob(one);
    });
  }
  expect(failures).toEqual([ended]);
  expect((await readPdf(opened[0]!)).map(({ text }) => text)).toEqual(texts);
});

test('a label that can not be drawn is named, and all others print', patience, async () => {
  const { print } = PagePrinter.prototype;
  // Fails any drawing whose page contains the bad label, also when it is drawn together with
  // others. The good ones therefore have to be drawn again without it.
  const fails = vi
    .spyOn(pagePrinter, 'print')
    .mockImplementation((html, ...rest) =>
      html.includes('Bad') ? Promise.reject(new Error('Too long')) : print.call(pagePrinter, html, ...rest),
    );
  onTestFinished(() => fails.mockRestore());
  const texts = Array.from({ length: 60 }, (_, label) => (label === 22 ? 'Bad &amp; ugly' : `Tea ${label}`));
  const jobs = texts.map((text, label) =>
    job(fullColour, { ...textLabel(text), isFirstLabel: label === 0, moreLabelsToPrint: label < 59 }),
  );
  // None of these may reject: the bad label is reported only with the last part, after which
  // nothing has been opened yet.
  for (const one of jobs.slice(0, -1)) await manager.queuePrintJob(one);
  await expect(manager.queuePrintJob(jobs.at(-1)!)).rejects.toThrow(
    'Can not be drawn as vectors: label 23 (Bad & ugly). "Resume" prints all others.',
  );
  expect(opened).toEqual([]);
  // Queuing the last part once more completes the document. The bad label, at index 22 and so
  // named as number 23, leaves an empty page, and the others keep their places.
  await manager.queuePrintJob(jobs.at(-1)!);
  const pages = await readPdf(opened[0]!);
  expect(pages.map(({ text }) => text)).toEqual(texts.with(22, ''));
});

test('a drawing without end is cancelled within a second, and the next one is drawn', patience, async () => {
  await manager.queuePrintJob(job(fullColour, textLabel('before')));
  // Each level uses the one below ten times, so the ninth stands for a thousand million copies of
  // the path, from a very short text.
  const levels = Array.from({ length: 9 }, (_, level) => {
    const below = `<use href="#l${level}"/>`.repeat(10);
    return `<g id="l${level + 1}">${below}</g>`;
  });
  const endless = vectors(`<defs><path id="l0" d="M0 0h9v9z"/>${levels.join('')}</defs><use href="#l9"/>`);
  const print = vi.spyOn(pagePrinter, 'print');
  onTestFinished(() => print.mockRestore());
  const printed = manager.queuePrintJob(job(fullColour, endless));
  // Waits until the drawing has been asked for, and then half a second more, so that the
  // cancelling meets a drawing at work and not a job in the queue.
  await vi.waitFor(() => expect(print).toHaveBeenCalled());
  await wait(500);
  const begun = performance.now();
  manager.cancelPrintJob('/designs/My Label (2).tqc');
  // A cancelled print resolves and doesn't reject. The one document in `opened` is still that of
  // the first job.
  await printed;
  expect(performance.now() - begun).toBeLessThan(1000);
  expect(opened).toHaveLength(1);
  await manager.queuePrintJob(job(fullColour, textLabel('after')));
  expect(await readPdf(opened[1]!)).toMatchObject([{ text: 'after' }]);
});
