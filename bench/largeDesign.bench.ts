/*
 * Measures reading, writing and changing a design of 500 objects and 20,000 rows, without a
 * window. The text written first is read back for the design that the later steps use, and the
 * store gets its rows and canvas before changes are timed.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  appSavedRecordFromJSON,
  appSavedRecordToJSON,
  checkSavedIntegrity,
  hashesOf,
} from '../src/model/designFile';
import type { AppSavedRecord } from '../src/model/records';
import { CANVAS_UPDATE, DATA_IMPORT_UPDATE, getStore } from '../src/model/store';
import { resolveObjectsToVariables } from '../src/model/variableUpkeep';
import { enlarged } from './largeDesign';

const median = (times: number, run: () => unknown): number => {
  const took = Array.from({ length: times }, () => {
    const start = performance.now();
    run();
    return performance.now() - start;
  });
  // For an even number of runs this is the upper of the two middle values: the 11th of 20.
  return took.sort((a, b) => a - b)[times >> 1]!;
};
const report = (what: string, milliseconds: number) =>
  console.log(`${what.padEnd(46)} ${milliseconds.toFixed(2)} ms`);

/**
 * The hashes are made anew here, so they count towards the time of writing.
 */
const written = (saved: AppSavedRecord): string =>
  appSavedRecordToJSON({ ...saved, hashes: hashesOf(saved) });
const read = (saved: string): AppSavedRecord => {
  const design = appSavedRecordFromJSON(saved);
  if (!checkSavedIntegrity(design)) throw new Error('The content does not match the hashes in the file');
  return design;
};

const hello = appSavedRecordFromJSON(
  readFileSync(join(import.meta.dirname, '../examples/hello.tqc'), 'utf8'),
);
const text = written(enlarged(hello, 500, 20_000));
const design = read(text);
report(
  'read a design, 500 objects, 20,000 rows',
  median(20, () => read(text)),
);
report(
  'write it',
  median(20, () => written(design)),
);

const { header } = design.dataImport;
const store = getStore();
store.dispatch(DATA_IMPORT_UPDATE({ dataImport: design.dataImport }));
let changes = 0;
/**
 * A new stateUuid each time keeps a change from being equal to the one before.
 */
const changed = () => ({ ...store.getState().canvasRecord.present, stateUuid: String(++changes) });
const change = (record = changed()) =>
  store.dispatch(CANVAS_UPDATE({ record, header, printerCopies: null, printerSets: null }));
change(design.canvasRecord);
/**
 * Storing a change includes the upkeep of variables, so that is measured alone and subtracted: 1.4
 * ms for the whole and 0.9 for the upkeep leave 0.5. More than 1 ms ends the run with an error.
 */
const whole = median(500, () => change());
const upkeep = median(500, () => resolveObjectsToVariables(changed(), header, null, null));
report('keep its variables up', upkeep);
report('store a canvas change beside that', whole - upkeep);
if (whole - upkeep > 1) throw new Error('A canvas change takes longer than a millisecond');
