/*
 * Runs picture requests through to the drawn pixels of a real canvas, with a map standing in for
 * the disk. Before each test, a new image object is made and the map is filled afresh, so no test
 * depends on another's picture. A test puts bytes into the map, requests a source by its text, and
 * then looks at a pixel, a size or the whole canvas. Drawing is forced before the canvas is read,
 * as a finished load only asks for it.
 */
import { type FabricImage, StaticCanvas } from 'fabric';
import { beforeEach, expect, test, vi } from 'vitest';
import { ELEMENT_IMAGE_DYNAMIC } from '../../model/constants';
import { changeOpenFile } from '../../model/openFile';
import { AppStateRecord, CanvasObjectRecord } from '../../model/records';
import '../fabricSetup';
import { adjustCanvasPropertiesForHideOnPrint } from '../hideOnPrint';
import { newDynamicImage } from './imageObjects';
import { handleImagePlaceholderConfig } from './pictureLoading';
import { showsPlaceholder } from './placeholder';

/** Files by path; a file that is a promise takes its time. */
const files = vi.hoisted(() => new Map<string, Uint8Array | Promise<Uint8Array>>());
// Only the reading of pictures is replaced. The mock runs before the imports, which is why the map
// has to be hoisted too.
vi.mock('../../desktop/window/files', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  // The first place that has an entry wins, as with a real search through folders. Null stands for
  // a missing file, and a promise in the map is waited for.
  readPicture: async (places: readonly string[]) => {
    if (places[0]!.startsWith('http')) throw new Error('no network');
    return files.get(places.find((path) => files.has(path)) ?? '') ?? null;
  },
}));

/**
 * Later tests replace the width and height by their exact text, so a change of the spelling here
 * would leave those replacements without effect.
 */
const svg = (width: number, height: number, color = 'black'): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="${color}"/></svg>`;

const png = async (width: number, height: number, color: string, type = 'image/png'): Promise<Uint8Array> => {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width, height });
  const context = canvas.getContext('2d')!;
  context.fillStyle = color;
  context.fillRect(0, 0, width, height);
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type));
  return new Uint8Array(await blob!.arrayBuffer());
};

let image: FabricImage;
let config: Readonly<Record<string, unknown>>;

/**
 * The source is set last and wins over the changes. Settings that a request returns are not kept:
 * the next one starts from the same config again.
 */
const show = (renderedText: string, changes = {}) =>
  handleImagePlaceholderConfig(image, { ...config, ...changes, renderedText });

const colorShown = (): string => {
  image.canvas!.renderAll();
  return [...image.canvas!.getContext().getImageData(200, 200, 1, 1).data].join();
};

beforeEach(async () => {
  // A StaticCanvas does not count as the screen, so requests wait for the picture itself and never
  // give up after the patience time.
  const canvas = new StaticCanvas(document.createElement('canvas'), { width: 400, height: 400 });
  // Moves the canvas's origin to pixel 200, 200, the one that colorShown reads.
  canvas.viewportTransform = [1, 0, 0, 1, 200, 200];
  const created = await newDynamicImage({ uuid: 'a', canvas, state: AppStateRecord() }, null, true);
  ({ image } = created!);
  config = created!.record.config;
  files.clear();
  files.set('/red.png', await png(100, 50, 'red'));
  files.set('/blue.png', await png(100, 50, 'blue'));
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

test('of overlapping requests the newest picture shows, and all callers wait for it', async () => {
  let finish = (_file: Uint8Array): void => {};
  files.set('/slow.png', new Promise((resolve) => (finish = resolve)));
  const first = show('/slow.png', { brightness: 1 });
  // Gives the load time to start on the slow file. Without the pause it would see only the newest
  // request, and nothing would overlap.
  await new Promise((resolve) => setTimeout(resolve, 20));
  const second = show('/red.png');
  const third = show('/blue.png');
  finish(await png(100, 50, 'green'));
  // The green picture is dropped because its config is no longer the newest, and the loop goes on
  // to blue; red is never read. The first caller still gets its own settings back.
  expect((await first).brightness).toBe(1);
  expect(colorShown()).toBe('0,0,255,255');
  await Promise.all([second, third]);
  expect(colorShown()).toBe('0,0,255,255');
});

test('the same source gives the same picture whatever was shown in between', async () => {
  const shots: string[] = [];
  for (const source of ['/red.png', svg(300, 20, 'blue'), '/none.png', '/red.png']) {
    await show(source);
    image.canvas!.renderAll();
    shots.push(image.canvas!.toDataURL());
  }
  expect(shots[3]).toBe(shots[0]);
  // Three different pictures for four sources: red twice, the SVG, and the placeholder for the
  // missing file.
  expect(new Set(shots).size).toBe(3);
});

test('a picture that cannot be loaded never leaves the one before', async () => {
  files.set('/broken.png', new Uint8Array([1, 2, 3]));
  files.set('/empty.png', new Uint8Array());
  for (const source of ['/none.png', '/broken.png', '/empty.png', '', 'http://example.com/a.png']) {
    await show('/red.png');
    // Only the empty file rejects, and it does so after the placeholder is in place. The other
    // sources resolve with the placeholder.
    await show(source, { hideOnError: true }).catch((error) => expect(error.message).toBe('file empty'));
    // The source is compared with itself so that a failure tells which one it was.
    expect([source, showsPlaceholder(image), image.opacity]).toEqual([source, true, 0]);
  }
  await show('/red.png', { hideOnError: true });
  expect(colorShown()).toBe('255,0,0,255');
});

test('SVG text is drawn at its scaled size and keeps its own', async () => {
  const result = await show(svg(10, 20), { scale: 3 });
  expect([image.width, image.height, image.scaleX]).toEqual([30, 60, 1]);
  expect([result.image_width, result.image_height]).toEqual([10, 20]);
});

test('millimetres count, but for pictures that their owners have sized without them', async () => {
  const logo = svg(50, 25).replace('"50"', '"50mm"').replace('"25"', '"25mm"');
  await show(logo);
  // At 96 pixels an inch, 50 mm are 188.98 pixels and 25 mm are 94.49.
  expect([image.width, image.height]).toEqual([189, 94]);
  await show(logo, { countsUnits: undefined });
  expect([image.width, image.height]).toEqual([50, 25]);
  // In a box, only their proportions do.
  const sticker = svg(80, 40).replace(
    'width="80" height="40"',
    'width="1.5in" height="0.75in" viewBox="0 0 80 40"',
  );
  const box = { rescaleImageToFit: 'heightwidth', rescaleImageToFitWidth: 200, rescaleImageToFitHeight: 200 };
  // 1.5 by 0.75 inches is two to one, so the wider side fills 200 and the height follows with 100.
  await show(sticker, { countsUnits: undefined, ...box });
  expect([image.getScaledWidth(), image.getScaledHeight()]).toEqual([200, 100]);
});

test('a photo without its end mark shows whole, one that lacks more does not show', async () => {
  const photo = await png(400, 400, 'red', 'image/jpeg');
  // Takes off just the two bytes of the end mark, which the loader appends again.
  files.set('/photo.jpg', photo.subarray(0, -2));
  await show('/photo.jpg');
  image.canvas!.renderAll();
  // Row 399 is the lowest of the canvas, where blocks would be missing first. JPEG gives the red
  // back as 254.
  expect([...image.canvas!.getContext().getImageData(200, 399, 1, 1).data]).toEqual([254, 0, 0, 255]);
  files.set('/photo.jpg', photo.subarray(0, -photo.length / 4));
  await expect(show('/photo.jpg')).rejects.toThrow('cut off');
});

test('a PNG without its last chunk shows whole, one that lacks a part of its picture does not show', async () => {
  const canvas = new OffscreenCanvas(400, 400);
  const dots = Uint8ClampedArray.from({ length: 400 * 400 * 4 }, (_, at) => (at % 4 < 3 ? at * at : 255));
  canvas.getContext('2d')!.putImageData(new ImageData(dots, 400), 0, 0);
  const picture = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
  // A data URI is shown as it is, without the check for a cut-off file, and so gives the shot to
  // compare with.
  await show(
    `data:image/png;base64,${btoa(Array.from(picture, (byte) => String.fromCharCode(byte)).join(''))}`,
  );
  image.canvas!.renderAll();
  const whole = image.canvas!.toDataURL();
  // The end chunk has 12 bytes: length, name and checksum, with no content. Without 7 of them a
  // torn rest remains, which must be dropped before a new end is added.
  for (const missing of [12, 7]) {
    files.set('/logo.png', picture.subarray(0, -missing));
    await show('/logo.png');
    image.canvas!.renderAll();
    expect(image.canvas!.toDataURL()).toBe(whole);
  }
  const view = new DataView(picture.buffer);
  // Collects where each chunk starts, from behind the 8 bytes of the signature. The last entry is
  // the file's length.
  const chunks = [8];
  while (chunks.at(-1)! < picture.length) chunks.push(chunks.at(-1)! + 12 + view.getUint32(chunks.at(-1)!));
  // The last two are the end and the last part of the picture.
  for (const length of [chunks.at(-3)!, chunks.at(-2)! - 9]) {
    // The second length leaves the last part without its checksum and 5 bytes of its data. An
    // incomplete chunk is not counted, so in both cases the packed data ends too early to be
    // unpacked.
    files.set('/logo.png', picture.subarray(0, length));
    await expect(show('/logo.png')).rejects.toThrow('cut off');
  }
});

test.each([
  [400, 100, 200, 50],
  [50, 200, 25, 100],
])('a picture of %i x %i is fitted into its box', async (width, height, fittedWidth, fittedHeight) => {
  files.set('/any.png', await png(width, height, 'red'));
  const box = { rescaleImageToFitWidth: 200, rescaleImageToFitHeight: 100 };
  // Within a box the scale of 0.05 is not applied, but has to come back unchanged, as it is the
  // user's.
  const fitted = { rescaleImageToFit: 'heightwidth', ...box, scale: 0.05 };
  const result = await show('/any.png', fitted);
  const size = () => [image.getScaledWidth(), image.getScaledHeight()];
  expect(size()).toEqual([fittedWidth, fittedHeight]);
  expect(result.scale).toBe(0.05);
  const record = CanvasObjectRecord({ type: ELEMENT_IMAGE_DYNAMIC, config: { ...config, ...fitted } });
  // Hiding and showing again must not put the record's scale of 0.05 onto the fitted picture.
  for (const isHidden of [true, false]) adjustCanvasPropertiesForHideOnPrint(image, isHidden, record);
  expect(size()).toEqual([fittedWidth, fittedHeight]);
  // So is the mark of a missing one, which nobody would see at the scale of a photo.
  await show('/none.png', fitted);
  // The placeholder is square, so the height decides: 102 pixels shrink to 100.
  expect(size()).toEqual([100, 100]);
});

test('names are looked up in the catalogue and in the folder of the design', async () => {
  files.set('/designs/pictures/blue.png', files.get('/blue.png')!);
  changeOpenFile({ path: '/designs/label.tqc' });
  await show('pictures/blue.png');
  expect(colorShown()).toBe('0,0,255,255');
  files.set('/designs/LOGO2.SVG', new TextEncoder().encode(svg(50, 50, 'red')));
  await show('LOGO2.SVG');
  expect(colorShown()).toBe('255,0,0,255');
  // Shows blue in between, so that the red expected next can't be left over from the file.
  await show('pictures/blue.png');
  const imageUrl = `data:image/svg+xml;base64,${btoa(svg(50, 50, 'red'))}`;
  await show('logo', { catalog: new Map([['logo', { name: 'logo', imageUrl }]]) });
  expect(colorShown()).toBe('255,0,0,255');
});
