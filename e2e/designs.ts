/*
 * Builds design files for other tests out of the shipped examples, so that they have the structure
 * of real ones. The functions for objects take a matching object from an example and replace
 * content and place; `writeDesign` then puts such objects into a copy of the Badge design. A saved
 * design holds each object twice, once with its settings and once as the canvas draws it, and the
 * two lists must stay in step.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { Values } from '../src/lib/values';
import { appSavedRecordFromJSON, appSavedRecordToJSON } from '../src/model/designFile';
import { ImportRecord } from '../src/model/records';

const example = (name: string) =>
  appSavedRecordFromJSON(readFileSync(resolve(import.meta.dirname, `../examples/${name}.tqc`), 'utf8'));

/**
 * Finds the first object of the type and takes its drawing from the same index of the other list.
 * The example must contain the type: for an index of -1 reading `config` throws.
 */
const objectOf = (name: string, type: string): DesignObject => {
  const { objects, fabricRep } = example(name).canvasRecord;
  const at = objects.findIndex((object) => object.type === type);
  return { type, config: objects[at]!.config, drawn: fabricRep.objects[at] };
};

/** An object of a design: its settings, and how the canvas holds it. */
export interface DesignObject {
  readonly type: string;
  readonly config: Values;
  readonly drawn: Values;
}

/** Places count from the middle of the label, in dots. */
export const text = (content: string, left: number, top: number, drawn: Values = {}): DesignObject => {
  // The content goes into `text` and `lastText` of the settings and into the drawing. `left` and
  // `top` are spread last, so `drawn` can change the width but not the place.
  const { type, config, drawn: common } = objectOf('hello', 'ELEMENT_TEXT');
  return {
    type,
    config: { ...config, text: content, lastText: content },
    drawn: { ...common, text: content, width: 560, staticWidth: 560, ...drawn, left, top },
  };
};

export const barcode = (content: string, left: number, top: number): DesignObject => {
  const { type, config, drawn } = objectOf('Badge', 'ELEMENT_BARCODE');
  return { type, config: { ...config, text: content }, drawn: { ...drawn, renderedText: null, left, top } };
};

export const picture = (src: string, left: number, top: number, drawn: Values = {}): DesignObject => {
  const { type, config, drawn: common } = objectOf('Badge', 'ELEMENT_IMAGE');
  // Here `drawn` comes last and can override everything before it, even the place and the offsets.
  return { type, config, drawn: { ...common, src, left, top, offsetX: 0, offsetY: 0, ...drawn } };
};

/** A picture that a text names: a path, an address or a variable. */
export const namedPicture = (source: string, left: number, top: number): DesignObject => {
  const { type, config, drawn } = objectOf('Badge', 'ELEMENT_IMAGE_DYNAMIC');
  return {
    type,
    config: { ...config, text: source, hideOnError: true, rescaleImageToFit: false, scale: 1 },
    drawn: { ...drawn, left, top, renderedText: null },
  };
};

/** Writes a design of 4 x 3 inches at 300 dpi with these objects. */
export const writeDesign = (
  path: string,
  objects: readonly DesignObject[],
  label: Values = {},
  rows?: Partial<ImportRecord>,
): void => {
  const saved = example('Badge');
  // Without `rows` the design keeps the data of Badge; with them, even an empty object, a new
  // import record replaces it.
  const dataImport = rows ? ImportRecord(rows) : saved.dataImport;
  // Both lists derive the id from the index, so object 0 is `object-0` in its settings and in its
  // drawing.
  const uuidOf = (number: number) => `object-${number}`;
  // The first object of Badge lends the fields that a `DesignObject` doesn't carry.
  const [known] = saved.canvasRecord.objects;
  const canvasRecord = {
    ...saved.canvasRecord,
    objects: objects.map(({ type, config }, i) => ({ ...known!, id: uuidOf(i), type, config })),
    fabricRep: {
      ...saved.canvasRecord.fabricRep,
      objects: objects.map(({ drawn }, i) => ({ ...drawn, uuid: uuidOf(i) })),
    },
  };
  const labelConfig = { ...saved.labelConfig, ...label };
  writeFileSync(path, appSavedRecordToJSON({ ...saved, canvasRecord, labelConfig, dataImport }));
};

/** Writes a design that shows the columns City and Zip. */
export const cityDesign = (folder: string, rows?: Partial<ImportRecord>): string => {
  const path = join(folder, 'Cities.tqc');
  // `{}` stands in for missing rows so that the data of Badge doesn't get in. The zip sits 100
  // dots below the city.
  writeDesign(path, [text('{CITY}', 0, 0), text('{ZIP}', 0, 100)], { fullSVG: true }, rows ?? {});
  return path;
};
