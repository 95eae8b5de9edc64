import { stat } from '../../desktop/window/files';
import type { Values } from '../../lib/values';
import type { PrintedCounters } from '../../messages/toMain';
import { request } from '../../messages/window/messages';
import { getOpenFile } from '../../model/openFile';
import type { AppThunk } from '../../model/store';
import { KIND_PREFIX_CALC } from '../../model/variableKinds';
import { updateCanvasRecordMinor } from '../record/canvasRecord';
import { noteReachedNumbers } from '../record/reachedNumbers';
import { updatedSavedWindowState } from '../window/windowMeta';
import { mergeVariables } from './variableValues';

// A printed number can't be taken back, but the design's file learns of it only when the design is saved: not where the
// power fails before, and never where other programs print and nobody is there. So this computer remembers beside the
// file how far its counters have come.

/** What was kept last. */
let kept: Values = {};

/** Where the file stood before it was renamed or moved: until it is saved again, it is known by that name, too. */
let formerPath = '';

/** A file that is still there is another one, with numbers of its own. */
const findFormerPath = async (path: string): Promise<string> => {
  const { savedAs } = getOpenFile();
  const isMoved = savedAs !== '' && savedAs !== path && (await stat(savedAs)) === null;
  return isMoved ? savedAs : '';
};

/** The next label will print these values, whatever becomes of the window. */
export const keepPrintedCounters =
  (values: Values): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    kept = values;
    const { saved } = getState();
    if (!saved?.path || Object.keys(values).length === 0) return;
    const counters: PrintedCounters = Object.fromEntries(
      saved.canvasRecord.variables
        .filter(({ name }) => Object.hasOwn(values, name))
        .map(({ name, value }) => [name, { saved: value, next: values[name] }]),
    );
    await storeFor(saved.path, counters);
    // Renamed once more, the file still says only where it was saved.
    if (formerPath) await storeFor(formerPath, counters);
  };

/** The design's file holds all numbers from now on, but for those of a print that still draws its labels. */
export const notePrintedCountersSaved =
  (path: string): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    formerPath = '';
    return getState().printQueue.spoolingProgress === null
      ? storeFor(path, {})
      : dispatch(keepPrintedCounters(kept));
  };

/** Labels are worth more than the memory of their numbers. */
const storeFor = (filePath: string, counters: PrintedCounters): Promise<void> =>
  request('countersPrinted', { filePath, counters }).catch((error: Error) =>
    console.error(`printed counters of ${filePath} were not kept: ${error.message}`),
  );

/** Lets the counters of a design that was just opened go on behind the last label. One that was set anew stays. */
export const bringPrintedCounters = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const path = getState().saved?.path;
  if (!path) return;
  const { present } = getState().canvasRecord;
  if (!present.variables.some(({ kind }) => kind === KIND_PREFIX_CALC)) return;
  formerPath = await findFormerPath(path);
  const own = await request('printedCounters', path);
  const isKnown = !formerPath || Object.keys(own).length > 0;
  const printed = isKnown ? own : await request('printedCounters', formerPath);
  const further = present.variables.filter(
    ({ name, value }) => Object.hasOwn(printed, name) && printed[name]!.saved === value,
  );
  if (further.length === 0) return;
  await dispatch(moveCounters(Object.fromEntries(further.map(({ name }) => [name, printed[name]!.next]))));
};

/** Stores what counters print next, which is no step: undo leaves it as it is. */
export const moveCounters =
  (values: Values): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { canvasRecord } = getState();
    const { present } = canvasRecord;
    noteReachedNumbers(canvasRecord, values);
    await dispatch(updateCanvasRecordMinor(mergeVariables(present, values)));
    await dispatch(updatedSavedWindowState());
  };
