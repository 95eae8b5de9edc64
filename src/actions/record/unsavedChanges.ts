import { RESOURCE_TABLE } from '../../import/dataSource';
import { baseName } from '../../lib/paths';
import { isEqual } from '../../lib/values';
import { ownDesign } from '../../model/ownRows';
import type { AppStateRecord, LabelConfigRecord } from '../../model/records';

const ZOOM_TOLERANCE = 0.01;

/** Whether the window holds changes that its file does not, or the template that it came from. */
export const hasUnsavedData = (shown: AppStateRecord): boolean => {
  const state = ownDesign(shown);
  const { saved, labelConfig, live, printLog, dataImport, form } = state;
  const canvasRecord = state.canvasRecord.present;
  const hasObjects = canvasRecord.objects.length > 0;
  if (!saved) return hasObjects || holdsTypedData(state);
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
