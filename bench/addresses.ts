/*
 * Builds the text of a design file that prints made-up addresses. The example label supplies one
 * text object and its settings; rows, printer settings, size and the copies of that object are
 * then replaced to suit a sheet or one large page. Both ways start from the same list, so their
 * content is the same and can be compared. At least one page is needed, for the header is taken
 * from the first row.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Values } from '../src/lib/values';
import {
  COLOR_MODE,
  COLOR_MODE_1C,
  COLOR_MODE_FULL,
  DPI_MODE,
  MOCK_MODE,
  MOCK_MODE_SHEET,
  PRINTER_ROWS,
  SHEET_MARGIN_LEFT,
  SHEET_MARGIN_TOP,
  SHEET_SPACING_H,
} from '../src/model/constants';
import { appSavedRecordFromJSON, appSavedRecordToJSON } from '../src/model/designFile';
import { ImportRecord } from '../src/model/records';

export const PLACES = 30;
const COLUMNS = 3;
const DPI = 300;
const label = { width: 2.625, height: 1 };
const page = { width: 8.5, height: 11, top: 0.512, left: 0.167, gap: 0.1496 };

const addressOf = (number: number): Values => ({
  NAME: `Receiver number ${number}`,
  COMPANY: number % 2 ? 'Harbor Light Books' : '',
  STREET: `${100 + number} Orchard St`,
  CITY: 'Boulder',
  STATE: 'CO',
  ZIP: String(80_000 + number),
});

/**
 * A design that prints pages of 30 addresses: each of them a label on a sheet, or all of a page together one large label
 * with 30 texts.
 */
export const addresses = (pages: number, isSheet: boolean, asVectors = false): string => {
  const path = join(import.meta.dirname, '../examples/Address label.tqc');
  const design = appSavedRecordFromJSON(readFileSync(path, 'utf8'));
  const { canvasRecord, labelConfig } = design;
  const list = Array.from({ length: pages * PLACES }, (_, i) => addressOf(i + 1));
  // Adds the place to each column name, counted from 0 and starting again on each page: the fifth
  // address of a page gives NAME4, STREET4 and so on. A page is thus one row of 180 columns.
  const numbered = (place: number, address: Values) =>
    Object.entries(address).map(([name, value]) => [`${name}${place}`, value]);
  const data = isSheet
    ? list
    : Array.from({ length: pages }, (_, i) =>
        Object.fromEntries(
          list.slice(i * PLACES, (i + 1) * PLACES).flatMap((address, place) => numbered(place, address)),
        ),
      );
  const printerConfig = {
    ...labelConfig.printerConfig,
    [COLOR_MODE]: asVectors ? COLOR_MODE_FULL : COLOR_MODE_1C,
    [DPI_MODE]: DPI,
    [PRINTER_ROWS]: 'ALL',
    ...(isSheet && {
      [MOCK_MODE]: MOCK_MODE_SHEET,
      [SHEET_MARGIN_TOP]: page.top,
      [SHEET_MARGIN_LEFT]: page.left,
      [SHEET_SPACING_H]: page.gap,
    }),
  };
  const size = isSheet ? label : page;
  const [record] = canvasRecord.objects;
  const [drawn] = canvasRecord.fabricRep.objects as Values[];
  const objects = Array.from({ length: isSheet ? 1 : PLACES }, (_, place) => {
    // The pattern has a single group, so $14 is read as group 1 followed by the digit 4, and
    // {NAME} becomes {NAME4}. These names must match those from numbered().
    const text = record!.config.text.replace(/\{(\w+)\}/g, isSheet ? '{$1}' : `{$1${place}}`);
    // Place 4 is column 1 of row 1, with its corner at x = 0.167 + 2.7746 = 2.9416 and y = 0.512 +
    // 1 = 1.512 inches; only columns have a gap. The distance from the page's middle to the
    // label's is added below in dots: 1.2 to the right and 1046 up.
    const x = page.left + (place % COLUMNS) * (label.width + page.gap);
    const y = page.top + Math.floor(place / COLUMNS) * label.height;
    return {
      record: { ...record!, id: `o${place}`, config: { ...record!.config, text, lastText: text } },
      drawn: {
        ...drawn,
        uuid: `o${place}`,
        ...(!isSheet && {
          left: drawn!.left + (x + label.width / 2 - page.width / 2) * DPI,
          top: drawn!.top + (y + label.height / 2 - page.height / 2) * DPI,
        }),
      },
    };
  });
  return appSavedRecordToJSON({
    ...design,
    labelConfig: {
      ...labelConfig,
      fullSVG: asVectors,
      printerConfig,
      widthMeasure: String(size.width),
      heightMeasure: String(size.height),
    },
    dataImport: ImportRecord({ header: Object.keys(data[0]!), data, selectedRow: -1 }),
    canvasRecord: {
      ...canvasRecord,
      objects: objects.map((one) => one.record),
      fabricRep: { ...canvasRecord.fabricRep, objects: objects.map((one) => one.drawn) },
    },
  });
};
