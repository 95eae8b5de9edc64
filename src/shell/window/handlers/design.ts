import { openWindowDesign } from '../../../actions/document/documentLoad';
import { noteOfWindow } from '../../../actions/document/openingNotes';
import {
  updateLabelConfig,
  updateLabelConfigVars,
  updateLabelPrinterConfigWithSheetLabelAsync,
} from '../../../actions/label/label';
import { printerSetting } from '../../../actions/label/labelChanges';
import { defaultChanges, withDefaults } from '../../../actions/label/newDesign';
import { addPictureFiles } from '../../../actions/objects/pictureFiles';
import { enumerateSuccess, selectPrinterId } from '../../../actions/printers/printers';
import { withoutCounting } from '../../../actions/record/baseline';
import { updateCanvasRecordMinor } from '../../../actions/record/canvasRecord';
import { showScaleReadings } from '../../../actions/variables/scaleReadings';
import { incrementRendering, setShowDimensions } from '../../../actions/window/ui';
import { updatedSavedWindowState } from '../../../actions/window/windowMeta';
import { existsSync } from '../../../desktop/window/files';
import { extensionOf } from '../../../lib/paths';
import { isEqual } from '../../../lib/values';
import { isLoading } from '../../../model/busy';
import {
  MOCK_MODE,
  MOCK_MODE_SHEET,
  MOCK_TARGET_PRINTER,
  MockPrinterId,
  RENDER_COUNT_LOADING,
  UI_TAB_PRINT,
} from '../../../model/constants';
import { revivePrinter } from '../../../model/printingRevival';
import { FontMapRecord, ScaleRecord, SettingsRecord } from '../../../model/records';
import { decodePayload } from '../../../model/sheets';
import { type AppThunk, FONT_UPDATE, SCALE_ENUMERATE_SUCCESS, type Store } from '../../../model/store';
import { serviceQueue } from '../../../printjobs/queue';
import { CanvasManager } from '../../../render/CanvasManager';
import { BrowserFontManager } from '../../../render/fonts/BrowserFontManager';
import { setScriptHost } from '../../../variables/scriptHost';
import { takeDroppedFiles } from '../droppedFiles';
import type { MessageHandlers } from '../installHandlers';
import { takeSettings } from './common';
import { savePrompt } from './savePrompt';

const pictureFiles = new Set(['.png', '.jpg', '.jpeg', '.gif', '.pdf', '.tif', '.tiff']);
const isPictureFile = (name: string): boolean => pictureFiles.has(extensionOf(name));

/** Messages about a window's design, its printer and its fonts. */
export const designHandlers = (store: Store): MessageHandlers => {
  const { dispatch, getState } = store;
  takeDroppedFiles(isPictureFile, async (paths) => {
    if (!getState().canvasRecord.present.lockMovement) await dispatch(addPictureFiles(await paths));
  });
  /** The label takes the size that its printer has. */
  let printersTaken: Promise<unknown> = Promise.resolve();
  return {
    applicationGlobals: ({ computerName }) => setScriptHost({ existsSync, computerName }),
    settingsOnce: (settings) => dispatch(takeDefaults(SettingsRecord(settings))),
    fontCatalogue: (catalogue) => {
      const fonts = FontMapRecord(catalogue);
      BrowserFontManager.getInstance().fonts = fonts;
      dispatch(FONT_UPDATE({ fonts }));
    },
    printerList: async (printers) => {
      if (printers.length === 0) console.log('printerList is empty');
      else {
        printersTaken = dispatch(enumerateSuccess(printers.map(revivePrinter)));
        await printersTaken;
      }
      await dispatch(serviceQueue());
    },
    rerender: () => {
      const { present } = getState().canvasRecord;
      const record = CanvasManager.getUserInstance().bumpCanvasRecordUuid(present, false);
      return dispatch(withoutCounting(updateCanvasRecordMinor(record)));
    },

    scaleList: (scales) => dispatch(takeScales(scales.map((scale) => ScaleRecord(scale)))),

    newDesign: async () => {
      await printersTaken.catch(() => {});
      dispatch(endLoading());
    },
    openDesign: (path) => dispatch(openWindowDesign(path)),
    openTemporaryDesign: ({ path, folder }) => dispatch(openWindowDesign(path, folder)),
    workLost: ({ unsaved, printing }) => {
      const lost = [
        ...(unsaved ? ['Changes since the last save are lost.'] : []),
        ...(printing ? ['Labels that were not printed yet are lost.'] : []),
      ];
      noteOfWindow(`This window had to be opened again. ${lost.join(' ')}`);
    },
    loadPageLayout: async (payload) => {
      dispatch(endLoading());
      const layout = decodePayload(payload);
      if (!layout) return;
      await dispatch(
        updateLabelConfigVars([
          printerSetting(MOCK_TARGET_PRINTER, null),
          printerSetting(MOCK_MODE, MOCK_MODE_SHEET),
        ]),
      );
      await dispatch(selectPrinterId(MockPrinterId));
      await dispatch(updateLabelPrinterConfigWithSheetLabelAsync(layout, { tabIndex: UI_TAB_PRINT }));
    },

    savePrompt: savePrompt(store),
  };
};

/** The first settings also are the defaults of a new design; one that is opened brings its own. */
const takeDefaults =
  (settings: SettingsRecord): AppThunk<Promise<unknown>> =>
  async (dispatch, getState) => {
    dispatch(takeSettings(settings));
    const { labelConfig } = getState();
    dispatch(updateLabelConfig(withDefaults(labelConfig, settings)));
    if (settings.SHOW_DIMENSIONS) dispatch(setShowDimensions(true));
    return dispatch(updateLabelConfigVars(defaultChanges(labelConfig, settings), { byPrinter: true }));
  };

const takeScales =
  (scales: readonly ScaleRecord[]): AppThunk<Promise<unknown>> =>
  async (dispatch, getState) => {
    if (isEqual(scales, getState().scales)) return;
    dispatch(SCALE_ENUMERATE_SUCCESS({ results: scales }));
    await dispatch(showScaleReadings());
  };

/** The window will not load a design. What other work has added to the busy counter stays. */
const endLoading = (): AppThunk => (dispatch, getState) => {
  if (isLoading(getState())) dispatch(incrementRendering(-RENDER_COUNT_LOADING));
  void dispatch(updatedSavedWindowState());
};
