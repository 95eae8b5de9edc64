/*
 * Times how long the program takes to turn a row of values into pixels, against plain canvas code
 * that draws a like label. `drawBare` and `drawOurs` each prepare their canvas once and return a
 * function that draws one row, so the preparation stays out of the times. `run` lets the two
 * alternate, then fills one of the drawn pictures with shades and compares the program's dithering
 * with two simple loops on copies of it. Each comparison ends in `report`, which logs the medians
 * and their ratio.
 */
import { toCanvas } from 'bwip-js/browser';
import { Canvas } from 'fabric';
import { DitherWithKind } from '../../src/lib/dither';
import { DITHER_KIND_FS, DITHER_KIND_THRESHOLD, DitherKindMap } from '../../src/model/constants';
import { AppStateRecord, CanvasObjectRecord, CanvasRecord, VariableRecord } from '../../src/model/records';
import { BarcodeHandler } from '../../src/render/barcodes/BarcodeHandler';
import { CanvasSettings } from '../../src/render/fabricSetup';
import { newDynamicImage } from '../../src/render/images/imageObjects';
import { renderStateToCanvas } from '../../src/render/renderStateToCanvas';
import { getCanvasImageData } from '../../src/render/testing/labelPixels';
import { newText } from '../../src/render/text/newText';
import { labelContent } from '../../src/variables/valueMap';

// A label of 4 x 6 inches at 300 dpi with eight texts, a QR code, a Code 128 and a picture, drawn and read
// back for each row, then dithered; beside it the same work by hand, which uses none of the program's code.

const WIDTH = 1200;
const HEIGHT = 1800;
const TEXTS = 8;
const ROWS = 40;

/**
 * `codesOf` is the number that the barcodes are made from. It is apart from `row`, so that texts
 * and picture can change while the codes stay.
 */
type DrawRow = (row: number, codesOf: number) => Promise<ImageData>;

export const run = async (): Promise<void> => {
  // Row 9 shows the same picture as row 1, but neighbouring rows always differ.
  const pictures = await Promise.all(Array.from({ length: 8 }, (_, i) => newPicture(i)));
  const bare = drawBare(pictures);
  const ours = await drawOurs(pictures);
  await compare('draw and read, all new', bare, ours, (row) => row);
  // Only the first row has to make the codes for 0. Being one of 40, it hardly moves the median.
  await compare('draw and read, same barcodes', bare, ours, () => 0);
  // Drawn only to get image data of the right size, as its pixels are overwritten next.
  const picture = await ours(0, 0);
  fillWithGreys(picture);
  compareDithering('Floyd-Steinberg', picture, DITHER_KIND_FS, floydSteinberg);
  compareDithering('threshold', picture, DITHER_KIND_THRESHOLD, threshold);
};

/** Both take turns, so that whatever else the machine does meets both alike. */
const compare = async (
  name: string,
  bare: DrawRow,
  ours: DrawRow,
  codesOf: (row: number) => number,
): Promise<void> => {
  const times: [number[], number[]] = [[], []];
  for (let row = 1; row <= ROWS; row++) {
    for (const [i, draw] of [bare, ours].entries()) {
      const start = performance.now();
      // Awaited before the other side starts, or the two would share the time.
      await draw(row, codesOf(row));
      times[i]!.push(performance.now() - start);
    }
  }
  report(name, ...times);
};

const compareDithering = (
  name: string,
  picture: ImageData,
  kindId: string,
  bare: (data: Uint8ClampedArray) => void,
): void => {
  const times: [number[], number[]] = [[], []];
  for (let i = 0; i < ROWS; i++) {
    // Each side gets a copy of its own, made before the clock starts. The loops by hand write into
    // their data, so on a shared buffer the second side would find a picture that is already black
    // and white.
    const copies = [0, 1].map(() => new ImageData(picture.data.slice(), WIDTH)) as [ImageData, ImageData];
    let start = performance.now();
    bare(copies[0].data);
    times[0].push(performance.now() - start);
    start = performance.now();
    DitherWithKind(copies[1], DitherKindMap.get(kindId)!);
    times[1].push(performance.now() - start);
  }
  report(name, ...times);
};

const report = (name: string, bare: number[], ours: number[]): void => {
  // Sorts the arrays it is given in place, which no caller minds, as none uses them afterwards. Of
  // 40 times it takes index 20, the upper of the two in the middle.
  const [bareMs, oursMs] = [bare, ours].map((times) => times.sort((a, b) => a - b)[times.length >> 1]!);
  const ratio = (oursMs! / bareMs!).toFixed(2);
  console.log(
    `${name.padEnd(30)} ${oursMs!.toFixed(1).padStart(5)} ms, by hand ${bareMs!.toFixed(1).padStart(5)} ms, ratio ${ratio}`,
  );
};

/**
 * The hue moves 40 degrees with each number, from 0 to 280 for the eight pictures, so no two are
 * alike.
 */
const newPicture = async (number: number): Promise<string> => {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: 600, height: 400 });
  const context = canvas.getContext('2d')!;
  const fill = context.createLinearGradient(0, 0, 600, 400);
  fill.addColorStop(0, `hsl(${number * 40} 80% 90%)`);
  fill.addColorStop(1, `hsl(${number * 40} 80% 20%)`);
  context.fillStyle = fill;
  context.fillRect(0, 0, 600, 400);
  return canvas.toDataURL();
};

const textOf = (row: number, line: number): string => `Row ${row}, line ${line} of the label`;
const qrOf = (row: number): string => `https://example.com/parcels/${100000 + row}`;
const code128Of = (row: number): string => `PARCEL${100000 + row}`;

const drawBare = (pictures: readonly string[]): DrawRow => {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: WIDTH, height: HEIGHT });
  // `willReadFrequently` tells the browser that pixels are read back often, so that it can keep
  // them where reading is cheap.
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  const codes = [document.createElement('canvas'), document.createElement('canvas')] as const;
  // No row asks for -1, so the first one makes its codes.
  let drawnCodes = -1;
  return async (row, codesOf) => {
    const image = new Image();
    image.src = pictures[row % pictures.length]!;
    // Without waiting, the image might not be loaded when it is drawn, and its place would stay
    // blank.
    await image.decode();
    // The codes stay on canvases of their own, so a row with the same `codesOf` just copies them.
    if (drawnCodes !== codesOf) {
      toCanvas(codes[0], { bcid: 'qrcode', text: qrOf(codesOf), scale: 6 });
      toCanvas(codes[1], {
        bcid: 'code128',
        text: code128Of(codesOf),
        scale: 2,
        height: 15,
        includetext: true,
      });
      drawnCodes = codesOf;
    }
    // Leaves the background transparent, not white. The dithering loops below count such pixels as
    // paper.
    context.clearRect(0, 0, WIDTH, HEIGHT);
    context.font = '50px sans-serif';
    context.textBaseline = 'top';
    for (let line = 0; line < TEXTS; line++) context.fillText(textOf(row, line), 50, 50 + line * 70);
    context.drawImage(codes[0], 50, 700, codes[0].width / 2, codes[0].height / 2);
    context.drawImage(codes[1], 50, 1000);
    context.drawImage(image, 50, 1300);
    return context.getImageData(0, 0, WIDTH, HEIGHT);
  };
};

const drawOurs = async (pictures: readonly string[]): Promise<DrawRow> => {
  const element = document.createElement('canvas');
  document.body.append(element);
  const canvas = new Canvas(element, { ...CanvasSettings['canvas-id-user'], width: WIDTH, height: HEIGHT });
  // Moves the origin to the middle of the canvas. `add` takes that off again: a left of 50 becomes
  // 50 - 600 = -550, which is drawn at 50.
  canvas.viewportTransform = [1, 0, 0, 1, WIDTH / 2, HEIGHT / 2];
  const state = AppStateRecord();
  const objects: CanvasObjectRecord[] = [];
  // Needs the object on the canvas already, under the id of its record. The place goes to the
  // canvas object, the text with its placeholder into a copy of the record.
  const add = (record: CanvasObjectRecord, text: string, left: number, top: number): void => {
    const place = { originX: 'left', originY: 'top', left: left - WIDTH / 2, top: top - HEIGHT / 2 } as const;
    canvas.getObjectByUUID(record.id)!.set(place);
    objects.push(CanvasObjectRecord({ ...record, config: { ...record.config, text } }));
  };
  for (let line = 0; line < TEXTS; line++) {
    const options = { width: 1000, scaleX: 1.25, scaleY: 1.25 };
    const record = newText({ uuid: `text ${line}`, canvas, state }, 'sans-serif', 'text', options);
    add(record, `{LINE${line}}`, 50, 50 + line * 70);
  }
  const handler = BarcodeHandler.getInstance();
  const qr = await handler.newBarcode({ uuid: 'qr', canvas, state }, 'BARCODE_QRCODE');
  add(qr.barcodeRecord, '{QR}', 50, 700);
  const code128 = await handler.newBarcode({ uuid: 'code128', canvas, state }, 'BARCODE_CODE128');
  add(code128.barcodeRecord, '{CODE}', 50, 1000);
  const picture = await newDynamicImage({ uuid: 'picture', canvas, state }, null, true);
  add(picture!.record, '{PICTURE}', 50, 1300);
  // Canvas and records are made once; a row brings only new variables. Their names must match the
  // placeholders given to `add`, such as `LINE0` for `{LINE0}`.
  return async (row, codesOf) => {
    const values = {
      ...Object.fromEntries(Array.from({ length: TEXTS }, (_, line) => [`LINE${line}`, textOf(row, line)])),
      QR: qrOf(codesOf),
      CODE: code128Of(codesOf),
      PICTURE: pictures[row % pictures.length]!,
    };
    const variables = Object.entries(values).map(([name, value]) => VariableRecord({ name, value }));
    const present = CanvasRecord({ objects, variables, variablesCached: variables });
    const history = { past: [], present, future: [], marker: present };
    // The drawing must be finished before the pixels are read, or they would show the row before
    // or a part of this one.
    await renderStateToCanvas(await labelContent({ ...state, canvasRecord: history }), canvas, false);
    return getCanvasImageData(canvas, WIDTH, HEIGHT);
  };
};

/**
 * Red grows to the right and green downwards, blue repeats every 256 steps: x 600 and y 900 give
 * 127.5, 127.5 and 1500 % 256 = 220. Thus both dark and light areas occur, and many shades
 * between.
 */
const fillWithGreys = ({ data }: ImageData): void => {
  for (let at = 0; at < data.length; at += 4) {
    const x = (at / 4) % WIDTH;
    const y = Math.floor(at / 4 / WIDTH);
    data.set([(x * 255) / WIDTH, (y * 255) / HEIGHT, (x + y) % 256, 255], at);
  }
};

const threshold = (data: Uint8ClampedArray): void => {
  for (let at = 0; at < data.length; at += 4) {
    // The sum of the three channels stands for the brightness: a grey of 127 adds up to 381 and
    // becomes ink, 128 to 384 and becomes paper. Paper ends as transparent white, ink as opaque
    // black.
    const isPaper = data[at + 3] === 0 || data[at]! + data[at + 1]! + data[at + 2]! > 382;
    data[at] = data[at + 1] = data[at + 2] = isPaper ? 255 : 0;
    data[at + 3] = isPaper ? 0 : 255;
  }
};

/**
 * Spreads the error of each pixel with the weights 7, 3, 5 and 1 of 16. One row of errors is
 * enough, since `errors[x]` is read for this row before the next step overwrites it for the row
 * below. Pixels count from 1, so that `errors[x - 1]` exists at the left edge too.
 */
const floydSteinberg = (data: Uint8ClampedArray): void => {
  const errors = new Float32Array(WIDTH + 2);
  for (let y = 0, at = 0; y < HEIGHT; y++) {
    let ahead = 0;
    let below = 0;
    let belowAhead = 0;
    for (let x = 1; x <= WIDTH; x++, at += 4) {
      const grey = 0.299 * data[at]! + 0.587 * data[at + 1]! + 0.114 * data[at + 2]!;
      const level = grey + ahead + errors[x]!;
      const isPaper = level > 127.5;
      // A grey of 100 becomes ink and leaves 100: 43.75 go ahead, 18.75 below to the left, 31.25
      // below and 6.25 below ahead. A next pixel of 100 then has 143.75 and becomes paper.
      const error = isPaper ? level - 255 : level;
      ahead = (error * 7) / 16;
      errors[x - 1] = below + (error * 3) / 16;
      below = belowAhead + (error * 5) / 16;
      belowAhead = error / 16;
      data[at] = data[at + 1] = data[at + 2] = isPaper ? 255 : 0;
      data[at + 3] = isPaper ? 0 : 255;
    }
    // The last pixel has no right neighbour whose step would store its sum, so that happens here.
    errors[WIDTH] = below;
  }
};
