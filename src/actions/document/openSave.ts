/*
 * Writes the window's state to a design file and reads a design file into the window. Saving first
 * settles the state, then builds one record from it, checks and writes it, and only afterwards
 * updates what the window knows of its file. Opening reads and parses, mends what it can and hands
 * the design to the loader; when there is nothing to load, the window closes. Both ways record a
 * fingerprint of the user's file, by which a later change to it can be told.
 */
import { readText, stat, writeFile } from '../../desktop/window/files';
import { getVersionReadable, SUPPORT_EMAIL } from '../../lib/identity';
import { folderOf } from '../../lib/paths';
import { request } from '../../messages/window/messages';
import {
  appSavedRecordFromJSON,
  appSavedRecordToJSON,
  checkSavedIntegrity,
  checkSize,
  DesignTooLarge,
  hasSameObjectCount,
  mendDesign,
  savedRecordForState,
  withNewCounters,
} from '../../model/designFile';
import { isTemplate } from '../../model/designName';
import { changeOpenFile, type Fingerprint } from '../../model/openFile';
import type { AppSavedRecord } from '../../model/records';
import { type AppThunk, SAVED_UPDATE } from '../../model/store';
import { badImageSvg } from '../../render/images/placeholder';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import { movedDataPath, movedLogFolder, withDataPath } from '../data/dataFilePath';
import { updateDataImport } from '../data/dataImport';
import { keepDesignPrinter, keepFoundPrinter } from '../printers/designPrinter';
import { updatePrintLog } from '../printers/printLogSettings';
import { beginTypedNumbers } from '../variables/printedCounters';
import { forceCloseWindow, showErrorBox, showNotSavedBox } from '../window/windowDialogs';
import { updatedSavedWindowState } from '../window/windowMeta';
import { keepValuesLocale } from './keepValuesLocale';
import { loadFromSaved } from './load';
import { fingerprintOf } from './otherContent';
import { asNamedFrom, copyOutOf, pictureFoldersFor, wholeFolders } from './pictureFolders';

/**
 * Writes the window's state to a design file. Resolves with whether it was written; a design whose parts don't
 * fit together is refused. A copy (`isUserFile` false) leaves the window's own file as it was.
 */
export const savePath =
  (path: string, isUserFile = true): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // These steps may change the store, so they come before the state is read for the record. A
    // copy skips those that concern the window's own file.
    dispatch(keepValuesLocale());
    dispatch(keepDesignPrinter());
    if (isUserFile) {
      dispatch(keepFoundPrinter());
      await dispatch(beginTypedNumbers(path));
    }
    const dataPath = await movedDataPath(getState(), isUserFile ? path : null);
    const logFolder = await movedLogFolder(getState(), isUserFile ? path : null);
    // Read only now, after the steps above. The record is built from this one snapshot, with the
    // moved paths put in; the store itself gets those only once the file is written.
    const state = getState();
    const printLog = { ...state.printLog, path: logFolder };
    const folder = isUserFile ? folderOf(path) : null;
    const pictureFolders = pictureFoldersFor(folder, state.canvasRecord.present);
    const dataImport = withDataPath(state.dataImport, dataPath);
    const record = savedRecordForState(
      { ...state, dataImport, printLog },
      {
        version: getVersionReadable(),
        path,
        pictureFolders: folder ? asNamedFrom(folder, pictureFolders) : pictureFolders,
        scrollBounds: LabelSizeShapeHandler.getInstance().getPosition(),
        placeholder: badImageSvg,
      },
    );
    if (!hasSameObjectCount(record)) {
      console.error(`not saving path ${path} due to mismatched size`);
      await showNotSavedBox();
      return false;
    }
    // It could not be opened again.
    checkSize(record.canvasRecord);
    // The same string is written and fingerprinted, so the fingerprint fits the file's content
    // exactly.
    const text = appSavedRecordToJSON(record);
    await writeFile(path, text);
    if (isUserFile) {
      // The time can only be had after writing. If stat fails, the save still counts, as the text
      // is already on disk.
      const fingerprint = fingerprintOf(text, await stat(path).catch(() => null));
      // The file now holds what the window holds, so no newer version and no damage are left to
      // report.
      changeOpenFile({ path, pictureFolders, fingerprint, newer: null, damage: [] });
      // The state is fetched anew, since it may have changed during the writing; the older
      // snapshot would overwrite that.
      if (dataPath !== null) dispatch(updateDataImport(withDataPath(getState().dataImport, dataPath)));
      if (getState().printLog.path !== logFolder)
        await dispatch(updatePrintLog({ ...getState().printLog, path: logFolder }));
      // Comes last, when the store has the same moved paths as the record.
      await dispatch(didSave(record));
    }
    return true;
  };

/** Takes a record as what the window's file holds. */
export const didSave =
  (record: AppSavedRecord): AppThunk<Promise<void>> =>
  (dispatch) => {
    dispatch(SAVED_UPDATE({ record }));
    return dispatch(updatedSavedWindowState());
  };

/**
 * Reads a design file into the window. A file that can't be read says so and closes the window. Templates and
 * temporary copies (`isUserFile` false) open untitled; `folder` is where their data file and pictures lie.
 */
export const openPath =
  (path: string, isUserFile = true, folder: string | null = null): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const read = await readDesign(path);
    // The user has already been told where that was due, so the window just closes.
    if (!read) {
      await forceCloseWindow({ showHome: true });
      return;
    }
    const { design, damage } = mendDesign(read.design, path);
    const record = folder ? copyOutOf(folder, design) : design;
    const isWhole = hasSameObjectCount(record);
    // Checks the design as it was read, because mending may have changed it. A failure is only
    // logged.
    if (!checkSavedIntegrity(read.design)) console.warn('OpenSave can not verify saved record');
    if (!isWhole) {
      console.error('warning on path due to mismatched size');
      // Not awaited: unlike saving, opening goes on with a mismatched design while the box stands.
      void showErrorBox(
        'Warning',
        `This document may be corrupted. Please email this file to ${SUPPORT_EMAIL} for assistance.`,
      );
    }
    if (isUserFile) {
      // A failure here is logged and doesn't keep the design from opening.
      request('recentDocumentAdded', { filePath: path }).catch((error) =>
        console.error('openPath recent:', error),
      );
    }
    // What the loader should know beyond the design. The path written in the file may differ from
    // where it lies now, and only the user's own file gets a fingerprint to be followed by.
    const known = {
      savedAs: read.design.path ? String(read.design.path) : null,
      // Without its settings, a text shows what it said last, on every label.
      pictureFolders: wholeFolders(folderOf(path), record),
      damage: isWhole ? damage : [...damage, 'an object without its settings'],
      ...(isUserFile && { fingerprint: read.fingerprint }),
    };
    try {
      const design = isTemplate(path) ? withNewCounters(record) : record;
      await dispatch(loadFromSaved({ ...design, path: isUserFile ? path : '' }, known));
    } catch (error) {
      console.error(`OpenSaveManager could not load ${path}:`, error);
      // Awaited before the window closes, so the message can be read.
      await tellDamaged();
      await forceCloseWindow({ showHome: true });
    }
  };

/** Null when there is no design to read; the user has been told why, unless the file is simply gone. */
const readDesign = async (
  path: string,
): Promise<{ readonly design: AppSavedRecord; readonly fingerprint: Fingerprint } | null> => {
  let text: string;
  let fingerprint: Fingerprint;
  try {
    // The time is taken before the text. If the file is replaced in between, the fingerprint
    // carries the older time and the file still looks changed afterwards.
    const found = await stat(path);
    if (!found) return null;
    text = await readText(path);
    fingerprint = fingerprintOf(text, found);
  } catch (error) {
    console.error(`OpenSaveManager openPath could not read ${path}:`, error);
    await showErrorBox('Permission Denied', 'This document could not be opened.');
    return null;
  }
  // Parsing has its own try, so that a file that can't be read and one with bad content get
  // different messages.
  try {
    return { design: appSavedRecordFromJSON(text), fingerprint };
  } catch (error) {
    console.error(`OpenSaveManager openPath could not parse ${path}: ${(error as Error).message}`);
    // The box is awaited because openPath closes the window as soon as it gets null.
    await (error instanceof DesignTooLarge
      ? showErrorBox('File Could Not Be Opened', error.message)
      : tellDamaged());
    return null;
  }
};

/**
 * Serves both failures of content: text that doesn't parse, and a design that parses but can't be
 * loaded.
 */
const tellDamaged = (): Promise<void> =>
  showErrorBox(
    'File Could Not Be Opened',
    'This file appears to be corrupted and could not be opened. This can happen after an unexpected shutdown or power loss, or when a cloud-sync/backup service (such as OneDrive, Dropbox, or Google Drive) left the file incomplete.\n\n' +
      `Try restoring a previous version from your backup or cloud storage. If you need help, email this file to ${SUPPORT_EMAIL}.`,
  );
