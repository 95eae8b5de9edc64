import { showErrorBox } from '../actions/window/windowDialogs';
import { appendToFile, createFile } from '../desktop/window/files';
import { forgetOldest } from '../lib/forgetOldest';
import { getPlatform } from '../lib/identity';
import { request } from '../messages/window/messages';
import { PrintLogFormatFixed } from '../model/constants';
import { AppSavedRecord, AppStateRecord, type PrintJobRecord } from '../model/records';
import type { AppThunk } from '../model/store';
import { loadDates } from '../variables/dates';
import { getScriptContext, printLogContext } from '../variables/scriptContext';
import { loadScripts, OrvInterpreter } from '../variables/scripts';
import { valuesLocale } from '../variables/valuesLocale';
import { fixedLogLine, logFileStart, printLogPath } from './logFormat';
import type { Print } from './print';

/** Where the window's design logs its prints; null when that is no place for it. */
export const logPathOf = ({ printLog, saved }: AppStateRecord): string | null =>
  printLogPath(printLog, { platform: getPlatform(), design: saved?.path ?? '' });

/** The path of the log file, which exists then if its format is fixed. */
export const getPath = async (state: AppStateRecord): Promise<string | null> => {
  const path = logPathOf(state);
  try {
    if (path) await begin(path, state);
    return path;
  } catch (error) {
    console.error(`printLog error writing ${path}: ${error}`);
    return null;
  }
};

const begin = async (path: string, { printLog }: AppStateRecord): Promise<void> => {
  if (printLog.format === PrintLogFormatFixed) await createFile(path, logFileStart(path));
};

/** By the ids of prints, what the designs said of their log when the labels were asked for. */
const designs = new Map<string, AppStateRecord>();

/** Has the labels of the print logged as its design says, whatever the window has by then. */
export const logAs = ({ id, design }: Print): void => {
  const { saved, dataImport, labelConfig, printLog, settings } = design;
  // The labels bring their values along. Lists, and the queue with its labels, would stay in the memory.
  const held = {
    labelConfig,
    printLog,
    settings,
    saved: saved && AppSavedRecord({ path: saved.path }),
    dataImport: { ...dataImport, data: [] },
  };
  designs.set(id, AppStateRecord(held));
  forgetOldest(designs, 10_000);
};

/** Has a repeated label logged as it was before. */
export const logAgain = (id: string, last: PrintJobRecord): void => {
  const design = designs.get(last.id);
  if (design) designs.set(id, design);
};

/** Appends a line for each label of the job to the design's print log. Fails with the text for the user. */
export const logPrintJob =
  (job: PrintJobRecord): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    const state = designs.get(job.id) ?? getState();
    const { printLog } = state;
    const { number, of: copies } = job.copy ?? { number: 1, of: job.copies };
    // One line tells of all copies that are equal.
    if (!printLog.enabled || number > 1) return;
    const path = logPathOf(state);
    if (!path)
      throw new Error(
        'Print log path could not be resolved. Check the print log folder and filename settings.',
      );
    await (printLog.format === PrintLogFormatFixed ? loadDates() : loadScripts());
    const lines = (job.placed ?? [{}])
      .map((label) => logLine(state, { ...job, copies, ...label }))
      .filter(Boolean)
      .map((line) => `${line}\n`)
      .join('');
    if (!lines) return;
    console.log(`logPrintJob: ${lines.length} characters`);
    try {
      await begin(path, state);
      await appendToFile(path, lines);
    } catch (error) {
      const text = `Print log write failed for "${path}": ${error}`;
      console.error(text);
      throw new Error(text);
    }
  };

/** Opens the log file, also one that has no line yet. */
export const openPrintLogPath = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  const state = getState();
  const log = logPathOf(state);
  if (log && !(await request('allowOutput', { log, labels: null }))) return;
  const path = await getPath(state);
  if (!path) {
    console.error('openPrintLogPath fullPath null');
    await showErrorBox(
      'Print Log Path Error',
      'There was a problem with the log file location. Please check and try again.',
    );
  } else if (!(await request('openFile', path))) {
    // Without a line yet, a scripted log has no file.
    await request('showInFolder', path);
  }
};

const logLine = (state: AppStateRecord, job: PrintJobRecord): string =>
  state.printLog.format === PrintLogFormatFixed
    ? fixedLogLine(printLogContext(state, job))
    : scriptedLogLine(state, job);

/** A script that fails costs its line, not the print. */
const scriptedLogLine = (state: AppStateRecord, job: PrintJobRecord): string => {
  try {
    const interpreter = new OrvInterpreter(
      getScriptContext('PrintLog', state, { job }),
      state.printLog.js ?? '',
      valuesLocale(state),
    );
    return String(interpreter.runSync().result ?? '');
  } catch (error) {
    console.warn('interpreterError:', error);
    return '';
  }
};
