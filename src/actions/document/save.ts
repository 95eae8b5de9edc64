/*
 * Writes the window's design to its file and tells the user when that fails. A save first finishes
 * open changes and typing, then settles on a path, looks whether somebody else has changed that
 * file, and only then writes and registers it. A conflict or a system failure can lead back to the
 * question for a path, with a flag that passes over the known one. The promise of the latest save
 * is shared, so that others can wait until it and those before it have ended.
 */
import { SystemFailure, TooLarge } from '../../desktop/window/calls';
import { stat } from '../../desktop/window/files';
import { baseName } from '../../lib/paths';
import { request } from '../../messages/window/messages';
import { DesignTooLarge } from '../../model/designFile';
import { changeOpenFile } from '../../model/openFile';
import type { AppThunk } from '../../model/store';
import { endTyping } from '../objects/selection';
import { hasPendingOperations } from '../window/pendingOperations';
import { showErrorBox, showNotSavedBox } from '../window/windowDialogs';
import { keepOpenWhile } from '../window/windowMeta';
import { finishChanges } from './finishChanges';
import { NotNewest, takeNewerFile } from './newerFile';
import { savePath } from './openSave';
import { isChangedElsewhere } from './otherContent';
import { labelThumbnail } from './thumbnail';

let running: Promise<unknown> | null = null;

/** The save that is under way; it never rejects. */
export const runningSave = (): Promise<unknown> | null => running;

/** Saves the design, asking for a place when it has none. Resolves with its path, or null when nothing was written. */
export const save = (): AppThunk<Promise<string | null>> => (dispatch) => {
  const saving = dispatch(saveStored());
  // Takes in the save before, too: a second save starts without waiting for the first, and whoever
  // waits for the newer promise waits for both.
  const ended = Promise.allSettled([running, saving]).then(() => {
    // With save A followed by B, the end of A finds B's promise here and must leave it, or B would
    // seem to have ended.
    if (running === ended) running = null;
  });
  running = ended;
  return saving;
};

const saveStored = (): AppThunk<Promise<string | null>> => async (dispatch, getState) => {
  const unfinished = await dispatch(finishChanges({ isUrgent: true }));
  if (unfinished) console.warn(`save: the file lacks what is ${unfinished}`);
  await dispatch(endTyping());
  // Read after the write, since the user may have chosen another place on the way.
  return (await dispatch(saveDesign())) ? (getState().saved?.path ?? null) : null;
};

const writeAndRegister =
  (path: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // Drawn before anything is written: an error here leaves the file as it was.
    const pngUrl = labelThumbnail(getState());
    if (!(await dispatch(savePath(path)))) return false;
    changeOpenFile({ isSettled: true });
    // The design is safe by now, whatever becomes of its entry in the lists.
    try {
      // When the first request fails, the second isn't sent, and the save still counts as done.
      await request('recentDocumentAdded', { filePath: path, pngUrl });
      await request('windowFiledUnderPath', path);
    } catch (error) {
      console.error('save could not register the design:', error);
    }
    return true;
  };

/** Resolves with whether the design was written. The user has been told of any failure. */
const saveDesign =
  (elsewhere = false): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    try {
      const known = getState().saved?.path;
      // A known path whose file is gone is asked for again, with the old one as the dialog's
      // default.
      const path = known && !elsewhere && (await stat(known)) ? known : await askForPath(known);
      // Only the path that was known already is compared with what the window knows; a save
      // elsewhere skips this.
      const isOther = path && path === known && !elsewhere && (await isChangedElsewhere(path));
      if (isOther && !(await dispatch(bringsNewer()))) {
        const choice = await askAboutOther(path);
        // Replace goes on to the write below, Cancel ends with false, and Save Elsewhere starts
        // over and handles its own errors.
        if (choice !== 'replace') return choice === 'elsewhere' && dispatch(saveDesign(true));
      }
      return path !== null && (await dispatch(keepOpenWhile(writeAndRegister(path))));
    } catch (error) {
      const { message } = error as Error;
      console.error(`OpenSaveManager save error: ${message}`);
      if (error instanceof SystemFailure)
        return (await wantsElsewhere(message)) && dispatch(saveDesign(true));
      if (error instanceof TooLarge) {
        await showErrorBox('Not Saved', TOO_LARGE);
        return false;
      }
      await (error instanceof DesignTooLarge ? showErrorBox('Not Saved', message) : showNotSavedBox());
      return false;
    }
  };

/**
 * Whether the window now holds what a colleague has saved meanwhile, as it does before it prints: then nothing of that is
 * lost. Operations that may never end hold up no save.
 */
const bringsNewer = (): AppThunk<Promise<boolean>> => async (dispatch) => {
  if (hasPendingOperations()) return false;
  try {
    await dispatch(takeNewerFile());
    return true;
  } catch (error) {
    // This error leads to the question whether to replace the file; others go on to saveDesign,
    // which reports them.
    if (!(error instanceof NotNewest)) throw error;
    return false;
  }
};

const TOO_LARGE =
  'The pictures of this design are too large together for one file. Remove some of them, or use smaller ones, and save again.';

const wantsElsewhere = async (cause: string): Promise<boolean> => {
  const { response } = await request('messageBox', {
    type: 'error',
    title: 'Not Saved',
    message: `${cause} Save again when that is solved, or save the design in another place.`,
    buttons: ['Save Elsewhere', 'Cancel'],
    cancelId: 1,
  });
  return response === 0;
};

const askAboutOther = async (path: string): Promise<'elsewhere' | 'replace' | 'cancel'> => {
  const { response } = await request('messageBox', {
    type: 'warning',
    title: 'Changed Meanwhile',
    message: `${baseName(path)} was changed on another computer or by another program since you opened it. Save your design in another place to keep both.`,
    buttons: ['Save Elsewhere', 'Replace', 'Cancel'],
    cancelId: 2,
  });
  // Index 0 is elsewhere and 1 is replace; 2 finds no entry and so becomes cancel, as does any
  // other number.
  return (['elsewhere', 'replace'] as const)[response] ?? 'cancel';
};

const askForPath = async (known: string | undefined): Promise<string | null> => {
  const { canceled, filePath } = await request('saveDialog', {
    title: 'Save Design File',
    defaultPath: known || undefined,
    filters: [{ name: 'Tavrel Design', extensions: ['tqc', 'tqt'] }],
  });
  return canceled || !filePath ? null : filePath;
};
