/*
 * Reads a design from its file's text, describes it, changes it and turns it back into text.
 * `readDesign` parses and collects warnings without refusing the design. `changeDesign` takes one
 * assignment and returns a new record, so several can be chained with `reduce`, each seeing the
 * changes before it. `writeDesign` comes last and computes the hashes anew, without which a
 * changed design would be reported as not matching them.
 */
import type { Values } from '../src/lib/values';
import { ELEMENT_TEXT } from '../src/model/constants';
import {
  appSavedRecordFromJSON,
  appSavedRecordToJSON,
  checkSavedIntegrity,
  hashesOf,
  hasSameObjectCount,
} from '../src/model/designFile';
import type { AppSavedRecord, CanvasRecord } from '../src/model/records';
import { variableRecordToCompoundName } from '../src/model/references';
import { resolveObjectsToVariables } from '../src/model/variableUpkeep';

/** Reads a design as a window does and tells what is wrong with it. */
export const readDesign = (
  text: string,
): { readonly design: AppSavedRecord; readonly warnings: string[] } => {
  const design = appSavedRecordFromJSON(text);
  const warnings = [];
  if (!checkSavedIntegrity(design)) warnings.push('The content does not match the hashes in the file.');
  if (!hasSameObjectCount(design)) warnings.push('The objects do not match those drawn on the canvas.');
  return { design, warnings };
};

/** The label, the objects and the variables, each with the name by which `changeDesign` knows it. */
export const describeDesign = ({
  labelConfig,
  canvasRecord,
  dataImport,
  printerId,
}: AppSavedRecord): string => {
  const { widthMeasure, heightMeasure, metric, dpi } = labelConfig;
  const { objects, variablesCached } = canvasRecord;
  return [
    `Label     ${widthMeasure} x ${heightMeasure} ${metric ? 'mm' : 'inch'}, ${dpi} dpi`,
    `Printer   ${printerId || 'none'}`,
    `Data      ${dataImport.data.length} rows${dataImport.header.length ? ` of ${dataImport.header.join(', ')}` : ''}`,
    '',
    'Objects',
    ...table(objects.map(({ type, config }, i) => [String(i + 1), kindOf(type), quoted(config.text)])),
    '',
    'Variables',
    ...table(
      variablesCached.map((variable) => [
        variableRecordToCompoundName(variable),
        quoted(variable.value),
        [variable.inUse && 'in use', variable.dataBacked && 'from data'].filter(Boolean).join(', '),
      ]),
    ),
  ].join('\n');
};

/** Changes a text object ("2=Hello"), a variable's value ("NAME=Ann") or a label setting ("dpi=203"). */
export const changeDesign = (design: AppSavedRecord, assignment: string): AppSavedRecord => {
  // Only the first equals sign separates: "NAME=Ann=Bo" gives NAME the value "Ann=Bo". Without
  // any, the value is empty.
  const [target = '', ...rest] = assignment.split('=');
  const value = rest.join('=');
  const { canvasRecord, labelConfig, dataImport } = design;
  // Label settings are looked up first, so a variable of the same name can't be reached here.
  if (Object.hasOwn(labelConfig, target)) {
    // The old value decides the type: a string setting takes the text as it is, while "dpi=203" is
    // parsed to the number 203. Text that isn't JSON throws there.
    const old = labelConfig[target as keyof typeof labelConfig];
    return {
      ...design,
      labelConfig: { ...labelConfig, [target]: typeof old === 'string' ? value : JSON.parse(value) },
    };
  }
  // A number that fits an object wins over a variable of that name; null from both means that
  // nothing was found.
  const changed = changeObject(canvasRecord, target, value) ?? changeVariable(canvasRecord, target, value);
  if (!changed) throw new Error(`The design has no object, variable or label setting "${target}"`);
  const { PRINTER_COPIES: copies, PRINTER_SETS: sets } = labelConfig.printerConfig;
  // A new text may name other variables than the old one, so the variables are worked out again
  // from the changed objects.
  const stored = resolveObjectsToVariables(changed, dataImport.header, copies, sets);
  return { ...design, canvasRecord: { ...stored, stateUuid: crypto.randomUUID() } };
};

/** The text of the design's file at that path. */
export const writeDesign = (design: AppSavedRecord, path: string): string => {
  // Objects and canvas describe the same label twice; if their counts differ, no text is returned
  // and the caller has nothing to write.
  if (!hasSameObjectCount(design))
    throw new Error('Not written: the objects do not match those on the canvas.');
  return appSavedRecordToJSON({ ...design, path, hashes: hashesOf(design) });
};

const changeObject = (record: CanvasRecord, number: string, text: string): CanvasRecord | null => {
  // Numbers count from 1, so "1" is index 0. A name becomes NaN and "0" becomes -1; both find no
  // object, and the target is then tried as a variable.
  const object = record.objects[Number(number) - 1];
  if (!object) return null;
  if (object.type !== ELEMENT_TEXT)
    throw new Error(`Only the program can change object ${number}: its picture must be drawn again`);
  // The text is also held in the canvas's own drawing, where the object is found by its id. Both
  // must change together, or the label would show another text than its object has.
  const serialised = (drawn: Values) =>
    drawn.uuid === object.id && typeof drawn.text === 'string' ? { ...drawn, text } : drawn;
  return {
    ...record,
    objects: record.objects.map((each) =>
      each === object ? { ...object, config: { ...object.config, text } } : each,
    ),
    fabricRep: { ...record.fabricRep, objects: record.fabricRep.objects.map(serialised) },
  };
};

const changeVariable = (record: CanvasRecord, name: string, value: string): CanvasRecord | null => {
  // The plain name can fit several variables, which then all get the value; the compound name is
  // the one that `describeDesign` shows.
  const isMeant = (variable: CanvasRecord['variables'][number]) =>
    variable.name === name || variableRecordToCompoundName(variable) === name;
  if (!record.variables.some(isMeant)) return null;
  const changed = record.variables.map((variable) => (isMeant(variable) ? { ...variable, value } : variable));
  return { ...record, variables: changed };
};

const kindOf = (type: string): string => type.replace('ELEMENT_', '').replaceAll('_', ' ').toLowerCase();

/**
 * Cut to 80 characters after quoting, so a long value appears without its closing quote.
 */
const quoted = (value: unknown): string =>
  value === null || value === undefined ? '' : JSON.stringify(value).slice(0, 80);

/** Lines of cells under one another. */
export const table = (rows: readonly (readonly string[])[]): string[] => {
  if (rows.length === 0) return ['  none'];
  // The first row sets the number of columns, and every other row needs at least as many cells.
  // Each column is as wide as its longest cell.
  const widths = rows[0]!.map((_, column) => Math.max(...rows.map((row) => row[column]!.length)));
  return rows.map((row) =>
    `  ${row.map((cell, column) => cell.padEnd(widths[column]!)).join('  ')}`.trimEnd(),
  );
};
