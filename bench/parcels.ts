/*
 * Makes the text of a design file with parcel labels, and the picture on them. `parcels` takes
 * objects from two example designs, gives them new ids, places and texts, and adds as many data
 * rows as asked for. An object consists of a record and its drawn form, which stand in two lists
 * at the same index and share their id, so both must be changed together.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { PNG } from 'pngjs';
import type { Values } from '../src/lib/values';
import {
  COLOR_MODE,
  COLOR_MODE_1C,
  COLOR_MODE_FULL,
  DPI_MODE,
  ELEMENT_IMAGE,
  PRINTER_ROWS,
} from '../src/model/constants';
import { appSavedRecordFromJSON, appSavedRecordToJSON } from '../src/model/designFile';
import { ImportRecord } from '../src/model/records';

const example = (name: string) =>
  appSavedRecordFromJSON(readFileSync(join(import.meta.dirname, '../examples', name), 'utf8'));

export interface ParcelOptions {
  readonly dpi?: number;
  /** Dots of a module of the QR code. */
  readonly module?: number;
  /**
   * Follows `asVectors` when left out, so vectors are in full colour unless told otherwise.
   */
  readonly inColour?: boolean;
  readonly asVectors?: boolean;
}

/**
 * A design of 4 x 6 inches at 300 dpi with two texts, a QR code of 1.3 inches, a Code 128 and a picture of 600 x 400
 * pixels, that prints all of its rows. Texts and codes are new in every row.
 */
export const parcels = (
  rows: number,
  { dpi = 300, module = 19, asVectors = false, inColour = asVectors }: ParcelOptions = {},
): string => {
  const shipping = example('Shipping label.tqc');
  const badge = example('Badge.tqc');
  // There must be at least one row, as the header comes from the keys of the first. The high
  // starting numbers keep the texts equally long: `80000` in row 0, `80999` in row 999.
  const data = Array.from({ length: rows }, (_, row) => ({
    NAME: `Receiver number ${row + 1}`,
    CITY: `BOULDER CO ${80_000 + row}`,
    TRACKING: `1AF48210${100_000_000 + row}`,
  }));
  // Finds the record and takes the drawn form at the same index. Something must match, or reading
  // the record's `config` further down throws.
  const take = ({ canvasRecord }: typeof shipping, isWanted: (config: Values, type: string) => boolean) => {
    const at = canvasRecord.objects.findIndex(({ config, type }) => isWanted(config, type));
    return { record: canvasRecord.objects[at]!, drawn: canvasRecord.fabricRep.objects[at] as Values };
  };
  // Of 21 modules.
  const side = 21 * module;
  const qrCode = take(shipping, ({ bcid }) => bcid === 'qrcode');
  qrCode.record = { ...qrCode.record, config: { ...qrCode.record.config, scale: module } };
  const src = `data:image/png;base64,${photo(600, 400).toString('base64')}`;
  // A large code moves so that its middle lies on the origin: with 114 dots a module the side is
  // 2394 and both coordinates are -1197. With 19 the half is just 199.5, and the fixed place
  // holds.
  const objects = [
    { ...take(shipping, ({ text }) => text === '{NAME}'), text: '{NAME}', left: -500, top: -800 },
    { ...take(shipping, ({ text }) => text === '{CITY}'), text: '{CITY}', left: -500, top: -700 },
    { ...qrCode, text: '{TRACKING}', left: Math.min(-500, -side / 2), top: Math.min(-550, -side / 2) },
    { ...take(shipping, ({ bcid }) => bcid === 'code128'), text: '{TRACKING}', left: -500, top: -50 },
    { ...take(badge, (_, type) => type === ELEMENT_IMAGE), text: undefined, left: 0, top: 500 },
  ].map(({ record, drawn, text, left, top }, i) => ({
    record: {
      ...record,
      id: `o${i}`,
      config: {
        ...record.config,
        ...(text ? { text } : { fullColor: inColour, kindId: 'DITHER_KIND_FS' }),
      },
    },
    drawn: {
      ...drawn,
      uuid: `o${i}`,
      left,
      top,
      ...(!text && { src, width: 600, height: 400, scaleX: 1, scaleY: 1 }),
    },
  }));
  const { canvasRecord } = shipping;
  // The resolution stands here and in `labelConfig` below, both from the same option, so they
  // agree.
  const printerConfig = {
    ...shipping.labelConfig.printerConfig,
    [COLOR_MODE]: inColour ? COLOR_MODE_FULL : COLOR_MODE_1C,
    [DPI_MODE]: dpi,
    [PRINTER_ROWS]: 'ALL',
  };
  return appSavedRecordToJSON({
    ...shipping,
    labelConfig: { ...shipping.labelConfig, dpi, fullSVG: asVectors, printerConfig },
    dataImport: ImportRecord({ header: Object.keys(data[0]!), data, selectedRow: -1 }),
    canvasRecord: {
      ...canvasRecord,
      objects: objects.map(({ record }) => record),
      fabricRep: { ...canvasRecord.fabricRep, objects: objects.map(({ drawn }) => drawn) },
    },
  });
};

/** A picture of soft shades. */
export const photo = (width: number, height: number): Buffer => {
  const png = new PNG({ width, height });
  for (let y = 0, at = 0; y < height; y++)
    for (let x = 0; x < width; x++, at += 4) {
      // Stays between 8 and 248, so no channel is cut off at 0 or 255.
      const shade = 128 + 60 * Math.sin(x / 40) + 60 * Math.cos(y / 30);
      png.data.set([shade, shade * 0.9, 255 - shade, 255], at);
    }
  // Colour type 2 is RGB without an alpha channel.
  return PNG.sync.write(png, { colorType: 2 });
};
