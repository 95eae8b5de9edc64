import { rowText } from '../actions/data/meantRows';
import { withoutMomentSettings } from '../actions/label/momentSettings';
import { isSameLabelConfig } from '../actions/record/unsavedChanges';
import { mergeVariables, resolveVariableStateForRow, savedValue } from '../actions/variables/variableValues';
import { isFileSource, isFollowed, isSameList, shortStringForDataSourceRecord } from '../import/dataSource';
import { isRowStringForAnySheet } from '../import/rowQueue';
import { PLAIN } from '../lib/readNumber';
import type { Values } from '../lib/values';
import { ELEMENT_BARCODE, PRINTER_ROWS, PRINTER_ROWS_CHOSEN } from '../model/constants';
import { appStateWithCanvas } from '../model/designFile';
import { layoutInFile } from '../model/designPrinter';
import { rowsInUse, withRowsInUse } from '../model/ownRows';
import type { AppStateRecord, VariableRecord } from '../model/records';
import { variableNamesFromString } from '../model/references';
import { CALC_COUNTER_KEY, isCounter, SCALE_DEVICE_KEY, WEIGHT_PLAIN_VALUE } from '../model/variableKinds';
import { MAY_STAY_BLANK } from '../render/kinds/barcode';
import { localeOfTexts } from '../variables/columnNumbers';
import { correctedAs } from '../variables/corrections';
import { rowsNow } from '../variables/rowIdentity';
import { parseRowStringIntoRows } from '../variables/rowText';
import { valuesLocale } from '../variables/valuesLocale';
import { stateForRow } from './amounts';
import { NotPrintable } from './plan';
import { unclearNumber } from './unclearNumbers';

/**
 * The design for the label of a program, which says what is on it. What it leaves out is as in the design's file, and
 * blank where it comes from data rows: the window may show another patient or article. Counters and scales go on.
 */
export const asSaved = (state: AppStateRecord): AppStateRecord => {
  const { dataImport, canvasRecord } = state;
  const { present } = canvasRecord;
  const variables = present.variables.map((variable) => {
    if (variable.dataBacked) return { ...variable, value: '' };
    if (goesOn(state, variable)) return variable;
    return { ...variable, value: savedValue(state, variable) };
  });
  return appStateWithCanvas(
    { ...state, dataImport: { ...dataImport, selectedRow: -1 } },
    { ...present, variables },
  );
};

/**
 * The design with the objects and the label of its file, for programs: somebody may be typing in a text at this moment, or
 * trying another layout. Answers the same design where nothing of that has changed.
 */
export const withSavedLayout = (state: AppStateRecord): AppStateRecord => {
  const { saved, labelConfig, canvasRecord } = state;
  const { present } = canvasRecord;
  if (!saved) return state;
  const inFile = layoutInFile(saved);
  const isSameLabel = isSameLabelConfig(
    withoutMomentSettings(labelConfig),
    withoutMomentSettings(inFile.labelConfig),
  );
  if (inFile.canvasRecord.stateUuid === present.stateUuid && isSameLabel) return state;
  const variables = inFile.canvasRecord.variables.map((variable) => {
    const now = goesOn(state, variable) && present.variables.find((other) => isSameVariable(variable, other));
    return now ? { ...variable, value: now.value } : variable;
  });
  return appStateWithCanvas(
    { ...state, labelConfig: inFile.labelConfig },
    { ...inFile.canvasRecord, variables },
  );
};

/** Each part of a print asks, and long lists take their time. */
let lastRows: { readonly of: AppStateRecord; readonly design: AppStateRecord } | null = null;

/**
 * The design with the rows of its file, for programs: somebody may be correcting them at this moment, or trying others. A
 * list that the window still has counts as it is by now. Answers the same design where nobody has changed them.
 */
export const withSavedRows = (state: AppStateRecord): AppStateRecord => {
  const { saved, dataImport, labelConfig, canvasRecord } = state;
  // Without any in its file, those of the window are the only ones.
  if (!saved || saved.dataImport.data.length === 0) return state;
  const known = saved.dataImport;
  const isSame = isSameList(known.dataSource, dataImport.dataSource);
  if (isSame && known.renderUid === dataImport.renderUid) return state;
  const { of } = lastRows ?? {};
  const isKnown =
    of?.saved === saved &&
    of.dataImport === dataImport &&
    of.labelConfig === labelConfig &&
    of.canvasRecord === canvasRecord;
  if (!isKnown) {
    const isOfFile = isSame && isFileSource(known.dataSource);
    const rows = rowsInUse({
      ...appStateWithCanvas(state, saved.canvasRecord),
      labelConfig: saved.labelConfig,
      dataImport: isOfFile ? { ...dataImport, ...correctedAs(known, dataImport) } : known,
    });
    lastRows = { of: state, design: withRowsInUse(state, rows) };
  }
  // All else is as it is by now: a font may have been installed since.
  const { design } = lastRows!;
  return {
    ...state,
    dataImport: design.dataImport,
    labelConfig: design.labelConfig,
    canvasRecord: design.canvasRecord,
  };
};

/** Why nobody knows which list a program means: the window has not followed that of the design's file. */
export const otherListDoubt = ({ saved, dataImport }: AppStateRecord): string | null => {
  const known = saved?.dataImport;
  if (!known || known.data.length === 0 || !isFollowed(known)) return null;
  if (isSameList(known.dataSource, dataImport.dataSource)) return null;
  const [before, now] = [known, dataImport].map(({ dataSource }) =>
    shortStringForDataSourceRecord(dataSource),
  );
  return `This design was saved with the rows of ${before}, and its window has ${now ? `those of ${now}` : 'none'}. Please save the version that is right.`;
};

const isSameVariable = (one: VariableRecord, other: VariableRecord): boolean =>
  isCounter(one) ? one.config[CALC_COUNTER_KEY] === other.config[CALC_COUNTER_KEY] : one.name === other.name;

const goesOn = ({ scales }: AppStateRecord, variable: VariableRecord): boolean =>
  isCounter(variable) || scales.some(({ id }) => id === variable.config[SCALE_DEVICE_KEY]);

/** The label that the design's file shows, for a program which says nothing of it: the window may show another. */
export const savedLabel = (state: AppStateRecord): AppStateRecord => {
  const { saved } = state;
  if (!saved) return state;
  const { dataImport, canvasRecord } = saved;
  const { selectedRow } = dataImport;
  const hasRow = selectedRow in dataImport.data;
  const design = hasRow ? stateForRow(asSaved(state), rowsAsNow(state, [selectedRow])[0]!) : asSaved(state);
  // What was typed over the row is in the file as well.
  const before = appStateWithCanvas({ ...state, dataImport }, canvasRecord);
  const ofRow = resolveVariableStateForRow(before, selectedRow).variables;
  const typed = canvasRecord.variables.filter(
    (variable, index) => !goesOn(state, variable) && !(hasRow && ofRow[index]!.value === variable.value),
  );
  const values = Object.fromEntries(typed.map(({ name, value }) => [name, value]));
  return appStateWithCanvas(design, mergeVariables(design.canvasRecord.present, values));
};

/** The same, with blanks for a row that the data no longer has. */
export const labelOfFile = (state: AppStateRecord): AppStateRecord => {
  try {
    return savedLabel(state);
  } catch {
    return asSaved(state);
  }
};

/** The rows that the design's file has chosen for its prints; null when it prints the one that it shows. */
export const savedRows = (state: AppStateRecord, locale: string): readonly number[] | null => {
  const { labelConfig, dataImport } = state.saved ?? state;
  const text = labelConfig.printerConfig[PRINTER_ROWS] ?? '';
  // Numbers that somebody has typed mean what they say, as in the window: the first 24 of each day's list.
  const isChosen = text === labelConfig.printerConfig[PRINTER_ROWS_CHOSEN];
  if (!isChosen || isRowStringForAnySheet(text))
    return parseRowStringIntoRows(text, state.dataImport, locale);
  const rows = parseRowStringIntoRows(text, dataImport, locale);
  return rows && rowsAsNow(state, rows);
};

/** Where rows of the design's file stand in the data by now. */
const rowsAsNow = ({ saved, dataImport }: AppStateRecord, rows: readonly number[]): readonly number[] => {
  const before = saved?.dataImport ?? dataImport;
  // Another program writes the order of the moment into such a list.
  if (before.data.length === 1 && dataImport.data.length === 1) return rows;
  const now = rowsNow(before, dataImport);
  return rows.map((row) => {
    const index = now(row);
    if (index !== null) return index;
    throw new NotPrintable(
      `The data has changed and has no longer, or not as it was: "${rowText(before, row)}". Please name the rows or the values to print.`,
    );
  });
};

/**
 * The design with the values of one of a program's labels. Whoever writes 4.99 means no thousand by 1.250, whatever the
 * design's language.
 */
export const withGiven = (state: AppStateRecord, maps: readonly Values[], source: number): AppStateRecord => {
  const given = maps[source]!;
  const merged = mergeVariables(state.canvasRecord.present, given);
  const own = Object.entries(given).filter(([name]) => localeOfTexts(name, maps, true) === null);
  const unclear = unclearNumber(merged, Object.fromEntries(own), valuesLocale(state));
  if (unclear) throw new NotPrintable(unclear);
  const variables = merged.variables.map((variable) => {
    const { name, value, config } = variable;
    const isPlain = typeof given[name] === 'string' && localeOfTexts(name, maps, true) === PLAIN;
    return isPlain ? { ...variable, config: { ...config, [WEIGHT_PLAIN_VALUE]: value } } : variable;
  });
  return appStateWithCanvas(state, { ...merged, variables });
};

/** Barcodes of which the program says nothing may be missing. One that it gives a wrong text fails. */
export const leavingBlank = (state: AppStateRecord, given: Values): AppStateRecord => {
  const { present } = state.canvasRecord;
  const isGiven = (reference: string) => Object.hasOwn(given, reference.slice(reference.indexOf(':') + 1));
  const objects = present.objects.map((object) => {
    const { type, config } = object;
    if (type !== ELEMENT_BARCODE || variableNamesFromString(config.text).some(isGiven)) return object;
    return { ...object, config: { ...config, [MAY_STAY_BLANK]: true } };
  });
  return appStateWithCanvas(state, { ...present, objects });
};
