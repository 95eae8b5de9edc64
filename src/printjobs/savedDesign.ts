import { chosenRowsNow, shownRowNow } from '../actions/data/chosenRows';
import { recordForChangedRows, withTypedValues } from '../actions/data/recordForRows';
import { columnsLostBy } from '../actions/data/shownColumns';
import { openedDesign } from '../actions/document/loadedDesign';
import { newerDesign } from '../actions/document/newerFile';
import { runningSave } from '../actions/document/save';
import { PRINTER_ROWS } from '../model/constants';
import { appStateWithCanvas } from '../model/designFile';
import { layoutInFile } from '../model/designPrinter';
import { changeOpenFile, getOpenFile } from '../model/openFile';
import type { AppStateRecord, VariableRecord } from '../model/records';
import { SCALE_DEVICE_KEY } from '../model/variableKinds';
import type { Table } from '../variables/movedRows';
import { isRowStringForAnySheet } from '../variables/rowQueue';
import { shownDesign } from './shownDesign';

/**
 * The design of the file with the rows that the window has by now: for those who print it without looking at the window.
 * Scales go on.
 */
export const savedDesign = (state: AppStateRecord): AppStateRecord => {
  const { saved, dataImport } = state;
  if (!saved) return shownDesign(state);
  const file = layoutInFile(saved);
  const { lostColumns } = dataImport;
  const fileRows = { ...file.dataImport, lostColumns };
  const before = appStateWithCanvas({ ...state, dataImport: fileRows }, file.canvasRecord);
  const design = {
    ...before,
    dataImport: {
      ...dataImport,
      selectedRow: shownRowNow(file.dataImport, dataImport),
      lostColumns: columnsLostBy(before, dataImport.header),
    },
    labelConfig: chosenRowsNow(file.labelConfig, file.dataImport, dataImport).label,
    printLog: saved.printLog,
  };
  const record = recordForChangedRows(design);
  const { variables, ...present } = withTypedValues(record, before, design.dataImport);
  return appStateWithCanvas(design, { ...present, variables: variables.map(weighedNow(state)) });
};

/** The same with the rows of an order: all of it prints, but where Data Rows holds for any list. */
export const savedDesignFor = (
  state: AppStateRecord,
  { header, data }: Table,
  rowsFile: string,
): AppStateRecord => {
  const dataImport = { ...state.dataImport, header, data, corrections: [], isEmpty: false, selectedRow: 0 };
  const saved = savedDesign({ ...state, dataImport });
  // A label that was never saved still has the columns of the window's rows.
  const design = state.saved ? saved : appStateWithCanvas(saved, recordForChangedRows(saved));
  const { labelConfig } = design;
  const text: string = labelConfig.printerConfig[PRINTER_ROWS] ?? '';
  const rows = text && isRowStringForAnySheet(text) ? text : 'ALL';
  const printerConfig = { ...labelConfig.printerConfig, [PRINTER_ROWS]: rows };
  const { present } = design.canvasRecord;
  const objects = present.objects.map((object) => ({ ...object, config: { ...object.config, rowsFile } }));
  return appStateWithCanvas(
    { ...design, labelConfig: { ...labelConfig, printerConfig } },
    { ...present, objects },
  );
};

/** A look at the file holds so long, for those who asked before it: each would wait for the disk in its turn. */
const LOOK_HOLDS_MS = 500;

/** When the last look at the file began. */
let lookedAt = Number.NEGATIVE_INFINITY;

/** The state with what the design's file has by now. The window stays as it is. `askedAt`: when somebody asked for it. */
export const withFileNow = async (
  state: AppStateRecord,
  askedAt = performance.now(),
): Promise<AppStateRecord> => {
  const path = state.saved?.path;
  if (!path) return state;
  const now = performance.now();
  if (askedAt >= lookedAt || now - lookedAt > LOOK_HOLDS_MS) {
    // What this window writes is nobody else's work.
    await runningSave();
    const known = getOpenFile();
    const changed = await newerDesign(path, known.newer?.fingerprint);
    const isLoaded = changed?.fingerprint.hash === known.fingerprint?.hash;
    if (changed && getOpenFile().fingerprint === known.fingerprint)
      changeOpenFile({ newer: isLoaded ? null : changed });
    lookedAt = now;
  }
  const { newer } = getOpenFile();
  return newer ? { ...state, saved: openedDesign({ ...newer.design, path }, state) } : state;
};

const weighedNow =
  ({ scales, canvasRecord }: AppStateRecord) =>
  (variable: VariableRecord): VariableRecord => {
    if (!scales.some(({ id }) => id === variable.config[SCALE_DEVICE_KEY])) return variable;
    const now = canvasRecord.present.variables.find(({ name }) => name === variable.name);
    return now ? { ...variable, value: now.value } : variable;
  };
