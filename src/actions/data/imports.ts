import {
  dataSourceRecordForFilename,
  dataSourceRecordForIntegrationClient,
  isFileSource,
  isSameFile,
  isSameList,
} from '../../import/dataSource';
import { isLettered } from '../../import/readers/columnNames';
import { UnreadableFile } from '../../import/readers/files';
import { type ReadingOptions, readingOptions } from '../../import/readingOptions';
import { type ImportedData, readDataFile } from '../../import/window/readDataFile';
import { extensionOf } from '../../lib/paths';
import { retryOperation } from '../../lib/promises';
import { ellipsisLength, listOf } from '../../lib/texts';
import type { Values } from '../../lib/values';
import type { AppStateRecord, DataSourceRecord, ImportRecord } from '../../model/records';
import { variableRecordToCompoundName } from '../../model/references';
import { type AppThunk, CANVAS_CLEAR_HISTORY, type GetState } from '../../model/store';
import { withCorrections } from '../../variables/corrections';
import { valuesLocale } from '../../variables/valuesLocale';
import { withNotes } from '../document/notes';
import { noteOfStep } from '../record/stepNotes';
import { registerPendingOperation } from '../window/pendingOperations';
import { incrementRendering } from '../window/ui';
import { shownRowNow } from './chosenRows';
import { dataFileOf } from './dataFilePath';
import { storeChangedRows, storeRows } from './dataImport';
import { FileOutOfReach, NoRows } from './importFailure';
import { recordForChangedRows } from './recordForRows';
import { noteRowsFile } from './rowsFile';
import { columnsLostBy } from './shownColumns';

// Rows from files. These actions reject when nothing was imported, and then they have changed nothing. Whoever
// imports for the user takes those of userImports.ts, which tell him why.

/** Who wants the rows. What comes by itself is no step for undo. */
export interface Occasion {
  readonly isAutomatic?: boolean;
  /** The file is there for one print, and is not the design's own. */
  readonly isOrder?: boolean;
}

/** Imports a data file. Its path is kept as it is given: absolute, or from the design's folder. */
export const importFile = (path: string, options: Values = {}, occasion: Occasion = {}) =>
  importSource(dataSourceRecordForFilename(path), options, occasion);

/** Reads a file that is there for one print, as the design's own list is read. The window keeps its rows. */
export const readOrder = async (path: string, state: AppStateRecord): Promise<ImportedData> => {
  const { dataSource } = state.dataImport;
  // Another workbook has sheets of its own: the one at the chosen place counts, whatever its name.
  const { indexNames: _, ...options } = dataSource?.config ?? {};
  const source = dataSourceRecordForFilename(path);
  const read = await readRows(source, options, { isAutomatic: true, isOrder: true }, () => state);
  if (read.data.length === 0) throw new NoRows();
  return read;
};

/** Imports what an integration has downloaded. */
export const importIntegration =
  (id: string, options: Values = {}, occasion: Occasion = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const integration = getState().integrations[id];
    if (!integration) throw new Error(`loadIntegration unavailable ${id}`);
    await dispatch(importSource(dataSourceRecordForIntegrationClient(integration.client), options, occasion));
  };

/** Imports the downloaded file of a shared online source. */
export const importShared =
  (id: string, options: Values = {}, occasion: Occasion = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const source = getState().sharedImports[id];
    if (!source) throw new Error(`dataSource unavailable ${id}`);
    await dispatch(importSource(source, options, occasion));
  };

/** Imports the design's source again, with its own options under the given ones. */
export const reimport =
  (options: Values = {}, occasion: Occasion = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { dataImport, sharedImports } = getState();
    const { dataSource } = dataImport;
    if (!isFileSource(dataSource)) return;
    // A shared source may have been downloaded again, under another name.
    const source = sharedImports[dataSource.id] ?? dataSource;
    await dispatch(importSource(source, { ...dataSource.config, ...options }, occasion));
  };

const READ_ATTEMPTS = 4;
const READ_AGAIN_MS = 500;

let begun = 0;
let stored = 0;

/** A print that follows at once prints the new rows. */
const importSource =
  (source: DataSourceRecord, options: Values, occasion: Occasion): AppThunk<Promise<void>> =>
  (dispatch) =>
    registerPendingOperation(dispatch(readSource(source, options, occasion)));

/** Of several imports the one that began last counts, however long the others take. */
const readSource =
  (source: DataSourceRecord, options: Values, occasion: Occasion): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const turn = ++begun;
    dispatch(incrementRendering(1));
    try {
      const { config, ...rows } = await readRows(source, options, occasion, getState);
      if (turn < stored) throw new Error('Data that was asked for later came first');
      stored = turn;
      noteRowsFile(source, pathOf(source, getState()), getState(), occasion);
      await dispatch(
        requestVariableImport({ ...source, config: { ...config, ...placeOf(source) } }, rows, occasion),
      );
      markImport();
    } finally {
      dispatch(incrementRendering(-1));
    }
  };

/** What the design's file holds by now, for a print alone: the window keeps the rows that somebody chooses or edits. */
export const newestRows = (): AppThunk<Promise<ImportRecord>> => async (_, getState) => {
  const { dataSource } = getState().dataImport;
  const read = await readRows(dataSource!, dataSource!.config, { isAutomatic: true }, getState);
  const earlier = getState().dataImport;
  const rows = { header: read.header, ...withCorrections(earlier, read) };
  return { ...earlier, ...rows, selectedRow: shownRowNow(earlier, rows) };
};

const pathOf = (source: DataSourceRecord, state: AppStateRecord): string => {
  const path = dataFileOf(source, state) ?? source.config.path;
  if (!path) throw new UnreadableFile('filename is empty');
  return path;
};

const readRows = async (
  source: DataSourceRecord,
  options: Values,
  occasion: Occasion,
  getState: GetState,
): Promise<ImportedData> => {
  const { dataSource } = getState().dataImport;
  const isKnown = occasion.isOrder ? isFileSource(dataSource) : isSameFile(source, dataSource);
  const given = { ...options, ...titleOptions(isKnown, options, getState().dataImport) };
  const task = { path: pathOf(source, getState()), options: readingOptions(given) };
  const read = () => {
    // Numbers and dates of cells are written as the design's own are read: an office abroad would print 1,234 for 1.234.
    const locale = valuesLocale(getState());
    return readDataFile({ ...task, locale, known: knownColumns(getState()) }, getState().dataImport);
  };
  const rows = await retryOperation(read, READ_AGAIN_MS, READ_ATTEMPTS, 'readDataFile').catch(
    (error: Error) => {
      if (error instanceof UnreadableFile) throw error;
      const dialogOnFailure = !occasion.isAutomatic;
      throw dialogOnFailure
        ? new UnreadableFile(`Error:${error.message}`)
        : new FileOutOfReach(error.message);
    },
  );
  if (occasion.isAutomatic) checkTitles(rows.config, getState());
  return rows;
};

/**
 * Which lines above the rows are none. Lists whose titles have no Latin letter once had them as their first row, and so had
 * those with a line of units. Row numbers that their designs and other programs hold go on meaning the same rows, until
 * the user asks for the titles.
 */
const titleOptions = (isKnown: boolean, given: Values, { dataSource }: ImportRecord): Values => {
  if (given.titlesInAllLetters === true || !isKnown)
    return { titlesInAllLetters: true, unitsLine: given.unitsLine };
  const { titlesInAllLetters = false, unitsLine = [] } = dataSource!.config;
  // A list may get its units later.
  const isLookedFor = titlesInAllLetters && unitsLine.length === 0;
  return { titlesInAllLetters, unitsLine: isLookedFor ? undefined : unitsLine };
};

/**
 * By which the titles are found again. A version that lacked some of them, as one without its title line, must not stand for
 * those that follow: their first rows would be lost.
 */
const knownColumns = ({ dataImport, saved }: AppStateRecord): readonly string[] =>
  dataImport.lostColumns.length === 0 ? dataImport.header : (saved?.dataImport.header ?? []);

/** A first row that has the place of the titles would be lost without a word. */
const checkTitles = (read: Values, { dataImport }: AppStateRecord): void => {
  const { header, dataSource } = dataImport;
  const known = Object.values((dataSource?.config as ReadingOptions | undefined)?.columnTitles ?? {});
  const isByTitles = dataSource?.config.titlesInAllLetters && known.length > 0 && header.every(isLettered);
  const titles = Object.values((read as ReadingOptions).columnTitles ?? {});
  if (!isByTitles || titles.length === 0 || titles.some((title) => known.includes(title))) return;
  throw new UnreadableFile(`It has none of the titles ${known.map((title) => `"${title}"`).join(', ')}.`);
};

const MARK = 'rows imported';

/** For those who measure. The browser keeps every mark, and some files are written anew every few seconds for weeks. */
const markImport = (): void => {
  if (performance.getEntriesByName(MARK).length >= 100) performance.clearMarks(MARK);
  performance.mark(MARK);
};

/** What a source's settings say about its place, which no reading option changes. */
const placeOf = ({ config }: DataSourceRecord): Values =>
  Object.fromEntries(
    ['path', 'integrationClient'].flatMap((key) => (key in config ? [[key, config[key]]] : [])),
  );

/** Undo brings so much back once, but doesn't keep it for ten steps: that would fill the memory. */
const MOST_KEPT_CELLS = 1_000_000;

/** Columns become variables, rows become labels. */
export const requestVariableImport =
  (
    dataSource: DataSourceRecord,
    read: Pick<ImportRecord, 'header' | 'data'>,
    { isAutomatic = false }: Occasion = {},
  ): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (read.data.length === 0) throw new NoRows();
    const earlier = getState().dataImport;
    const isSame = isSameList(earlier.dataSource, dataSource);
    const areContacts = [earlier.dataSource, dataSource].every(holdsContacts);
    // A contact without a phone has an empty one.
    const header = areContacts ? [...read.header, ...columnsLostBy(getState(), read.header)] : read.header;
    // Whoever loads a list wants what stands in it.
    const { data, corrections } =
      isSame && isAutomatic ? withCorrections(earlier, read) : { data: read.data, corrections: [] };
    const selectedRow = shownRowNow(earlier, { header, data });
    const changes = { header, data, corrections, dataSource, selectedRow, timestamp: Date.now() };
    if (isAutomatic) {
      await dispatch(storeChangedRows(changes));
    } else {
      const replaced = earlier.data.filter((row, index) => row !== data[index]).length;
      if (replaced * earlier.header.length > MOST_KEPT_CELLS) {
        dispatch(CANVAS_CLEAR_HISTORY());
        noteOfStep(getState().canvasRecord.marker, { companion: undefined });
      }
      const typed = isSame ? [] : typedUnder(header, getState());
      const { unitsLine = [] } = dataSource.config;
      const notes = [
        !isSame && unitsLine.length > 0
          ? `"${unitsLine.filter(Boolean).join(', ')}" below the titles counts as no row.`
          : [],
        lostCorrections(earlier),
        typed.length > 0
          ? `The list's columns replace what was typed: ${typed.join(', ')}. Undo brings it back.`
          : [],
      ].flat();
      // The design counts as changed, also when its label looks the same.
      const store = storeRows({ ...changes, renderUid: crypto.randomUUID() }, recordForChangedRows);
      await dispatch(withNotes(notes, store));
    }
  };

const holdsContacts = (source: DataSourceRecord | null): boolean =>
  extensionOf(source?.config.path ?? '') === '.vcf';

/** What somebody typed over the rows stands in no file. */
const lostCorrections = ({ corrections }: ImportRecord): string | [] => {
  const texts = corrections.flatMap(({ row, value }) =>
    row === null ? [] : `"${ellipsisLength(value, 40)}"`,
  );
  if (texts.length === 0) return [];
  return `The list comes without what was corrected: ${listOf(texts).replaceAll('\n', ', ')}. Undo brings it back.`;
};

/** What a person has typed for the label, and a new list has a column for. */
const typedUnder = (header: readonly string[], { canvasRecord }: AppStateRecord): string[] =>
  canvasRecord.present.variablesCached
    .filter(({ inUse, dataBacked, value }) => inUse && !dataBacked && value)
    .filter((variable) =>
      [variable.name, variableRecordToCompoundName(variable)].some((name) => header.includes(name)),
    )
    .map(({ name, value }) => `${name} "${ellipsisLength(String(value), 40)}"`);
