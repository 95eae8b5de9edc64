import { RESOURCE_TABLE } from '../../import/dataSource';
import { baseName } from '../../lib/paths';
import { isEqual } from '../../lib/values';
import type { AppStateRecord, LabelConfigRecord } from '../../model/records';

const ZOOM_TOLERANCE = 0.01;

/** Whether the window holds anything that its file does not. Copies and templates have none yet. */
export const hasUnsavedData = (state: AppStateRecord): boolean => {
  const { saved, dataImport, designPrinter, canvasRecord } = state;
  if (!saved) return canvasRecord.present.objects.length > 0 || holdsTypedData(state);
  return (
    !saved.path ||
    (designPrinter !== null && designPrinter.id !== saved.printerId) ||
    dataImport.batchPath !== saved.dataImport.batchPath ||
    dataImport.autoImport !== saved.dataImport.autoImport ||
    isDesignChanged(state)
  );
};

/** Whether the label, its data or its settings are others than in the last save. */
export const isDesignChanged = (state: AppStateRecord): boolean => {
  const { saved, labelConfig, live, printLog, dataImport, form, canvasRecord: history } = state;
  if (!saved) return false;
  const canvasRecord = history.present;
  const hasObjects = canvasRecord.objects.length > 0;
  return (
    canvasRecord.stateUuid !== saved.canvasRecord.stateUuid ||
    !isEqual(canvasRecord.variables, saved.canvasRecord.variables) ||
    !isEqual(canvasRecord.variablesCached, saved.canvasRecord.variablesCached) ||
    Math.abs(canvasRecord.zoom - saved.canvasRecord.zoom) > ZOOM_TOLERANCE ||
    (hasObjects &&
      !(
        // What is being typed isn't stored yet.
        Object.keys(form).length === 0 &&
        isSameLabelConfig(labelConfig, saved.labelConfig) &&
        isEqual(live, saved.live) &&
        isEqual({ ...printLog, editing: false }, { ...saved.printLog, editing: false })
      )) ||
    dataImport.renderUid !== saved.dataImport.renderUid
  );
};

/** Rows and variables that were typed here stand in no file, unlike imported ones. */
const holdsTypedData = ({ canvasRecord, dataImport }: AppStateRecord): boolean =>
  canvasRecord.present.variables.some(({ dataBacked }) => !dataBacked) ||
  (dataImport.dataSource?.resource === RESOURCE_TABLE &&
    dataImport.data.some((row) => Object.values(row).some(Boolean)));

export const windowTitle = ({ saved }: AppStateRecord): string =>
  saved?.path ? baseName(saved.path) : 'Untitled';

/** Measures are texts or numbers: "4" and 4 are the same length. */
export const isSameLabelConfig = (a: LabelConfigRecord, b: LabelConfigRecord): boolean =>
  a === b || isEqual(withNumbers(a), withNumbers(b));

const withNumbers = (config: LabelConfigRecord): object => ({
  ...config,
  heightMeasure: Number(config.heightMeasure),
  widthMeasure: Number(config.widthMeasure),
  marginBottomMeasure: Number(config.marginBottomMeasure),
});
