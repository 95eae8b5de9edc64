import { isFileSource, RESOURCE_FILENAME_SHARED } from '../../import/dataSource';
import { request } from '../../messages/window/messages';
import { MOCK_TARGET_PRINTER, MockPrinterId, RENDER_COUNT_LOADING } from '../../model/constants';
import { printerOfFile } from '../../model/designPrinter';
import { isPreviewPrinter } from '../../model/labelForPrinter';
import { changeOpenFile, type OpenFile, renewOpenFile } from '../../model/openFile';
import type {
  AppSavedRecord,
  AppStateRecord,
  ImportRecord,
  LabelConfigRecord,
  LiveStateRecord,
  UIStateRecord,
} from '../../model/records';
import {
  type AppThunk,
  DESIGN_PRINTER_UPDATE,
  type Dispatch,
  type GetState,
  LIVE_UPDATE,
  SAVED_UPDATE,
} from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { BrowserFontManager } from '../../render/fonts/BrowserFontManager';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import { dataFileOf } from '../data/dataFilePath';
import { loadImportedVariableRow, updateDataImport } from '../data/dataImport';
import { noteRowsFile } from '../data/rowsFile';
import { labelChangesEnded, updateLabelConfig } from '../label/label';
import { setLockMovement } from '../objects/lockMovement';
import { refreshAllObjects } from '../objects/objectRefresh';
import { withMendedPictures } from '../objects/svgPictures';
import { openOnPrinter } from '../printers/printers';
import { updatePrintLog } from '../printers/printLogSettings';
import { takeAsBaseline } from '../record/baseline';
import { updateCanvasRecord } from '../record/canvasRecord';
import { windowTitle } from '../record/unsavedChanges';
import { clearHistory } from '../undo';
import { bringPrintedCounters } from '../variables/printedCounters';
import { showScaleReadings } from '../variables/scaleReadings';
import { incrementRendering, updateUI } from '../window/ui';
import { designDamage, missingPictures } from './designDamage';
import {
  printLogForDesign,
  repairedRow,
  transmogrifySavedRecord,
  withoutNamelessVariables,
  withVariableNames,
} from './loadedDesign';
import { stepsInUse, takeIntoWindow, type WindowInUse } from './mergeNewerFile';
import { noteOfDesign } from './notes';
import { openedMoment } from './ownWork';

export const updateLiveRecord = (record: LiveStateRecord) => LIVE_UPDATE({ record });

/** Takes a design file's content over as the window's state. `known`: what else is known of the file. */
export const loadFromSaved =
  (saved: AppSavedRecord, known: Partial<OpenFile> = {}): AppThunk<Promise<void>> =>
  async (dispatch) => {
    await readyToLoad();
    await dispatch(load(saved, known));
  };

/** Puts a newer version in the place of the window's design. Nothing waits before that is stored. */
export const loadNewer =
  (newer: AppSavedRecord, known: Partial<OpenFile>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { design, inUse } = takeIntoWindow(newer, getState());
    await dispatch(load(design, known, inUse));
    noteOfDesign(
      'This design was changed on another computer or by another program. The label shows that now.',
    );
  };

const load =
  (saved: AppSavedRecord, known: Partial<OpenFile>, inUse?: WindowInUse): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    renewOpenFile({ path: saved.path || null, ...known, isSettled: false });
    try {
      await loadFromSavedUnsafe(transmogrifySavedRecord(saved), dispatch, getState, inUse);
    } finally {
      const opened = openedMoment(getState().saved ?? saved, inUse?.moment);
      changeOpenFile({ isSettled: true, newer: null, opened });
    }
  };

export const readyToLoad = async (): Promise<void> => {
  await BrowserFontManager.getInstance()
    .waitForFontsPromise()
    .catch((error: Error) => console.error('loadFromSaved fonts:', error));
  // Defaults for a new design must not reach the one that takes its place.
  await labelChangesEnded();
};

/** Without these the window would hold another design than the file, and saving would replace it. */
const ESSENTIAL: readonly string[] = ['dataImport', 'design'];

/** Runs the steps in order. A step that fails is logged, and the next one runs unless the design would be lost. */
export const loadFromSavedUnsafe = async (
  saved: AppSavedRecord,
  dispatch: Dispatch,
  getState: GetState,
  inUse?: WindowInUse,
): Promise<void> => {
  const steps = {
    ...loadingSteps(saved, dispatch, getState),
    ...(inUse && stepsInUse(saved, inUse, dispatch, getState)),
  };
  for (const [name, step] of Object.entries(steps))
    try {
      await step();
    } catch (error) {
      console.error(`loadFromSavedUnsafe ${name}:`, error);
      if (ESSENTIAL.includes(name)) throw error;
    }
};

const loadingSteps = (saved: AppSavedRecord, dispatch: Dispatch, getState: GetState) => {
  const row = repairedRow(saved.dataImport);
  return {
    markBusy: () => dispatch(incrementRendering(RENDER_COUNT_LOADING)),
    // At once: what is plugged in from now on has nothing to do with this design.
    designPrinter: () => dispatch(DESIGN_PRINTER_UPDATE({ printer: printerOfFile(saved) })),
    ui: () => dispatch(updateUI(uiForDesign(saved.ui, getState()))),
    // Before the canvas record: which variables it keeps also depends on the columns.
    dataImport: () => {
      if (row !== null) {
        console.warn(`loadFromSavedUnsafe fixing import row: ${row}`);
        noteOfDesign(`The data ends at row ${row + 1}, before the row that was selected.`);
      }
      // Its tables are closed: rows that are being edited or chosen don't follow their file.
      const named = { ...withVariableNames(saved.dataImport), editing: false, selecting: false };
      const dataImport = row === null ? named : { ...named, selectedRow: row };
      const shared = withSharedConfig(dataImport, getState());
      noteHeldRows(shared, { ...getState(), saved });
      dispatch(updateDataImport(shared));
    },
    design: () => {
      // The canvas is built anew, whatever state the file gives it.
      CanvasManager.getUserInstance().renderedStateUuid = undefined;
      const isOnPreview = isPreviewPrinter(saved.printerId || MockPrinterId);
      dispatch(updateLabelConfig(isOnPreview ? saved.labelConfig : withoutTarget(saved.labelConfig)));
      return dispatch(updateCanvasRecord(withMendedPictures(withoutNamelessVariables(saved.canvasRecord))));
    },
    clearHistory: () => dispatch(clearHistory()),
    live: () => dispatch(updateLiveRecord(saved.live)),
    printLog: () => dispatch(updatePrintLog(printLogForDesign(saved.printLog))),
    // Before the printer: a design that was made before keeps its turn and corners.
    saved: () => dispatch(SAVED_UPDATE({ record: saved })),
    printer: () => dispatch(openOnPrinter()),
    lockMovement: () => dispatch(setLockMovement(getState().canvasRecord.present.lockMovement)),
    refreshObjects: () => dispatch(refreshAllObjects()),
    damage: () => {
      const damage = designDamage(getState());
      if (damage) noteOfDesign(`This design is damaged. Can't be shown, but stays in the file: ${damage}`);
    },
    windowMeta: () => request('windowMeta', { unsaved: !saved.path, title: windowTitle(getState()) }),
    fonts: () => BrowserFontManager.getInstance().waitForFontsPromise(),
    view: () => restoreView(getState()),
    importedRow: () => row !== null && dispatch(loadImportedVariableRow(row)),
    render: () => dispatch(updateCanvasRecord(getState().canvasRecord.present, 'minor')),
    scales: () => dispatch(showScaleReadings()),
    baseline: () => dispatch(beginEditing()),
    // Behind the baseline: the file doesn't hold them.
    printedCounters: () => dispatch(bringPrintedCounters()),
    // One that never comes holds nobody up.
    missingPictures: () => void noteMissingPictures(getState()),
    markReady: () => dispatch(incrementRendering(-RENDER_COUNT_LOADING)),
  };
};

/** Without the printer that the design printed on before its label printer: nobody has chosen that one again. */
const withoutTarget = (label: LabelConfigRecord): LabelConfigRecord => ({
  ...label,
  printerConfig: { ...label.printerConfig, [MOCK_TARGET_PRINTER]: null },
});

/** The design may have been saved with rows of a file that its user never chose. */
const noteHeldRows = ({ dataSource }: ImportRecord, state: AppStateRecord): void => {
  const path = isFileSource(dataSource) ? dataFileOf(dataSource, state) : null;
  if (path) noteRowsFile(dataSource!, path, state);
};

const noteMissingPictures = async (state: AppStateRecord): Promise<void> => {
  const missing = await missingPictures(state);
  if (missing.length > 0) noteOfDesign(`Missing here: ${missing.join(', ')}. A crossed box takes its place.`);
};

/** The design's UI record, except what describes this window, this computer and work in progress. */
const uiForDesign = (design: UIStateRecord, { ui }: AppStateRecord): UIStateRecord => ({
  ...design,
  windowName: ui.windowName,
  gpuEnabled: ui.gpuEnabled,
  usbAvailable: ui.usbAvailable,
  usbError: ui.usbError,
  helpSettingsIndex: ui.helpSettingsIndex,
  windowBounds: ui.windowBounds,
  renderCount: RENDER_COUNT_LOADING + (ui.renderCount % RENDER_COUNT_LOADING),
});

/** The window holds the shared sources' settings; design files never do. */
const withSharedConfig = (dataImport: ImportRecord, { sharedImports }: AppStateRecord): ImportRecord => {
  const { dataSource } = dataImport;
  if (dataSource?.resource !== RESOURCE_FILENAME_SHARED) return dataImport;
  const sharedConfig = sharedImports[dataSource.id]?.sharedConfig;
  return sharedConfig ? { ...dataImport, dataSource: { ...dataSource, sharedConfig } } : dataImport;
};

/** Brings back the zoom and place at which the design was left. */
const restoreView = ({ settings, labelConfig, canvasRecord, ui }: AppStateRecord): void => {
  const labelView = LabelSizeShapeHandler.getInstance();
  const { zoom } = canvasRecord.present;
  if (!settings.RESTORE_WINDOW_SIZE || !(zoom > 0)) labelView.zoomToPerfectZoom(labelConfig);
  else labelView.zoomTo(zoom, labelConfig);
  const { scrollLeft, scrollTop } = ui.scrollBounds;
  if (settings.RESTORE_WINDOW_SIZE && scrollLeft > -1 && scrollTop > -1)
    labelView.setPosition(ui.scrollBounds);
};

/** What opening itself has changed is no change of the user's, and nothing that undo could take back. */
const beginEditing = (): AppThunk<Promise<void>> => (dispatch) => {
  dispatch(clearHistory());
  return dispatch(takeAsBaseline());
};
