/*
 * Draws barcodes through the shared handler onto a canvas in the browser and reads them back with
 * zxing-wasm, so that what counts is mostly what a reader makes of the printed dots. Each test
 * starts with an empty canvas, adds a barcode, often changes its configuration on the same image,
 * and then scans the dithered picture or measures the image. A scan yields the reader's format
 * name and the text in one string, so a wrong symbology fails as a wrong text does. Other tests
 * check sizes, stored errors, overlapping drawings and how modules fit another resolution.
 */
import { FabricImage, StaticCanvas } from 'fabric';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import wasmUrl from 'zxing-wasm/reader/zxing_reader.wasm?url';
import { DitherWithKind } from '../../lib/dither';
import type { Values } from '../../lib/values';
import { DitherKinds } from '../../model/constants';
import { AppStateRecord, CanvasRecord } from '../../model/records';
import '../fabricSetup';
import { pixelAlignImageObject } from '../images/pixelAlignment';
import { getCanvasImageData } from '../testing/labelPixels';
import { BarcodeHandler, type NewBarcode } from './BarcodeHandler';
import { barcodeAtResolution } from './barcodeResolution';
import { Barcodes } from './symbologies';

const handler = BarcodeHandler.getInstance();
const width = 1000;
const height = 300;
let canvas: StaticCanvas;

beforeAll(() => {
  // The reader loads its binary from the address that the bundler gives, not from its default
  // place.
  prepareZXingModule({ overrides: { locateFile: () => wasmUrl } });
  // Failures are provoked on purpose here. The spy stays for all tests of the file, so errors
  // logged by others don't show either.
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

beforeEach(() => {
  canvas = new StaticCanvas(document.createElement('canvas'), { width, height });
  // Puts the label's origin into the middle of the canvas: the point 0, 0 lands on pixel 500, 150.
  canvas.viewportTransform = [1, 0, 0, 1, width / 2, height / 2];
});

/**
 * Without a text the barcode gets the sample data of its symbology. The promise rejects if the key
 * or the text is refused.
 */
const add = (key: string, text?: string): Promise<NewBarcode> =>
  handler.newBarcode({ uuid: key, canvas, state: AppStateRecord() }, key, text);

/** What a scanner reads from the printed label. */
const scan = async (): Promise<string> => {
  // Draws at once, not in a later frame, so that the pixels show the change just awaited.
  canvas.renderAll();
  const picture = getCanvasImageData(canvas, width, height);
  // Changes the pixels in place; the same picture is then given to the reader.
  DitherWithKind(picture, DitherKinds[0]!);
  // Readers take paper for black when it is transparent.
  new Uint32Array(picture.data.buffer).forEach((pixel, at, pixels) => {
    // The numbers share their memory with the picture. On little-endian machines the top byte is
    // the alpha value: 0xff000000, opaque black, gives 255 and stays, while a pixel with alpha 0
    // becomes opaque white.
    pixels[at] = pixel >>> 24 ? pixel : 0xffffffff;
  });
  // No formats are preselected, so the reader has to recognise the symbology by itself. Just the
  // first result counts, hence a test must leave a single barcode on the canvas.
  const [result] = await readBarcodes(picture, { tryHarder: true });
  return result ? `${result.format} ${result.text}` : 'nothing';
};

/** What a scanner reads of each symbology's sample data; null where no scanner is known that reads it. */
const samples: Readonly<Record<string, string | null>> = {
  BARCODE_AZTEC: 'Aztec Aztec 12345',
  BARCODE_CODEABAR: 'Codabar A12345673B',
  BARCODE_CODE11: null,
  BARCODE_CODE39: 'Code39 CODE 39R',
  BARCODE_CODE39_EXT: 'Code39Ext Code 39 ext0',
  BARCODE_CODE93: 'Code93 CODE 93',
  BARCODE_CODE128: 'Code128 Code 128',
  BARCODE_DATAMATRIX: 'DataMatrix 12345',
  BARCODE_DATAMATRIXRECT: 'DataMatrix 12345',
  BARCODE_EAN8: 'EAN8 95212340',
  BARCODE_EAN13: 'EAN13 9521234567899',
  BARCODE_EAN14: 'Code128 (01)09521234567899',
  BARCODE_GS1_128: 'Code128 (01)09521234567899(10)AB12',
  BARCODE_GS1DATABAR: 'DataMatrix (01)09521234567899(10)AB12',
  BARCODE_DATABAR_EXPANDED: 'DataBarExp (01)09521234567899(10)AB12',
  BARCODE_DATABAR_EXPANDED_STACKED: 'DataBarExpStk (01)09521234567899(10)AB12',
  BARCODE_DATABAR_STACKED: 'DataBarStk (01)09521234567899',
  BARCODE_GS1DATABAROMNI: 'DataBarOmni (01)09521234567899',
  BARCODE_HIBC_CODE39: 'Code39Ext a123PART5O',
  BARCODE_HIBC_CODE128: 'Code128 +A123PART5O',
  BARCODE_HIBC_DATA_MATRIX: 'DataMatrix +A123PART5O',
  BARCODE_HIBC_DATA_MATRIXRECT: 'DataMatrix +A123PART5O',
  BARCODE_HIBC_QRCODE: 'QRCode +A123PART5O',
  BARCODE_ISBN: 'EAN13 9781234567897',
  BARCODE_ITF: 'ITF 12345670',
  BARCODE_ITF14: 'ITF 09521234567899',
  BARCODE_MICRO_QRCODE: 'MicroQRCode 12345',
  BARCODE_MSI: null,
  BARCODE_PDF417: 'PDF417 PDF417 12345',
  BARCODE_PDF417_COMPACT: 'PDF417 PDF417 12345',
  BARCODE_MICRO_PDF417: 'MicroPDF417 MicroPDF417',
  BARCODE_GS1QRCODE: 'QRCode (01)09521234567899(10)AB12',
  BARCODE_QRCODE: 'QRCode https://example.com',
  BARCODE_ROYAL_MAIL: null,
  BARCODE_KIX: null,
  BARCODE_SSCC18: 'Code128 (00)095212345678901235',
  BARCODE_UPCA: 'EAN13 0012345678905',
  BARCODE_UPCE: 'UPCE 0012345000065',
  BARCODE_POSTNET: null,
  BARCODE_ONECODE: null,
};

test.each([
  ['as designed', 1],
  ['with 203 in place of 300 dots an inch', 203 / 300],
])('a new barcode of every symbology can be scanned from the dithered label, %s', async (_, ratio) => {
  // Collects all results before comparing, so that one failure lists every symbology that differs.
  // A new symbology needs an entry in the samples, be it null, or the comparison fails.
  const scanned: Record<string, string | null> = {};
  for (const key of Barcodes.keys()) {
    // The barcode of the previous round would otherwise be scanned too.
    canvas.clear();
    const { image, barcodeRecord } = await add(key);
    const config = { ...barcodeRecord.config, scale: 4 };
    // At scale 4 a module becomes 4 * 203 / 300 = 2.7 dots wide, which leaves room for whole dots.
    // The result is null for modules of less than a dot, which can't happen here.
    if (ratio !== 1) await handler.handleBarcodeConfig(image, barcodeAtResolution(config, ratio)!, false);
    // Where no reader is known, the test still proves that the barcode can be drawn without an
    // error.
    scanned[key] = samples[key] === null ? null : await scan();
  }
  expect(scanned).toEqual(samples);
});

// Each row has a name, a symbology, changes to its configuration and the expected scan. With
// parse, ^033 stands for the character with code 33, an exclamation mark. The old ISBN 097522980X
// gets the prefix 978 and a new check digit, 4 in place of X.
test.each<[string, string, Values, string]>([
  ['the values of a row replace the text', 'BARCODE_CODE128', { renderedText: 'Row 2' }, 'Code128 Row 2'],
  ['tabs and line ends can be typed', 'BARCODE_QRCODE', { text: 'a\\tb\\nc\nd' }, 'QRCode a\tb\r\nc\r\nd'],
  ['carets stay carets', 'BARCODE_CODE128', { text: '^033A' }, 'Code128 ^033A'],
  ['unless ASCII is encoded', 'BARCODE_CODE128', { text: '^033A', parse: true }, 'Code128 !A'],
  ['Western letters', 'BARCODE_CODE128', { text: 'Größe Ã© ÿ' }, 'Code128 Größe Ã© ÿ'],
  ['letters with accents of their own', 'BARCODE_CODE128', { text: 'Cafe\u0301' }, 'Code128 Café'],
  ['encoded letters', 'BARCODE_CODE128', { text: '^246', parse: true }, 'Code128 ö'],
  ['any letter', 'BARCODE_DATAMATRIX', { text: 'Größe 大' }, 'DataMatrix Größe 大'],
  ['Code 93 keeps its check digits', 'BARCODE_CODE93', { includecheck: false }, 'Code93 CODE 93'],
  ['the check digit can be left out', 'BARCODE_CODE39', { includecheck: false }, 'Code39 CODE 39'],
  ['a bare GTIN', 'BARCODE_GS1DATABAROMNI', { text: '09521234567899' }, 'DataBarOmni (01)09521234567899'],
  [
    'a bare GTIN stacked',
    'BARCODE_DATABAR_STACKED',
    { text: '09521234567899' },
    'DataBarStk (01)09521234567899',
  ],
  ['an ISBN without dashes', 'BARCODE_ISBN', { text: '9781234567897' }, 'EAN13 9781234567897'],
  ['an old ISBN without dashes', 'BARCODE_ISBN', { text: '097522980X' }, 'EAN13 9780975229804'],
  ['free rotation draws upright', 'BARCODE_CODE128', { rotate: '*', scale: 2 }, 'Code128 Code 128'],
  ['a quarter turn', 'BARCODE_CODE128', { rotate: 'R' }, 'Code128 Code 128'],
])('%s', async (_name, key, changes, expected) => {
  const { image, barcodeRecord } = await add(key);
  // The changes replace single settings of the new barcode, all others stay. The last argument is
  // true just in the test of stored errors, where the outcome goes into the record.
  await handler.handleBarcodeConfig(image, { ...barcodeRecord.config, ...changes }, false);
  expect(await scan()).toBe(expected);
});

test('the text under a barcode has all its letters', async () => {
  const { image, barcodeRecord } = await add('BARCODE_CODE128');
  const inkUnder = async (text: string) => {
    await handler.handleBarcodeConfig(image, { ...barcodeRecord.config, text }, false);
    const { width, height } = image.getElement();
    const copy = new OffscreenCanvas(width, height).getContext('2d')!;
    copy.drawImage(image.getElement(), 0, 0);
    // Adds up all bytes from row 90 downwards. Transparent paper counts nothing and opaque ink at
    // least its alpha value, so more letters give a larger sum.
    return copy.getImageData(0, 90, width, height - 90).data.reduce((sum, value) => sum + value, 0);
  };
  // Both texts have three characters, so the sums differ by the last letter, which must add more
  // than a twentieth.
  expect(await inkUnder('ÄÖÜ')).toBeGreaterThan(1.05 * (await inkUnder('ÄÖ ')));
});

test('QR codes count their scale in half pixels, a fixed size holds whatever the data', async () => {
  const { image, barcodeRecord } = await add('BARCODE_QRCODE', 'a');
  // A module has 12 dots in the picture, which is shown at half size: 21 modules of 6 pixels make
  // 126.
  expect([image.scaleX, image.getScaledWidth()]).toEqual([0.5, 21 * 6]);
  await handler.handleBarcodeConfig(image, { ...barcodeRecord.config, version: 5 }, false);
  // Version 5 has 17 + 4 * 5 = 37 modules a side, though the single letter would fit into 21.
  expect(image.getScaledWidth()).toBe(37 * 6);
});

test('a design holds a QR code with all the dots that its size says', async () => {
  const { image } = await add('BARCODE_QRCODE');
  const stored = await FabricImage.fromObject(image.toObject());
  const { naturalWidth } = stored.getElement() as HTMLImageElement;
  // The natural width is that of the stored picture itself. It would be smaller if the picture had
  // been saved at the size shown on the label.
  expect([naturalWidth, stored.width]).toEqual([image.width, image.width]);
  canvas.clear();
  canvas.add(stored);
  expect(await scan()).toBe('QRCode https://example.com');
});

test('a Data Matrix takes its fixed size by name or by number', async () => {
  const { image, barcodeRecord } = await add('BARCODE_DATAMATRIX', 'a');
  // The number 2 picks the second square size, 12 modules. With -1 or null the size follows the
  // data, and one letter fits into 10.
  for (const [version, modules] of [
    ['18x18', 18],
    [2, 12],
    [-1, 10],
    [null, 10],
  ]) {
    await handler.handleBarcodeConfig(image, { ...barcodeRecord.config, version }, false);
    expect(image.width).toBe((modules as number) * 4);
  }
});

test('an error is stored once, shown as a crossed box, and cleared by the next good drawing', async () => {
  const { image, barcodeRecord } = await add('BARCODE_EAN13');
  let record = CanvasRecord({ objects: [barcodeRecord] });
  const stored: unknown[] = [];
  // Reads the variable with each call, so the second drawing finds the error that the first one
  // stored.
  handler.getCanvasRecord = () => record;
  handler.updateCanvasRecord = (changed) => {
    record = changed;
    stored.push(changed.objects[0]!.config.error);
  };
  const draw = (text: string) =>
    handler.handleBarcodeConfig(image, { ...record.objects[0]!.config, renderedText: text }, true);
  await expect(draw('123')).rejects.toThrow('EAN-13 must be 12 or 13 digits');
  await expect(draw('1234')).rejects.toThrow('EAN-13 must be 12 or 13 digits');
  expect(await scan()).toBe('nothing');
  await draw('952123456789');
  expect(await scan()).toBe('EAN13 9521234567899');
  // Three drawings make two entries: the second failure has the same message as the first and
  // isn't stored again.
  expect(stored).toEqual(['EAN-13 must be 12 or 13 digits', null]);
});

test('of drawings that overlap the last one stays, also while the renderer still loads', async () => {
  const { image, barcodeRecord } = await add('BARCODE_EAN13');
  const draw = (text: string) =>
    handler.handleBarcodeConfig(image, { ...barcodeRecord.config, renderedText: text }, false);
  // All three start before any has ended. The middle one rejects, which must not end the waiting
  // for the last. Its check digit is 0, that of the first would be 3, so the scan tells them
  // apart.
  await Promise.allSettled([draw('952123456781'), draw('wrong'), draw('952123456782')]);
  expect(await scan()).toBe('EAN13 9521234567820');
});

test('aligning again moves nothing', async () => {
  const { image } = await add('BARCODE_CODE128');
  image.set({ left: 10.3, top: 7.8 });
  pixelAlignImageObject(image);
  // Compares the corner, whatever origin the image's own coordinates refer to.
  const place = image.getPointByOrigin('left', 'top');
  pixelAlignImageObject(image);
  expect(image.getPointByOrigin('left', 'top')).toEqual(place);
  expect([place.x, place.y].every(Number.isInteger)).toBe(true);
});

test('an unknown symbology and unfit data are refused and leave nothing behind', async () => {
  await expect(add('BARCODE_EAN13', 'x')).rejects.toThrow('EAN-13 must be 12 or 13 digits');
  // The refused barcode must not stay on the canvas as an empty image.
  expect(canvas.getObjects()).toEqual([]);
  await expect(add('BARCODE_CODE128', 'Maß 5 €')).rejects.toThrow(`Code 128 can't hold the character "€"`);
  await expect(add('BARCODE_NONE')).rejects.toThrow('barcode bcKey BARCODE_NONE not supported');
});

/** How many dots a module of each new barcode has in the renderer's picture. */
const drawnDots: Readonly<Record<string, number>> = {
  BARCODE_CODE128: 2,
  BARCODE_QRCODE: 12,
  BARCODE_DATAMATRIX: 4,
};

test.each([
  ['the nearest whole number', 'BARCODE_CODE128', { scale: 3 }, 203 / 300, 2],
  ['no more than its place holds', 'BARCODE_CODE128', { scale: 4 }, 203 / 300, 2],
  ['203 dots for two thirds of 300', 'BARCODE_CODE128', { scale: 2 }, 300 / 203, 3],
  ['a QR code counts in half pixels', 'BARCODE_QRCODE', { scale: 7 }, 203 / 300, 4],
  ['other square modules are drawn double', 'BARCODE_DATAMATRIX', { scale: 4 }, 203 / 300, 5],
  ['a turned one too', 'BARCODE_DATAMATRIX', { scale: 2, rotate: '*' }, 203 / 300, 2],
  ['less than a dot', 'BARCODE_CODE128', { scale: 1 }, 203 / 300, null],
])('a module at another resolution: %s', async (_, key, changes, ratio, dots) => {
  const { image, barcodeRecord } = await add(key);
  // Has to be counted before the barcode is drawn again, as the width of the picture changes with
  // its scale.
  const modules = image.width / drawnDots[key]!;
  const config = barcodeAtResolution({ ...barcodeRecord.config, ...changes }, ratio);
  if (config) await handler.handleBarcodeConfig(image, config, false);
  // If the module would be too small, the configuration is null, and so is the value compared.
  expect(config && image.getScaledWidth() / modules).toBe(dots);
});
