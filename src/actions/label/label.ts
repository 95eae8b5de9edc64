import { retryOperation } from '../../lib/promises';
import { SerialQueue } from '../../lib/serialQueue';
import { isEqual } from '../../lib/values';
import { isBusy, isSpooling } from '../../model/busy';
import { DPI_MODE, RENDER_COUNT_LOADING } from '../../model/constants';
import type { AppStateRecord, LabelConfigRecord } from '../../model/records';
import { type AppThunk, LABEL_CONFIG_UPDATE } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { withPictureColors } from '../../render/changes/changeLabel';
import { FormDiffHandler } from '../../render/FormDiffHandler';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import { measuredObjects } from '../objects/dynamicSizes';
import { requestDeselect } from '../objects/selection';
import { keepDesignPrinter } from '../printers/designPrinter';
import { withoutCounting } from '../record/baseline';
import { showStored, updateCanvasRecord } from '../record/canvasRecord';
import { withCompanion } from '../record/stepNotes';
import { selectTab } from '../window/tabs';
import { updatedSavedWindowState } from '../window/windowMeta';
import { altersValue, changesTo, type LabelChange } from './labelChanges';
import { isLabelStep, labelCompanion } from './labelSteps';
import { withoutMomentSettings } from './momentSettings';
import { changesForSheet, type SheetDefinition } from './sheetLabel';

const STORE_ATTEMPT_MS = 500;
const STORE_ATTEMPTS = 20;

/** Stores a whole label configuration at once. */
export const updateLabelConfig = (config: LabelConfigRecord) => LABEL_CONFIG_UPDATE({ config });

/** Changes of the label, or what works them out from the state at the moment of storing. */
export type LabelChanges = readonly LabelChange[] | ((state: AppStateRecord) => readonly LabelChange[]);

// Each change is applied to what the one before has stored.
const queue = new SerialQueue();

/**
 * Changes the label's settings, together with what follows from them on the canvas. Waits while labels are
 * rendered; resolves with false when that took too long and the changes were dropped.
 */
export const updateLabelConfigVars =
  (changes: LabelChanges, circumstances?: Circumstances): AppThunk<Promise<boolean>> =>
  (dispatch, getState) => {
    const store = async (): Promise<boolean> => {
      try {
        await retryOperation(
          () => dispatch(applyLabelChanges(changes, circumstances)),
          STORE_ATTEMPT_MS,
          STORE_ATTEMPTS,
          'eventuallyUpdateLabelConfig',
        );
        return true;
      } catch (error) {
        console.error(`updateLabelConfigVars: ${error}`);
        await showStored(getState);
        return false;
      }
    };
    return queue.add(store);
  };

/** Resolves when all changes that were asked for until now have been stored or dropped. */
export const labelChangesEnded = (): Promise<void> => queue.add(async () => {});

export const updateLabelConfigWithAsync = (name: string, value: unknown) =>
  updateLabelConfigVars([{ name, value }]);

interface Circumstances {
  /** The printer asks for the changes: they are no work of the user's. */
  readonly byPrinter?: boolean;
  /** The user has just chosen that printer: the design's file still has the label of the other one. */
  readonly isOfChosenPrinter?: boolean;
}

/** Applies those of the changes that alter a value, and stores what comes of them. */
const applyLabelChanges =
  (changes: LabelChanges, circumstances: Circumstances = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // Objects that are still to come could not keep their distance from the label's edges.
    await CanvasManager.getUserInstance().built();
    const before = getState();
    refuseWhileRendering(before);
    let after = before;
    const wanted = typeof changes === 'function' ? changes(before) : changes;
    keepResolutionOfPrint(before, wanted);
    for (const change of wanted)
      if (altersValue(after, change))
        after = await FormDiffHandler.handleLabelChange(after, change.name, change.value);
    // Another printer may have been selected, too.
    after = await withPictureColors(after);
    if (after === before) return;

    const present = getState();
    const isOutdated =
      present.labelConfig !== before.labelConfig ||
      present.canvasRecord.present !== before.canvasRecord.present;
    if (isOutdated) {
      // The canvas follows the changes already, but from a state that is gone.
      await showStored(getState);
      return dispatch(applyLabelChanges(changes, circumstances));
    }
    refuseWhileRendering(present);
    const store = storeLabel(before, after);
    if (!circumstances.byPrinter) dispatch(keepDesignPrinter());
    await dispatch(circumstances.byPrinter ? withoutCounting(store, circumstances) : store);
  };

const storeLabel =
  (before: AppStateRecord, after: AppStateRecord): AppThunk<Promise<unknown>> =>
  (dispatch) => {
    let record = isOfMoment(before, after)
      ? before.canvasRecord.present
      : CanvasManager.getUserInstance().bumpCanvasRecordUuid(after.canvasRecord.present);
    // Stored first: the canvas record's variables also come from the print quantities.
    dispatch(updateLabelConfig(after.labelConfig));
    // As many dots are another number of points by now.
    if (after.labelConfig.dpi !== before.labelConfig.dpi)
      record = { ...record, objects: measuredObjects(record.objects) };
    if (isLabelStep(before, after))
      return dispatch(
        withCompanion(labelCompanion(before.labelConfig, after.labelConfig), updateCanvasRecord(record)),
      );
    return Promise.all([dispatch(updateCanvasRecord(record, 'minor')), dispatch(updatedSavedWindowState())]);
  };

/** Copies, rows and the like change nothing on the canvas. */
const isOfMoment = (before: AppStateRecord, after: AppStateRecord): boolean =>
  isEqual(before.canvasRecord.present, after.canvasRecord.present) &&
  isEqual(withoutMomentSettings(before.labelConfig), withoutMomentSettings(after.labelConfig));

/** A design that is being opened doesn't hold its own settings back. */
const refuseWhileRendering = (state: AppStateRecord): void => {
  const { renderCount } = state.ui;
  if (isBusy(state) && renderCount !== RENDER_COUNT_LOADING) throw new Error(`renderCount: ${renderCount}`);
};

/** Pages of PDF files are drawn for a print in the resolution that the window has. */
const keepResolutionOfPrint = (state: AppStateRecord, changes: readonly LabelChange[]): void => {
  const isOfResolution = ({ name, value }: LabelChange) => name === 'dpi' || value?.name === DPI_MODE;
  if (isSpooling(state) && changes.some((change) => isOfResolution(change) && altersValue(state, change)))
    throw new Error(`spoolingRemaining: ${state.printQueue.spoolingRemaining}`);
};

/** Fits the length of a continuous label to its objects. */
export const autosizeLabel = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { labelConfig } = getState();
  const fitted =
    labelConfig.userContinuous && LabelSizeShapeHandler.getInstance().sizeThatFitsContinuous(labelConfig);
  if (!fitted) return;
  await dispatch(requestDeselect());
  const { originX, originY, widthMeasure, heightMeasure } = fitted;
  await dispatch(
    updateLabelConfigVars([
      ...changesTo({ originX, originY, widthMeasure, heightMeasure }),
      // Only for this change, the objects may be held by another side.
      ...changesTo({ originX: labelConfig.originX, originY: labelConfig.originY }),
    ]),
  );
};

/** Gives the design a page layout, and the size of the labels on that page. */
export const updateLabelPrinterConfigWithSheetLabelAsync =
  (
    sheet: SheetDefinition,
    { tabIndex, mockMode }: { tabIndex?: number; mockMode?: string } = {},
  ): AppThunk<Promise<boolean>> =>
  (dispatch) => {
    if (tabIndex !== undefined) dispatch(selectTab(tabIndex));
    return dispatch(
      updateLabelConfigVars(({ labelConfig }) => changesForSheet(sheet, labelConfig.metric, mockMode)),
    );
  };
