/*
 * Turns the text of a design file, or of a canvas record alone, into the records that the
 * application works with. The parsed text is a tree of raw parts, and each function here revives
 * one kind of part and hands the parts inside it to others. Key/value tables and catalogs go
 * through `asMap`, other contents mostly through `asValue`. `record`, `records` and `list` give
 * undefined for a missing member, so that the default counts, and throw an error with the member's
 * name when its form is wrong.
 */
import { asMap, asValue, parseOrdered } from '../../lib/orderedJson';
import type { Values } from '../../lib/values';
import { VALUES_LOCALE } from '../constants';
import {
  AppSavedRecord,
  CanvasObjectRecord,
  CanvasRecord,
  type CorrectionRecord,
  DataSourceRecord,
  ImportRecord,
  LabelConfigRecord,
  LabelShapeRecord,
  LiveStateRecord,
  PrintLogRecord,
  ScrollBoundsRecord,
  UIStateRecord,
  VariableRecord,
  WindowBoundsRecord,
} from '../records';
import { KV_DATA_KEY, KV_DATA_KEY_LC } from '../variableKinds';
import { checkSize } from './limits';
import { mendSerialisedObjects } from './serialisedObjects';

type Part = Record<string, unknown>;

/** Reads a design file's text. Fails with the reason when it is no design. */
export const appSavedRecordFromJSON = (text: string): AppSavedRecord => {
  // Trimming also removes the invisible mark that some text editors put first.
  const json = text.trim();
  // Empty text, a list or a run of NUL characters ends here with a readable reason. Text that
  // starts well but is cut short gets the parser's own error instead.
  if (!json.startsWith('{'))
    throw new Error('Design file contents are not valid JSON (possible corruption).');
  const file = parseOrdered(json) as Part;
  // Runs on the raw parts, before any object is mended or revived, so an oversized design fails
  // early. A missing canvas counts as an empty one.
  checkSize((file.canvasRecord ?? {}) as Values);
  // The raw members are spread first so that the revived ones replace them; in the other order the
  // raw forms would win.
  return AppSavedRecord({
    ...(file as Partial<AppSavedRecord>),
    labelConfig: record(file, 'labelConfig', labelConfig),
    canvasRecord: record(file, 'canvasRecord', hydrateCanvasRecord),
    ui: record(file, 'ui', uiState),
    live: record(file, 'live', (part) => LiveStateRecord(asValue(part) as Part)),
    hashes: record(file, 'hashes', (part) => asValue(part) as Values),
    dataImport: record(file, 'dataImport', importRecord),
    printLog: record(file, 'printLog', (part) => PrintLogRecord(asValue(part) as Part)),
  });
};

/** Reads the text of a canvas record alone, as the clipboard holds one. */
export const canvasRecordFromJSON = (text: string): CanvasRecord =>
  hydrateCanvasRecord(parseOrdered(text) as Part);

const labelConfig = (part: Part): LabelConfigRecord => {
  const shape = record(part, 'shape', (values) => LabelShapeRecord(values));
  const label = LabelConfigRecord({ ...(asValue(part) as Part), shape });
  // The locale must leave the printer settings: the hash of the label was taken without it there,
  // and the writer adds it only to the text. The label's own `valuesLocale` wins when the file has
  // both.
  const { [VALUES_LOCALE]: locale, ...printerConfig } = label.printerConfig ?? {};
  return typeof locale === 'string'
    ? { ...label, printerConfig, valuesLocale: label.valuesLocale ?? locale }
    : label;
};

const uiState = (part: Part): UIStateRecord => {
  const windowBounds = record(part, 'windowBounds', (values) => WindowBoundsRecord(values));
  const scrollBounds = record(part, 'scrollBounds', (values) => ScrollBoundsRecord(values));
  // The bounds follow the spread, since `part` still holds them in their raw form.
  return UIStateRecord({ ...(asValue(part) as Part), windowBounds, scrollBounds });
};

const hydrateCanvasRecord = (part: Part): CanvasRecord => {
  // The records are revived before the canvas, because mending an old circle looks up its dash
  // length in the record with the same id.
  const objects = records(part, 'objects', canvasObject);
  const fabricRep = record(part, 'fabricRep', (canvas) => asValue(canvas) as Values);
  // Without records, old circles are still closed at 360 degrees but get no dashes. A missing
  // `fabricRep` stays undefined and skips the mending.
  return CanvasRecord({
    ...(part as Partial<CanvasRecord>),
    objects,
    fabricRep: fabricRep && mendSerialisedObjects(fabricRep, objects ?? []),
    variables: records(part, 'variables', variable),
    variablesCached: records(part, 'variablesCached', variable),
    import: record(part, 'import', importRecord) ?? null,
  });
};

const canvasObject = (part: Part): CanvasObjectRecord =>
  CanvasObjectRecord({
    ...(part as Partial<CanvasObjectRecord>),
    config: record(part, 'config', objectConfig),
    fabricRep: record(part, 'fabricRep', (object) => asValue(object) as Values),
  });

const objectConfig = (part: Part): Values => {
  const catalog = record(part, 'catalog', asMap);
  const config = asValue(part) as Values;
  // Spreading undefined adds nothing, so a configuration without a catalog or options doesn't gain
  // empty members.
  return {
    ...config,
    ...(catalog && { catalog }),
    ...(config.opts && { opts: barcodeOptions(config.opts) }),
  };
};

/** An older version stored a nameless option that no barcode knows. */
const barcodeOptions = (options: Values): Values => {
  // Only the exact value true is dropped: a nameless true beside `parse: true` leaves `{ parse:
  // true }`. Other options come back as the same object.
  if (options[''] !== true) return options;
  console.log('correcting for bad opts key');
  const { '': _, ...known } = options;
  return known;
};

const variable = (part: Part): VariableRecord =>
  VariableRecord({
    ...(part as Partial<VariableRecord>),
    value: asValue(part.value),
    config: record(part, 'config', variableConfig),
  });

const variableConfig = (part: Part): Values => {
  const table = record(part, KV_DATA_KEY, asMap);
  // Without a table the configuration is taken over as plain values.
  if (!table) return asValue(part) as Values;
  // A table written by hand may lack its second form.
  const lowerCased = () => new Map([...table].map(([key, value]) => [key.toLowerCase(), value]));
  // Derived only when the file lacks it. Keys that differ just in case fall together and the later
  // value wins: B → x, b → z gives b → z.
  const lowerCaseTable = record(part, KV_DATA_KEY_LC, asMap) ?? lowerCased();
  return { ...(asValue(part) as Values), [KV_DATA_KEY]: table, [KV_DATA_KEY_LC]: lowerCaseTable };
};

const importRecord = (part: Part): ImportRecord => {
  const dataSource = record(part, 'dataSource', (source) => DataSourceRecord(asValue(source) as Part));
  // Rows go by their numbers: one that is missing keeps its place.
  const data = list(part, 'data')?.map((row) => row && member('data', row, asValue));
  // An empty row passes unrevived, whereas `records` would drop it and shift the numbers of the
  // rows after it.
  return ImportRecord({
    ...(part as Partial<ImportRecord>),
    data: data as ImportRecord['data'] | undefined,
    corrections: records(part, 'corrections', correction),
    dataSource: dataSource ?? null,
  });
};

const correction = (part: Part): CorrectionRecord => {
  // Column and value become texts, so a column 7 is kept as '7'. A row 0 stays 0, as `??` replaces
  // only null and undefined.
  const { row, column, source, value, home } = asValue(part) as Values;
  return {
    row: row ?? null,
    column: String(column),
    source: source ?? null,
    value: String(value),
    home: home ?? null,
  };
};

/** A member that holds an object, revived; undefined when the file has none, so that the default counts. */
const record = <T>(part: Part, member: string, revive: (value: Part) => T): T | undefined => {
  const value = part[member];
  if (value === null || value === undefined) return undefined;
  // Lists need their own check, since `typeof` calls them objects, too.
  if (typeof value !== 'object' || Array.isArray(value)) throw new Error(`"${member}" is no object`);
  return revive(value as Part);
};

/** A member that holds a list of objects, each revived; empty entries are left out. */
const records = <T>(part: Part, name: string, revive: (value: Part) => T): T[] | undefined =>
  list(part, name)
    ?.filter((entry) => entry !== null)
    .map((entry) => member(name, entry, revive));

/**
 * Hands out the entries as they are, null included: whether those are dropped or kept is up to the
 * caller.
 */
const list = (part: Part, name: string): unknown[] | undefined => {
  const value = part[name];
  if (value === null || value === undefined) return undefined;
  if (!Array.isArray(value)) throw new Error(`"${name}" is no list`);
  return value;
};

/**
 * `typeof null` is 'object', so null would get through to `revive`; both callers sort it out
 * beforehand.
 */
const member = <T>(name: string, entry: unknown, revive: (value: Part) => T): T => {
  if (typeof entry !== 'object') throw new Error(`"${name}" holds something else than objects`);
  return revive(entry as Part);
};
